import { handle_order_node_data, type Order, repair_record } from '@/api/endpoints/order_detail'
import { orderStates } from '@/api/endpoints/orderStates'
import { is, isMatch } from '@/api/flags'
import type { Id } from '@/api/id'
import { stored } from '@/api/stored'
import { open } from '@/navigation/stack'
import { askFirst } from '@/ui/ask'
import type { ActionContext } from '@/ui/records/actions'
import { showToast } from '@/ui/toast'
import { isBegun } from '@/ui/work'
import { isOn, loadOrder, stepOf } from './order'

const loadRecords = async ({ id }: Order) => (await askFirst(() => repair_record({ order_id: id })))?.list

const isRemote = ({ is_remote_solve }: Order) => is(is_remote_solve, 1)

/** Opens the current step's form; a step without fields is completed at once. */
export function openStep(order: Order, { submit }: Pick<ActionContext, 'submit'>) {
  const { id: order_id, type, cur_node_has_form } = order
  return is(cur_node_has_form, 0)
    ? submit(() => handle_order_node_data({ order_id, node_id: stepOf(order)!.id }))
    : open('pages/order/order_custom', { order_id, type })
}

/** Opens the receipt, unless a required service record or sign-in is missing. Editing needs no new sign-in. */
export async function openReceipt(order: Order, is_edit_receipt?: 1) {
  const { id: order_id, is_require_repair_record } = order
  if (is(is_require_repair_record, 1)) {
    const records = await loadRecords(order)
    if (!records) return
    if (!records.length) return showToast('请先填写维修记录')
  }
  if (isMatch(order, { is_sign: 2, status: orderStates.underWay, is_xunjian_order: 0, is_remote_solve: 0 }))
    return showToast('请先签到')
  const needsSignIn = !is_edit_receipt && isOn(order, 'is_open_huizhi_sign') && !isRemote(order)
  // A draft means that the user has signed in already.
  if (needsSignIn && !(await isBegun(['receipt', 'order', order_id])))
    return open('pages/order/sign', { order_id, siiiitype: 1 })
  return open('pages/order/order_reback', { order_id, huizhi: 1, is_edit_receipt })
}

/** Opens a new service record, or the user's latest one if it is a draft. */
export async function openRecord(order: Order) {
  const { id: order_id, type, is_open_dengji_timing, is_repair_record_running } = order
  const is_show_startBtn = Number(is_open_dengji_timing) && !is(is_repair_record_running, 1) ? 1 : 0
  const records = await loadRecords(order)
  if (!records) return
  const latestRecord = records.find(({ repair_man_name }) => repair_man_name === stored.user?.name)
  const fuwuid = is(latestRecord?.is_edit, 1) ? latestRecord!.id : undefined
  const needsSignIn = is(order.is_open_dengji_sign, 1) && !isRemote(order)
  // As in the form, a new record and its draft are one piece of work, without the record's id.
  if (needsSignIn && !(await isBegun(['service record', 'order', order_id, undefined])))
    return open('pages/order/sign', { order_id, siiiitype: 0, is_show_startBtn, fuwuid })
  return open('pages/order/order_record', { order_id, type, is_show_startBtn, is_edit_his: 0, fuwuid })
}

/** The part of an order that the page for assigning engineers needs. */
export type Dispatched = Pick<
  Order,
  'id' | 'is_open_waixie' | 'other_price' | 'priority' | 'lat' | 'lng' | 'order_remark' | 'repair_man_id'
>

/** Opens the page for assigning engineers of the head office or a dealer. */
export const showEngineers = (
  order: Dispatched,
  dealer?: Id,
  chosen?: { repair_man_id?: Id; xietong_man_ids: string },
) =>
  open('pages/order/order_zhipai', {
    order_id: order.id,
    id: Number(dealer) > 0 ? dealer : undefined,
    is_open_waixie: order.is_open_waixie,
    other_price: order.other_price,
    priority: order.priority,
    order_remark: order.order_remark,
    lat: order.lat,
    lng: order.lng,
    before: order.repair_man_id,
    ...chosen,
  })

/** Opens the page for assigning engineers, with the order's current ones chosen. */
export async function openDispatch({ id }: Order) {
  const order = await askFirst(() => loadOrder(id))
  if (!order) return
  const { repair_man_id, network_id, coordination_data } = order
  const xietong_man_ids = (coordination_data ?? []).map(({ repair_man_id }) => repair_man_id).join(',')
  return showEngineers(order, network_id, { repair_man_id, xietong_man_ids })
}
