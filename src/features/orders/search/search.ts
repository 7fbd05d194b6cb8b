import { computed, ref, shallowRef } from 'vue'
import type { OrderItem, OrderQuery } from '@/api/endpoints/order'
import type { Reply } from '@/api/request'
import { usePagedList } from '@/ui/lists/pagedList'
import { type Criteria, toQuery } from './criteria'

interface Settings<Data> {
  /** The number of lists, one for each tab. */
  tabs?: number
  fetch: (query: OrderQuery, tab: number) => Promise<Reply<Data>>
  rows?: (data: Data) => OrderItem[]
  /** The server decides how many rows a page has. */
  unsized?: boolean
}

/** Order lists that share one search. */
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
      reloadOn: 'visible',
    }),
  )

  /** Searches again: the visible list at once, the others when shown next. */
  function search(newCriteria: Criteria) {
    criteria.value = newCriteria
    for (const list of lists) list.clear()
    void lists[tab.value]!.more()
  }

  /** Increases when orders change, so that their sums reload. */
  const changes = ref(0)

  /** Orders have changed: the other lists reload when shown next. */
  function clearOthers() {
    changes.value++
    lists.forEach((list, index) => index === tab.value || list.clear())
  }

  /** Orders may have changed anywhere: the visible list reloads, too. */
  function reload() {
    clearOthers()
    void lists[tab.value]!.reload()
  }

  return { tab, keyword, criteria, lists, changes, search, clearOthers, reload }
}
