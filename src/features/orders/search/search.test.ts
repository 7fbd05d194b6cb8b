/*
 * Runs two order lists on a fake server to check that they share one search, and that each request
 * carries the criteria in force when it is sent.
 */
import { expect, test, vi } from 'vitest'
import type { OrderItem, OrderQuery } from '@/api/endpoints/order'
import { useOrderSearch } from './search'

const order = (id: number): OrderItem => ({ id, order_sn: `WX${id}`, status: 1 })

test('a search applies to all lists', async () => {
  // Ids tell the tab and page apart: tab 1, page 1 gives 110 and 111.
  const fetch = vi.fn(async ({ page }: OrderQuery, tab: number) => ({
    code: 1,
    msg: '',
    data: page! < 3 ? [order(tab * 100 + page! * 10), order(tab * 100 + page! * 10 + 1)] : [],
  }))
  const { tab, keyword, lists, search, reload } = useOrderSearch({ tabs: 2, fetch })
  const shown = () => lists.map(({ rows }) => rows.map(({ id }) => id))
  const [first, second] = lists as [(typeof lists)[0], (typeof lists)[0]]
  await first.more()
  await first.more()
  await second.more()
  expect(shown()).toEqual([
    [10, 11, 20, 21],
    [110, 111],
  ])

  // An order has changed elsewhere: the visible list keeps its position, the other one waits until shown.
  reload()
  await vi.waitFor(() => expect(shown()).toEqual([[10, 11, 20, 21], []]))

  tab.value = 1
  search({ is_pay: 2 })
  expect(shown()).toEqual([[], []])
  await second.more()
  expect(fetch).toHaveBeenLastCalledWith({ is_pay: 2, page: 1, pageSize: 10 }, 1)

  // The setter spreads the current criteria, so `is_pay` stays. Tab 1 is still selected, so the
  // new search loads only that list and the first one must be asked.
  keyword.value = '13602219087'
  await first.more()
  expect(fetch).toHaveBeenLastCalledWith({ is_pay: 2, keyword: '13602219087', page: 1, pageSize: 10 }, 0)
})
