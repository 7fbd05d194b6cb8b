import { onBeforeMount, shallowReactive, watch } from 'vue'
import { type Reply, settle, succeeded } from '@/api/request'
import { loadOnShow } from '@/navigation/stack'
import { showToast } from '@/ui/toast'

/** The data of a list: `list` with a `total`, or the rows themselves. */
type Rows<Row> = { list: Row[]; total?: number } | Row[]
export type RowOf<Data> = Data extends Rows<infer Row extends object> ? Row : object

export interface ListSettings<Row, Data> {
  /** Loads a page, counted from 1. */
  fetch: (page: number) => Promise<Reply<Data>>
  /** Returns the rows if the reply has them elsewhere, or converts them for the page. */
  rows?: (data: Data) => Row[]
  /** The size of a full page: a shorter page is the last one. By default, the list ends with an empty page. */
  pageSize?: number
  /** Returns the total number of rows, if the server sends it. The list ends there. */
  total?: (data: Data) => number
  /** Returns what identifies a row; by default its `id`. */
  key?: (row: Row) => unknown
  /**
   * By default a list loads when its page opens. `show` reloads it each time the page appears; `visible` waits until the
   * list is visible, for lists behind tabs.
   */
  reloadOn?: 'show' | 'visible'
  /** Returns the search text and the filters: a change empties the list and reloads it. */
  watch?: () => unknown
  /** Gets the data of every successful reply, for counts and sums. */
  loaded?: (data: Data) => void
}

export interface PagedRows<Row> {
  /** Not reactive: if the page changes something in a row, it must make the row reactive. */
  rows: Row[]
  /** `failed`: the last request failed; `more()` repeats it. */
  state: 'more' | 'loading' | 'end' | 'failed'
  /** Why it failed. */
  loadError: string
  more: () => Promise<void>
  /**
   * Reloads the first page and the visible ones. All others wait until they come near the screen, so that a long list
   * keeps its position and sends few requests.
   */
  reload: () => Promise<void>
  /** Tells the list the indexes of the first and the last row near the screen. */
  setNearRows: (first: number, last: number) => void
  /** Removes the rows. The list reloads as soon as it is visible. */
  clear: () => void
  key: (row: Row) => unknown
}

/**
 * A list that loads page by page. A failed page can be requested again, a reload replaces running requests, and a row
 * on two pages appears once.
 */
export function usePagedList<Data, Row extends object = RowOf<Data>>(
  settings: ListSettings<Row, Data>,
): PagedRows<Row> {
  const {
    fetch,
    rows = rowsOf as (data: Data) => Row[],
    pageSize = 1,
    total,
    reloadOn,
    watch: watched,
    loaded,
  } = settings
  const key = settings.key ?? ((row: Row) => (row as { id?: unknown }).id ?? row)
  /** The rows of each page. */
  let pages: Row[][] = []
  /** The numbers of pages that may have changed since they were loaded. */
  let outdated: number[] = []
  /** Whether the last page has been loaded. */
  let complete = false
  /** The numbers of the pages requested last. */
  let requested: number[] = []
  /** The indexes of the first and the last row near the screen. */
  let nearRows = [0, 0]
  /** The number of the latest load. Replies to earlier ones are ignored. */
  let latestLoad = 0

  const list: PagedRows<Row> = shallowReactive({
    rows: [],
    state: 'more',
    loadError: '',
    more,
    reload,
    setNearRows,
    clear,
    key,
  })

  async function load(numbers: number[]) {
    const thisLoad = ++latestLoad
    requested = numbers
    list.state = 'loading'
    const replies = await Promise.all(numbers.map(page => settle(fetch(page))))
    if (thisLoad !== latestLoad) return
    const refusal = replies.find(reply => !succeeded(reply))
    if (refusal) return fail(refusal.msg)
    try {
      // Some servers send nothing at all for an empty list.
      mergePages(replies.map(({ data }) => data ?? ({ list: [] } as Data)))
    } catch (error) {
      console.error('rows not read', error)
      return fail('网络或服务器异常，请稍后重试')
    }
    reloadOutdated()
  }

  function mergePages(replies: Data[]) {
    const seen = new Set<unknown>()
    const isNew = (row: Row) => !!row && !seen.has(key(row)) && seen.add(key(row))
    const loadedPages = replies.map(data => rows(data) ?? [])
    const lastPageIndex = loadedPages.findIndex(page => page.length < pageSize)
    const uniquePages = loadedPages.map(page => page.filter(isNew))
    pages = pages.map(page => page.filter(row => !seen.has(key(row))))
    requested.forEach((number, index) => (pages[number - 1] = uniquePages[index]!))
    // Pages after the last one no longer exist.
    if (lastPageIndex >= 0) pages.length = requested[lastPageIndex]!
    if (requested.includes(pages.length)) complete = lastPageIndex >= 0
    list.rows = pages.flat()
    if (loaded) replies.forEach(loaded)
    list.state = complete || list.rows.length >= (total?.(replies.at(-1)!) ?? Infinity) ? 'end' : 'more'
    // At the end, all earlier pages may be outdated: rows may have moved up to them while the user scrolled down.
    if (list.state === 'end' && requested.includes(pages.length)) outdated = pages.map((_, index) => index + 1)
    outdated = outdated.filter(number => !requested.includes(number) && number <= pages.length)
  }

  function fail(why: string) {
    // After a failed reload, the end of the list, which shows the message, may not be visible.
    if (requested[0]! <= pages.length) showToast(why)
    list.loadError = why
    list.state = 'failed'
  }

  async function more() {
    if (list.state === 'failed') await load(requested)
    else if (list.state === 'more') await load([pages.length + 1])
  }

  /**
   * Returns the numbers of the pages near the screen. An empty last page counts if the last row is near, since the list
   * grows there.
   */
  function pagesNearScreen() {
    let end = 0
    return pages.flatMap((page, index) => {
      const begin = end
      end += page.length
      return begin <= nearRows[1]! + 1 && end > nearRows[0]! ? index + 1 : []
    })
  }

  function reload() {
    const visible = [...new Set([1, ...pagesNearScreen()])]
    outdated = pages.map((_, index) => index + 1).filter(number => !visible.includes(number))
    return load(visible)
  }

  function setNearRows(first: number, last: number) {
    nearRows = [first, last]
    reloadOutdated()
  }

  function reloadOutdated() {
    if (list.state === 'loading' || list.state === 'failed') return
    const due = pagesNearScreen().filter(number => outdated.includes(number))
    if (due.length) void load(due)
  }

  function clear() {
    latestLoad++
    pages = []
    outdated = []
    nearRows = [0, 0]
    list.rows = []
    list.state = 'more'
  }

  // Compares the content of what is watched: a change inside an object counts, an equal new object doesn't.
  if (watched)
    watch(
      () => JSON.stringify(watched()),
      () => {
        clear()
        if (reloadOn !== 'visible') void reload()
      },
    )
  if (reloadOn === 'show') loadOnShow(() => reload())
  else if (reloadOn !== 'visible') onBeforeMount(() => reload())
  return list
}

const rowsOf = <Row>(data: Rows<Row>) => (Array.isArray(data) ? data : data.list)
