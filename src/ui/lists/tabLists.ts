import { effectScope, onScopeDispose, ref } from 'vue'
import { loadOnShow } from '@/navigation/stack'
import type { Reply } from '@/api/request'
import { type ListSettings, type PagedRows, type RowOf, usePagedList } from './pagedList'

interface Settings<Row, Data> extends Omit<ListSettings<Row, Data>, 'fetch' | 'reloadOn'> {
  fetch: (page: number, tab: number) => Promise<Reply<Data>>
}

/**
 * A list behind each tab, for `<SwipePanes>`. Each is created when its tab is first opened, and keeps its rows. When
 * the page appears again, the visible list reloads at once, the others when their tab is opened.
 */
export function useTabLists<Data, Row extends object = RowOf<Data>>({ fetch, ...settings }: Settings<Row, Data>) {
  const tab = ref(0)
  const scope = effectScope()
  onScopeDispose(() => scope.stop())

  const lists = new Map<number, PagedRows<Row>>()
  function listOf(index: number) {
    const create = () =>
      usePagedList<Data, Row>({ ...settings, fetch: page => fetch(page, index), reloadOn: 'visible' })
    if (!lists.has(index)) lists.set(index, scope.run(create)!)
    return lists.get(index)!
  }

  function reload() {
    for (const [index, list] of lists) if (index !== tab.value) list.clear()
    void listOf(tab.value).reload()
  }
  loadOnShow(reload)

  return { tab, listOf, reload }
}
