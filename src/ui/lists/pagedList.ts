import { onBeforeMount, shallowReactive, watch } from 'vue'
import { type Reply, settled, succeeded } from '@/api/request'
import { onPageShow } from '@/navigation/stack'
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
   * Loads the list anew, as far as it was loaded, so that the user keeps the place. The rows in sight stay until then.
   * Who is at the top needs but one page.
   */
  reload: (pages?: number) => Promise<void>
  /** Drops the rows. The list loads anew as soon as it is in sight. */
  clear: () => void
  key: (row: Row) => unknown
}

/** Further down a reload does not reach: the server would be asked for too much at once. */
const RELOADED = 10

/**
 * A list that loads page by page. A page that did not come is asked for again, a reload overtakes whatever runs, and a
 * row that two pages bring stands once.
 */
export function usePagedList<Data, Row extends object = RowOf<Data>>(
  settings: ListSettings<Row, Data>,
): PagedRows<Row> {
  const { fetch, rows = usual as (data: Data) => Row[], pageSize = 1, total, reloadOn, on, loaded } = settings
  const key = settings.key ?? ((row: Row) => (row as { id?: unknown }).id ?? row)
  /** The pages that were asked for last. */
  let first = 1
  let last = 0
  let run = 0

  const list: PagedRows<Row> = shallowReactive({ rows: [], state: 'more', trouble: '', more, reload, clear, key })

  async function load(from: number, to = from) {
    const mine = ++run
    first = from
    last = to
    list.state = 'loading'
    const replies = await Promise.all(range(from, to).map(page => settled(fetch(page))))
    if (mine !== run) return
    const refusal = replies.find(reply => !succeeded(reply))
    if (refusal) return fail(refusal.msg)
    try {
      take(replies.map(({ data }) => data))
    } catch (error) {
      console.error('rows not read', error)
      fail('服务器返回的内容无法识别，请稍后重试')
    }
  }

  function take(pages: Data[]) {
    const arrived = pages.map(data => rows(data) ?? [])
    const known = first === 1 ? [] : list.rows
    const keys = new Set(known.map(key))
    list.rows = [...known, ...arrived.flat().filter(row => !keys.has(key(row)) && keys.add(key(row)))]
    if (loaded) pages.forEach(loaded)
    const whole = list.rows.length >= (total?.(pages.at(-1)!) ?? Infinity)
    list.state = whole || arrived.at(-1)!.length < pageSize ? 'end' : 'more'
  }

  function fail(why: string) {
    // The end of the list says it too, but whoever loads anew is elsewhere.
    if (first === 1 && list.rows.length) showToast(why)
    list.trouble = why
    list.state = 'failed'
  }

  async function more() {
    if (list.state === 'failed') await load(first, last)
    else if (list.state === 'more') await load(last + 1)
  }

  function reload(pages = last) {
    return load(1, Math.min(Math.max(pages, 1), RELOADED))
  }

  function clear() {
    run++
    last = 0
    list.rows = []
    list.state = 'more'
  }

  if (on)
    // Compared by what it says: whoever asks for the same again keeps the rows.
    watch(
      () => JSON.stringify(on()),
      () => {
        clear()
        if (reloadOn !== 'sight') void reload()
      },
    )
  if (reloadOn === 'show') onPageShow(() => reload())
  else if (reloadOn !== 'sight') onBeforeMount(() => reload())
  return list
}

const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, index) => from + index)

const usual = <Row>(data: Rows<Row>) => (Array.isArray(data) ? data : data?.list)
