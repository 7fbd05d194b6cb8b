import { shallowRef, watch } from 'vue'
import type { MadeOrder } from '@/api/endpoints/order'
import type { Answers } from '@/api/fields'
import type { Id } from '@/api/id'
import { handsToDealer } from '@/features/orders/detail/choices'
import { loadType } from '@/features/orders/detail/order'
import { atHeadOffice } from '@/features/orders/detail/rights'
import { open, replace } from '@/navigation/stack'
import { useActions } from '@/ui/records/actions'

/**
 * Finds somebody for an order that was just made: an engineer, or first a dealer where the company has them. Its form is
 * left for good, so that the order cannot be made twice.
 */
export function useDispatch(gdlx_id: () => Id) {
  const tools = useActions(() => {})
  const order = shallowRef<{ id: number; is_open_waixie?: MadeOrder['is_open_waixie'] }>()

  /** Settles once the sheet on which a dealer is chosen was closed. */
  const closed = () =>
    new Promise<void>(settle => {
      const stop = watch(
        () => tools.open,
        shown => {
          if (shown) return
          stop()
          settle()
        },
      )
    })

  async function dispatch({ order_id = 0, is_open_waixie }: MadeOrder, { lat, lng, priority }: Answers) {
    const toEngineers = (id?: number) => {
      order.value = undefined
      return replace('pages/order/order_zhipai', {
        id,
        order_id,
        is_open_waixie,
        lat: lat as Id,
        lng: lng as Id,
        priority: priority as string,
        type: 'add_order',
      })
    }
    const type = await loadType(gdlx_id())
    if (!atHeadOffice() || !type?.order_process?.some(({ trueId }) => trueId === 'fpwd')) return toEngineers()
    order.value = { id: order_id, is_open_waixie }
    await handsToDealer(toEngineers, '请先选择经销商')(order.value, tools)
    await closed()
    if (order.value) await open('pages/order/index')
  }

  return { tools, order, dispatch }
}
