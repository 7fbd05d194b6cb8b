import { onBeforeMount, shallowReactive, watch } from 'vue'
import { type Reply, settle, succeeded } from '@/api/request'
import { loadOnShow } from '@/navigation/stack'
import { showToast } from '@/ui/toast'

/** Lists come as `list` with a `total`, or as the data itself. */
type Rows<Row> = { list: Row[]; total?: number } | Row[]
export type RowOf<Data> = Data extends Rows<infer Row extends object> ? Row : object

export interface ListSettings<Row, Data> {
  /** Asks for a page, counted from 1. */
  fetch: (page: number) => Promise<Reply<Data>>
  /** Finds the rows where the reply keeps them elsewhere, or turns them into what the page shows. */
  rows?: (data: Data) => Row[]
  /** How many rows a whole page has: a shorter one is the last. Without it the first empty page is. */
  pageSize?: number
  /** How many rows there are in all, where the server says so: with them the list is at its end. */
  total?: (data: Data) => number
  /** What tells rows apart; `id` unless said otherwise. */
  key?: (row: Row) => unknown
  /**
   * A list loads when its page opens. `show` loads it anew each time the page shows; `sight` waits until the list itself
   * comes into sight: for lists behind tabs.
   */
  reloadOn?: 'show' | 'sight'
  /** Search text, filter, tab: a change empties the list and loads it anew. */
  on?: () => unknown
  /** Sees the data of every good reply, for counts and sums. */
  loaded?: (data: Data) => void
}

export interface PagedRows<Row> {
  /** As they came: a row in which the page changes something must be reactive itself. */
  rows: Row[]
  /** `failed`: what was asked for last did not come; `more()` asks for it again. */
  state: 'more' | 'loading' | 'end' | 'failed'
  /** Why it did not come. */
  trouble: string
  more: () => Promise<void>
  /**
   * Loads anew what the user sees, and the first page. All other rows stay until their pages come near the screen, so
   * that a long list keeps its place and asks for little.
   */
  reload: () => Promise<void>
  /** Hears which rows are near the screen. */
  near: (first: number, last: number) => void
  /** Drops the rows. The list loads anew as soon as it is in sight. */
  clear: () => void
  key: (row: Row) => unknown
}

/**
 * A list that loads page by page. A page that did not come is asked for again, a reload overtakes whatever runs, and a
 * row that two pages bring stands once.
 */
export function usePagedList<Data, Row extends object = RowOf<Data>>(
  settings: ListSettings<Row, Data>,
): PagedRows<Row> {
  const { fetch, rows = rowsOf as (data: Data) => Row[], pageSize = 1, total, reloadOn, on, loaded } = settings
  const key = settings.key ?? ((row: Row) => (row as { id?: unknown }).id ?? row)
  /** What each page brought. */
  let pages: Row[][] = []
  /** The numbers of the pages that may have changed since they came. */
  let outdated: number[] = []
  /** Whether no page stands behind the last one. */
  let complete = false
  /** The numbers of the pages that were asked for last. */
  let asked: number[] = []
  /** The first and the last row near the screen. */
  let sight = [0, 0]
  let run = 0

  const list: PagedRows<Row> = shallowReactive({ rows: [], state: 'more', trouble: '', more, reload, near, clear, key })

  async function load(numbers: number[]) {
    const mine = ++run
    asked = numbers
    list.state = 'loading'
    const replies = await Promise.all(numbers.map(page => settle(fetch(page))))
    if (mine !== run) return
    const refusal = replies.find(reply => !succeeded(reply))
    if (refusal) return fail(refusal.msg)
    try {
      // Of a list without rows, some servers write nothing at all.
      take(replies.map(({ data }) => data ?? ({ list: [] } as Data)))
    } catch (error) {
      console.error('rows not read', error)
      return fail('网络或服务器异常，请稍后重试')
    }
    renew()
  }

  function take(arrived: Data[]) {
    const known = new Set<unknown>()
    const isNew = (row: Row) => !!row && !known.has(key(row)) && known.add(key(row))
    const fresh = arrived.map(data => rows(data) ?? [])
    const short = fresh.findIndex(page => page.length < pageSize)
    const once = fresh.map(page => page.filter(isNew))
    pages = pages.map(page => page.filter(row => !known.has(key(row))))
    asked.forEach((number, index) => (pages[number - 1] = once[index]!))
    // What stood behind the last page is gone.
    if (short >= 0) pages.length = asked[short]!
    if (asked.includes(pages.length)) complete = short >= 0
    list.rows = pages.flat()
    if (loaded) arrived.forEach(loaded)
    list.state = complete || list.rows.length >= (total?.(arrived.at(-1)!) ?? Infinity) ? 'end' : 'more'
    // While the user read on, rows may have slid up to pages that had come before.
    if (list.state === 'end' && asked.includes(pages.length)) outdated = pages.map((_, index) => index + 1)
    outdated = outdated.filter(number => !asked.includes(number) && number <= pages.length)
  }

  function fail(why: string) {
    // The end of the list says it too, but whoever loads anew is elsewhere.
    if (asked[0]! <= pages.length) showToast(why)
    list.trouble = why
    list.state = 'failed'
  }

  async function more() {
    if (list.state === 'failed') await load(asked)
    else if (list.state === 'more') await load([pages.length + 1])
  }

  /**
   * The numbers of the pages whose rows are near the screen. An empty last page lies behind the last row: there the list
   * grows.
   */
  function inSight() {
    let end = 0
    return pages.flatMap((page, index) => {
      const begin = end
      end += page.length
      return begin <= sight[1]! + 1 && end > sight[0]! ? index + 1 : []
    })
  }

  function reload() {
    const seen = [...new Set([1, ...inSight()])]
    outdated = pages.map((_, index) => index + 1).filter(number => !seen.includes(number))
    return load(seen)
  }

  function near(first: number, last: number) {
    sight = [first, last]
    renew()
  }

  function renew() {
    if (list.state === 'loading' || list.state === 'failed') return
    const due = inSight().filter(number => outdated.includes(number))
    if (due.length) void load(due)
  }

  function clear() {
    run++
    pages = []
    outdated = []
    sight = [0, 0]
    list.rows = []
    list.state = 'more'
  }

  // Compared by what it says: an object that changes in place counts, and one that is only made anew does not.
  if (on)
    watch(
      () => JSON.stringify(on()),
      () => {
        clear()
        if (reloadOn !== 'sight') void reload()
      },
    )
  if (reloadOn === 'show') loadOnShow(() => reload())
  else if (reloadOn !== 'sight') onBeforeMount(() => reload())
  return list
}

const rowsOf = <Row>(data: Rows<Row>) => (Array.isArray(data) ? data : data.list)
