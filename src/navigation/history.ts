import { home, pages, type Route, settingsOf } from './pages'

/** A page's query. It is part of the address, so it holds only short values. */
export type Query = Record<string, QueryValue | undefined>
export type QueryValue = string | number

/** The query of each page, generated from the pages' props. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface PageQueries {}
export type QueryOf<To extends Route> = To extends keyof PageQueries ? PageQueries[To] : Query
/** The query as an argument, which is required if one of its values is. */
export type QueryArgs<To extends Route, More extends unknown[] = []> =
  Partial<QueryOf<To>> extends QueryOf<To> ? [query?: QueryOf<To>, ...More] : [query: QueryOf<To>, ...More]

/** The values that each page gets and returns, generated from the types that the pages export. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface PageGiven {}
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface PageResults {}
export type GivenTo<To extends Route> = To extends keyof PageGiven ? Partial<PageGiven[To]> : Record<string, never>
export type ResultOf<To extends Route> = To extends keyof PageResults ? Partial<PageResults[To]> : object

/** A page's state in the browser's history. */
export interface Entry {
  id: number
  /** The number of the app's pages below this one. */
  depth: number
  /**
   * Whether a reload closes the page: it needs values from its opener, returns a result, covers unsaved input, or is
   * above such a page.
   */
  bound?: boolean
  /** Whether there is an extra entry below the first page, which catches the browser's back button. */
  hasFloor?: boolean
}

export const currentEntry = () => history.state as Entry

/** Returns the address of a page, from the "#" on. */
export function addressOf(route: Route, query: Query = {}) {
  const defined = Object.entries(query).filter(([, value]) => value !== undefined)
  const text = new URLSearchParams(defined.map(([key, value]) => [key, String(value)])).toString()
  return `#/${route}${text && `?${text}`}`
}

/** Puts a page into the history, above the current entry or in its place. */
export function writeEntry(
  how: 'pushState' | 'replaceState',
  depth: number,
  route: Route,
  query?: Query,
  bound = false,
) {
  const { hasFloor } = currentEntry() ?? {}
  const state: Entry = { id: Math.random(), depth: settingsOf(route).tab ? 0 : depth, bound, hasFloor }
  history[how](state, '', addressOf(route, query))
}

const isRoute = (path: string): path is Route => Object.hasOwn(pages, path)

/** Reads route and query from the address. If the user has typed it, it gets an entry at this `depth`. */
export function readAddress(depth: number) {
  const [path = '', search] = location.hash.replace(/^#\/?/, '').split(/\?(.*)/s)
  const route = isRoute(path) ? path : home
  const query = Object.fromEntries(new URLSearchParams(search))
  if (!history.state || route !== path) writeEntry('replaceState', depth, route, route === path ? query : {})
  return { route, query }
}

/** Goes back, or forward if `steps` is negative. False if that failed, since browsers keep only the latest 50 pages. */
export function goBack(steps: number) {
  if (!steps) return false
  return new Promise<boolean>(resolve => {
    addEventListener('popstate', () => resolve(true), { once: true })
    // No event within a second: there is no such entry.
    setTimeout(resolve, 1000, false)
    history.go(-steps)
  })
}
