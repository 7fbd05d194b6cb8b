import { computed, inject, type InjectionKey, onMounted, shallowReactive, watch } from 'vue'
import type { HandOffs } from '@/common/handOffs'
import { home, pages, type PageSettings, type Route } from './pages'

/** What a page is opened with. It stands in the address, so it holds only short values. */
export type Query = Record<string, string | number | undefined>

/** One open page. It keeps its state while other pages lie on top of it. */
export interface Page {
  /** The browser's history entry that the page belongs to. */
  id: string
  route: Route
  settings: PageSettings
  query: Record<string, string>
  title: string
  /** What the opener handed to the page. */
  given: Partial<HandOffs>
  /** What the page hands back when it closes. */
  result: Partial<HandOffs>
  closed: (result: Partial<HandOffs>) => void
  onPullDown?: () => unknown
  onReachBottom?: () => void
  onBarButton?: () => void
  /** Closes the topmost sheet or dialog of the page instead of the page itself. */
  onBack: (() => void)[]
}

interface HistoryState {
  id: string
  /** How many pages of the app lie below this one. */
  depth: number
}

/** The pages above the tab, by depth; a tab page fills place 0 only by its address. */
const stack = shallowReactive<Page[]>([])
const tabs = shallowReactive<Page[]>([])

export const openPages = computed(() => [...tabs, ...stack.filter(page => page && !page.settings.tab)])
export const currentPage = computed(() => stack.at(-1))

export const isRoute = (route: string): route is Route => Object.hasOwn(pages, route)

/** The address of a page, as it stands behind the "#". */
export function address(route: Route, query: Query = {}) {
  const set = Object.entries(query).filter(([, value]) => value !== undefined)
  const text = new URLSearchParams(set.map(([key, value]) => [key, String(value)])).toString()
  return `#/${route}${text && `?${text}`}`
}

const state = () => (history.state as HistoryState | null) ?? { id: '', depth: 0 }
const newState = (depth: number): HistoryState => ({ id: crypto.randomUUID(), depth })

/** Brings the open pages in line with the browser's history. */
function follow(given: Partial<HandOffs> = {}, closed: Page['closed'] = () => {}) {
  const [path = '', search] = location.hash.replace(/^#\/?/, '').split(/\?(.*)/s)
  const route = isRoute(path) ? path : home
  if (route !== path) history.replaceState(state(), '', address(route))
  if (!state().id) history.replaceState(newState(0), '')
  const { id, depth } = state()

  const gone = stack.slice(depth).filter(page => page && page.id !== id)
  if (stack[depth]?.id !== id) {
    const page = makePage(id, route, Object.fromEntries(new URLSearchParams(search)), given, closed)
    stack.splice(depth, Infinity)
    stack[depth] = page
  } else stack.splice(depth + 1)
  for (const page of gone.reverse()) page.closed(page.result)
}

function makePage(
  id: string,
  route: Route,
  query: Record<string, string>,
  given: Page['given'],
  closed: Page['closed'],
) {
  const settings: PageSettings = pages[route]
  const open = settings.tab && tabs.find(tab => tab.route === route)
  if (open) return Object.assign(open, { id, given })
  const page: Page = shallowReactive({
    ...{ id, route, settings, query, title: settings.title, given, closed },
    ...{ result: {}, onBack: [] },
  })
  if (settings.tab) tabs.push(page)
  return page
}

/** Moves through history take a moment; whatever is asked meanwhile waits its turn. */
let moving: Promise<unknown> = Promise.resolve()
const move = <T>(step: () => T | Promise<T>) => (moving = moving.then(step)) as Promise<T>

/** On the way to a page that is replaced at once, no page shows. */
let passing = false

async function go(steps: number, pass = false) {
  if (!steps) return
  passing = pass
  await new Promise(resolve => {
    addEventListener('popstate', resolve, { once: true })
    history.go(-steps)
  })
  passing = false
}

function put(how: 'pushState' | 'replaceState', route: Route, query?: Query, given?: Partial<HandOffs>) {
  return new Promise<Partial<HandOffs>>(resolve => {
    history[how](newState(state().depth + (how === 'pushState' ? 1 : 0)), '', address(route, query))
    follow(given, resolve)
  })
}

/**
 * Opens a page on top of the present one, or switches to a tab. Resolves when the opened page closes, with what it
 * hands back: nothing when the user just went back.
 */
export async function open(route: Route, query?: Query, given?: Partial<HandOffs>): Promise<Partial<HandOffs>> {
  let closing: Promise<Partial<HandOffs>> | undefined
  await move(async () => {
    const { tab } = pages[route] as PageSettings
    if (tab) await go(state().depth, true)
    closing = put(tab ? 'replaceState' : 'pushState', route, query, given)
  })
  return closing!
}

/** Puts a page in the place of the present one. */
export const replace = (route: Route, query?: Query) => move(() => void put('replaceState', route, query))

/** Closes the present page, or the topmost `count`. With nothing below, the home tab opens. */
export function back(count = 1) {
  return move(async () => {
    const { depth } = state()
    if (depth) await go(Math.min(count, depth))
    else if (!currentPage.value?.settings.tab) void put('replaceState', home)
  })
}

/** Closes every page, the tabs too, and starts anew with this one. */
export function relaunch(route: Route) {
  return move(async () => {
    await go(state().depth, true)
    tabs.length = 0
    void put('replaceState', route)
  })
}

export function startStack() {
  addEventListener('popstate', () => passing || follow())
  follow()
}

export const pageKey: InjectionKey<Page> = Symbol('page')

/** The page that a component stands on. */
export function usePage(): Page {
  const page = inject(pageKey)
  if (!page) throw new Error('Not inside a page')
  return page
}

/** Runs when the page appears: opened, or uncovered again. */
export function onPageShow(shown: () => unknown) {
  const page = usePage()
  onMounted(() =>
    watch(
      () => currentPage.value === page,
      now => now && shown(),
      { immediate: true },
    ),
  )
}

/** Runs when the page is covered by another one, not when it closes. */
export function onPageHide(hidden: () => unknown) {
  const page = usePage()
  watch(currentPage, (_, before) => before === page && hidden())
}

/** Lets the user refresh the page by pulling it down; the picture of progress stays until the promise settles. */
export function onPullDown(refresh: () => unknown) {
  usePage().onPullDown = refresh
}

export function onReachBottom(reached: () => void) {
  usePage().onReachBottom = reached
}

export function onBarButton(tapped: () => void) {
  usePage().onBarButton = tapped
}
