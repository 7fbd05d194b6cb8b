import type { OrderCounts } from '@/api/endpoints/home'
import { enabledMarks } from '@/features/orders/card/cardSettings'
import { open } from '@/navigation/stack'

export type Counter = keyof OrderCounts

/** The status tab with a counter's orders; for other counters, the tab with all orders. */
const tabs: Partial<Record<Counter, number>> = {
  total_pond_count: 1,
  total_dzp_count: 2,
  total_djd_count: 3,
  total_jxz_count: 4,
  total_dsh_count: 5,
  total_ywc_count: 6,
}

/** Opens the orders that a counter counts. */
export function openOrders(counter: Counter) {
  if (counter === 'total_shenpi_count') return void open('pages/application/examine/list')
  const isOverdue = counter === 'total_chaoshi_count'
  void open('pages/order/index', undefined, {
    orderTabIndex: tabs[counter] ?? 0,
    orderTabFilterData: counter === 'total_my_count' ? { type: counter } : {},
    orderTabyichaoshi_item: enabledMarks().map(mark => ({
      ...mark,
      check: isOverdue && mark.id === 'yichaoshi' ? 1 : 0,
    })),
  })
}
