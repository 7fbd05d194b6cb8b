import { ref, shallowReactive, shallowRef } from 'vue'
import type { OrderItem, OrderQuery } from '@/api/order'
import { type PagedRows, usePagedList } from '../pagedList'
import type { Reply } from '../request'
import { type Criteria, toQuery } from './criteria'

interface Settings<Data> {
  /** How many lists stand under the search, one behind each tab. */
  tabs?: number
  fetch: (query: OrderQuery, tab: number) => Promise<Reply<Data>>
  rows?: (data: Data) => OrderItem[]
}

/** Lists of orders under one search. */
export function useOrderSearch<Data>({ tabs = 1, fetch, rows }: Settings<Data>) {
  const tab = ref(0)
  const keyword = ref('')
  const criteria = shallowRef<Criteria>({})

  /** What the rows of each tab were asked for with. Their next pages keep to it, also when the search has moved on. */
  const asked = shallowReactive<Criteria[]>([])

  const lists: PagedRows<OrderItem>[] = Array.from({ length: tabs }, (_, index) =>
    usePagedList({
      fetch(page) {
        if (page === 1) asked[index] = { ...criteria.value, keyword: keyword.value.trim() }
        return fetch({ ...toQuery(asked[index]!), page, pageSize: 10 }, index)
      },
      rows,
      reloadOn: 'sight',
    }),
  )

  /** Searches anew: each tab loads when it is seen next. */
  function search(by = criteria.value) {
    criteria.value = by
    for (const list of lists) list.clear()
  }

  /** The list of a tab was pulled down: it loads by itself, and the others when they are seen. */
  const refreshed = (index: number) => lists.forEach((list, other) => other === index || list.clear())

  return { tab, keyword, criteria, asked, lists, search, refreshed }
}
