import { watch } from 'vue'
import type { MadeOrder } from '@/api/endpoints/order'
import type { Answers } from '@/api/fields'
import type { Id } from '@/api/id'
import { assignsToDealer } from '@/features/orders/detail/choices'
import { loadType } from '@/features/orders/detail/order'
import { atHeadOffice } from '@/features/orders/detail/rights'
import { open, replace, usePage, whenSeen } from '@/navigation/stack'
import { ask } from '@/ui/ask'
import { useActions } from '@/ui/records/actions'

/**
 * Assigns a new order to an engineer, or first to a dealer if its process includes that. The order's form is closed for
 * good, so that the order can't be created twice.
 */
export function useDispatch(gdlx_id: () => Id) {
  const page = usePage()
  const tools = useActions(['new order'], { reload() {} })

  /** Resolves once the sheet for choosing a dealer is closed. */
  const untilSheetCloses = () =>
    new Promise<void>(resolve => {
      const stop = watch(
        () => tools.open,
        isOpen => {
          if (isOpen) return
          stop()
          resolve()
        },
      )
    })

  async function dispatch({ order_id = 0, is_open_waixie }: MadeOrder, { lat, lng, priority }: Answers) {
    let isDispatching = false
    function openEngineers(dealerId?: number) {
      isDispatching = true
      return whenSeen(page, () =>
        replace('pages/order/order_zhipai', {
          id: dealerId,
          order_id,
          is_open_waixie,
          lat: lat as Id,
          lng: lng as Id,
          priority: priority as string,
          type: 'add_order',
        }),
      )
    }
    const type = await ask(loadType(gdlx_id()), 'silent')
    // At the step `fpwd`, the order goes to a dealer.
    if (!atHeadOffice() || !type?.order_process?.some(({ trueId }) => trueId === 'fpwd')) return openEngineers()
    const order = { id: order_id, is_open_waixie }
    await assignsToDealer(openEngineers, '请先选择经销商')(order, tools.begin(['选择经销商', 'order', order_id], order))
    await untilSheetCloses()
    if (!isDispatching) await whenSeen(page, () => open('pages/order/index'))
  }

  return { tools, dispatch }
}
