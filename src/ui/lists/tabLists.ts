import { effectScope, onScopeDispose, ref } from 'vue'
import { loadOnShow } from '@/navigation/stack'
import type { Reply } from '@/api/request'
import { type ListSettings, type PagedRows, type RowOf, usePagedList } from './pagedList'

interface Settings<Row, Data> extends Omit<ListSettings<Row, Data>, 'fetch' | 'reloadOn'> {
  fetch: (page: number, tab: number) => Promise<Reply<Data>>
}

/**
 * A list behind each tab, for `<SwipePanes>`. Each is created when its tab is first opened, and keeps its rows. When
 * the page appears again, the visible list reloads, the others once they are seen.
 */
export function useTabLists<Data, Row extends object = RowOf<Data>>({ fetch, ...settings }: Settings<Row, Data>) {
  const tab = ref(0)
  const scope = effectScope()
  onScopeDispose(() => scope.stop())

  const lists = new Map<number, PagedRows<Row>>()
  function listOf(tab: number) {
    const make = () => usePagedList<Data, Row>({ ...settings, fetch: page => fetch(page, tab), reloadOn: 'visible' })
    if (!lists.has(tab)) lists.set(tab, scope.run(make)!)
    return lists.get(tab)!
  }

  function reload() {
    for (const [behind, list] of lists) if (behind !== tab.value) list.clear()
    void listOf(tab.value).reload()
  }
  loadOnShow(reload)

  return { tab, listOf, reload }
}
