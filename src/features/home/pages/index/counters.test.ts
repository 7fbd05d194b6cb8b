/*
 * Checks which page, tab and marks openOrders passes to the mocked open. The marks come from
 * stored.abnormal_order_state, which the test fills first and deletes later.
 */
import { expect, test, vi } from 'vitest'
import { stored } from '@/api/stored'
import type { GivenTo } from '@/navigation/history'
import { open } from '@/navigation/stack'
import { openOrders } from './counters'

vi.mock('@/navigation/stack')

test('a counter opens the orders that it counts', () => {
  // Reads the third argument of the latest call, so it has to run after the openOrders call it
  // checks.
  const given = () => vi.mocked(open).mock.lastCall![2] as GivenTo<'pages/order/index'>
  stored.abnormal_order_state = ['紧急', '已超时']

  openOrders('total_chaoshi_count')
  expect(given()).toMatchObject({ orderTabIndex: 0, orderTabFilterData: {} })
  expect(given().orderTabyichaoshi_item?.map(({ name, check }) => [name, check])).toEqual([
    ['紧急', 0],
    ['已超时', 1],
  ])

  // This counter has no tab of its own and falls back to 0; the filter's type narrows the orders
  // instead.
  openOrders('total_my_count')
  expect(given()).toMatchObject({ orderTabIndex: 0, orderTabFilterData: { type: 'total_my_count' } })
  expect(given().orderTabyichaoshi_item?.some(({ check }) => check)).toBe(false)

  openOrders('total_ywc_count')
  expect(given().orderTabIndex).toBe(6)

  delete stored.abnormal_order_state
  openOrders('total_chaoshi_count')
  expect(given().orderTabyichaoshi_item).toEqual([])

  openOrders('total_shenpi_count')
  expect(open).toHaveBeenLastCalledWith('pages/application/examine/list')
})
