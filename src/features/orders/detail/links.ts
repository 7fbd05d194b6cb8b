/*
 * Supplies the small actions beside the rows of an order's details. The keys must equal the row
 * names set in `info.ts`, such as '预约时间' or the fixed name '维修方式'; after a renaming there, the
 * actions would no longer match their row. Conditions combine the order's state with the user's
 * rights.
 */
import type { Order } from '@/api/endpoints/order_detail'
import { orderStates } from '@/api/endpoints/orderStates'
import { is } from '@/api/flags'
import { isAdmin } from '@/api/rights'
import { open } from '@/navigation/stack'
import { type Action, shows } from '@/ui/records/actions'
import AppointmentSheet from './AppointmentSheet.vue'
import { chooseCoworkers } from './choices'
import ModeSheet from './ModeSheet.vue'
import { isAt } from './order'
import { hasOrderRight, isMine } from './rights'
import ShareSheet from './ShareSheet.vue'
import { isAcceptance, isOpen } from './conditions'

/**
 * Admins pass without having the right itself, unlike with a bare `hasOrderRight`.
 */
const hasRight = (code: string) => isAdmin() || hasOrderRight(code)

/** Actions beside the rows of an order's details, by row name. */
export const links: Record<string, Action<Order>[]> = {
  订单类型: [{ text: '分享', offered: () => hasRight('share'), run: shows(ShareSheet) }],
  预约时间: [
    { text: '修改', offered: ({ yjsm_time }) => !!yjsm_time, run: shows(AppointmentSheet) },
    {
      text: '预约',
      // Complements the action above: an order has either a time to change or none yet, so the two
      // are never offered together.
      offered: order => !order.yjsm_time && isOpen(order) && (isMine(order) || hasRight('edit_yjsm')),
      run(order, context) {
        const { id: order_id, type } = order
        // The form of the appointment step asks for more than the time.
        return isAt(order, 'yykh')
          ? open('pages/order/order_custom', { order_id, type })
          : context.show(AppointmentSheet)
      },
    },
  ],
  协同师傅: [
    {
      text: '指定协同师傅',
      // Names two states instead of using `isOpen`, which would also admit unassigned orders.
      offered: ({ status }) =>
        (status === orderStates.assigned || status === orderStates.underWay) && hasRight('xietong'),
      run: chooseCoworkers,
    },
  ],
  维修方式: [
    {
      text: '切换',
      offered: order =>
        isOpen(order) && !is(order.is_stop, 1) && !isAcceptance(order) && hasRight('update_service_type'),
      run: shows(ModeSheet),
    },
  ],
}
