import { computed, ref, shallowRef } from 'vue'
import type { OrderItem, OrderQuery } from '@/api/endpoints/order'
import type { Reply } from '@/api/request'
import { usePagedList } from '@/ui/lists/pagedList'
import { type Criteria, toQuery } from './criteria'

interface Settings<Data> {
  /** How many lists stand under the search, one behind each tab. */
  tabs?: number
  fetch: (query: OrderQuery, tab: number) => Promise<Reply<Data>>
  rows?: (data: Data) => OrderItem[]
  /** The server decides how many rows a page has. */
  unsized?: boolean
}

/** Lists of orders under one search. */
export function useOrderSearch<Data>({ tabs = 1, fetch, rows, unsized }: Settings<Data>) {
  const tab = ref(0)
  const criteria = shallowRef<Criteria>({})
  const keyword = computed({
    get: () => criteria.value.keyword,
    set: keyword => search({ ...criteria.value, keyword }),
  })

  const lists = Array.from({ length: tabs }, (_, index) =>
    usePagedList({
      fetch: page => fetch({ ...toQuery(criteria.value), page, pageSize: unsized ? undefined : 10 }, index),
      rows,
      reloadOn: 'sight',
    }),
  )

  /** Searches anew: the list in sight now, the others when they are seen next. */
  function search(by: Criteria) {
    criteria.value = by
    for (const list of lists) list.clear()
    void lists[tab.value]!.more()
  }

  /** How often orders have changed, for what is reckoned from them. */
  const changes = ref(0)

  /** Orders have changed: the other lists load anew when they are seen next. */
  function clearOthers() {
    changes.value++
    lists.forEach((list, index) => index === tab.value || list.clear())
  }

  /** Orders may have changed anywhere: the list in sight loads anew, too. */
  function renew() {
    clearOthers()
    void lists[tab.value]!.reload()
  }

  return { tab, keyword, criteria, lists, changes, search, clearOthers, renew }
}
