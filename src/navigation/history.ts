import { home, pages, type Route, settingsOf } from './pages'

/** What a page is opened with. It stands in the address, so it holds only short values. */
export type Query = Record<string, QueryValue | undefined>
export type QueryValue = string | number

/** What each page is opened with: filled in from the pages' own properties. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface PageQueries {}
export type QueryOf<To extends Route> = To extends keyof PageQueries ? PageQueries[To] : Query
/** A page that needs something of its query is never opened without one. */
export type Asked<To extends Route, More extends unknown[] = []> =
  Partial<QueryOf<To>> extends QueryOf<To> ? [query?: QueryOf<To>, ...More] : [query: QueryOf<To>, ...More]

/** What openers hand over to each page, and what it hands back: filled in from what the pages export as such. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface PageGifts {}
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface PageResults {}
export type GivenTo<To extends Route> = To extends keyof PageGifts ? Partial<PageGifts[To]> : Record<string, never>
export type ResultOf<To extends Route> = To extends keyof PageResults ? Partial<PageResults[To]> : object

/** What the browser's history keeps of a page. */
export interface Entry {
  id: number
  /** How many pages of the app lie below this one. */
  depth: number
  /** The page lives on what its opener handed to it, or its opener's form waits for what it hands back. */
  bound?: boolean
  /** There is an entry below the first page, at which the browser's back button ends. */
  grounded?: boolean
}

export const entry = () => history.state as Entry

/** The address of a page, as it stands from the "#" on. */
export function address(route: Route, query: Query = {}) {
  const set = Object.entries(query).filter(([, value]) => value !== undefined)
  const text = new URLSearchParams(set.map(([key, value]) => [key, String(value)])).toString()
  return `#/${route}${text && `?${text}`}`
}

export function write(how: 'pushState' | 'replaceState', depth: number, route: Route, query?: Query, bound = false) {
  const { grounded } = entry() ?? {}
  const made: Entry = { id: Math.random(), depth: settingsOf(route).tab ? 0 : depth, bound, grounded }
  history[how](made, '', address(route, query))
}

const isRoute = (path: string): path is Route => Object.hasOwn(pages, path)

/** What the address asks for. One that the user typed gets an entry at this depth. */
export function read(depth: number) {
  const [path = '', search] = location.hash.replace(/^#\/?/, '').split(/\?(.*)/s)
  const route = isRoute(path) ? path : home
  const query = Object.fromEntries(new URLSearchParams(search))
  if (!history.state || route !== path) write('replaceState', depth, route, route === path ? query : {})
  return { route, query }
}

/** Goes back. It may not reach that far: browsers forget all but the latest 50 pages. */
export function go(steps: number) {
  if (!steps) return false
  return new Promise<boolean>(resolve => {
    addEventListener('popstate', () => resolve(true), { once: true })
    setTimeout(resolve, 1000, false)
    history.go(-steps)
  })
}
