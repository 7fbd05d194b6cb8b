import { onMounted, shallowReactive, watch } from 'vue'
import { onPageShow } from '@/app/stack'
import { settled } from './ask'
import { type Reply, succeeded } from './request'

/** Lists come as `list` with a `total`, or as the data itself. */
type Rows<Row> = { list: Row[]; total?: number } | Row[]
type RowOf<Data> = Data extends Rows<infer Row extends object> ? Row : object

interface ListSettings<Row, Data> {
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
   * `show` loads anew each time the page shows, keeping the old rows in sight until then. `sight` waits until the list
   * itself comes into sight: for lists behind tabs.
   */
  reloadOn?: 'load' | 'show' | 'sight'
  /** Search text, filter, tab: a change empties the list and loads it anew. */
  on?: () => unknown
  /** Sees the data of every good reply, for counts and sums. */
  loaded?: (data: Data) => void
}

export interface PagedRows<Row> {
  /** As they came: a row in which the page changes something must be reactive itself. */
  rows: Row[]
  /** `failed`: the next page did not come; `more()` asks for it again. */
  state: 'more' | 'loading' | 'end' | 'failed'
  /** Why the last page did not come. */
  trouble: string
  more: () => Promise<void>
  /** Loads the list anew; the rows in sight stay until the first page has come. */
  reload: () => Promise<void>
  /** Drops the rows. The list loads anew as soon as it is in sight. */
  clear: () => void
  key: (row: Row) => unknown
}

/**
 * A list that loads page by page. The page number rises only when its page has arrived, a reload overtakes whatever
 * runs, and a row that two pages bring stands once.
 */
export function usePagedList<Data, Row extends object = RowOf<Data>>(
  settings: ListSettings<Row, Data>,
): PagedRows<Row> {
  const { fetch, rows = usual as (data: Data) => Row[], pageSize = 1, total, reloadOn, on, loaded } = settings
  const key = settings.key ?? ((row: Row) => (row as { id?: unknown }).id ?? row)
  let page = 0
  let run = 0

  const list: PagedRows<Row> = shallowReactive({ rows: [], state: 'more', trouble: '', more, reload, clear, key })

  async function load(next: number) {
    const mine = ++run
    list.state = 'loading'
    const reply = await settled(fetch(next))
    if (mine !== run) return
    if (!succeeded(reply)) {
      list.trouble = reply.msg
      list.state = 'failed'
      return
    }
    const arrived = rows(reply.data) ?? []
    const known = next === 1 ? [] : list.rows
    const keys = new Set(known.map(key))
    list.rows = [...known, ...arrived.filter(row => !keys.has(key(row)) && keys.add(key(row)))]
    page = next
    loaded?.(reply.data)
    const whole = list.rows.length >= (total?.(reply.data) ?? Infinity)
    list.state = whole || arrived.length < pageSize ? 'end' : 'more'
  }

  async function more() {
    if (list.state === 'more' || list.state === 'failed') await load(page + 1)
  }

  function reload() {
    page = 0
    return load(1)
  }

  function clear() {
    run++
    page = 0
    list.rows = []
    list.state = 'more'
  }

  if (on)
    watch(on, () => {
      clear()
      if (reloadOn !== 'sight') void reload()
    })
  if (reloadOn === 'show') onPageShow(reload)
  else if (reloadOn !== 'sight') onMounted(reload)
  return list
}

const usual = <Row>(data: Rows<Row>) => (Array.isArray(data) ? data : data?.list)
