import { computed, inject, type InjectionKey, onMounted, shallowReactive, shallowRef, watch } from 'vue'
import type { HandOffs } from '@/common/handOffs'
import { inFront } from '@/platform/system'
import { home, pages, type PageSettings, type Route } from './pages'

/** What a page is opened with. It stands in the address, so it holds only short values. */
export type Query = Record<string, string | number | undefined>

/** What the browser's history keeps of a page. */
interface Entry {
  id: number
  /** How many pages of the app lie below this one. */
  depth: number
}

/** One open page. It keeps its state while other pages lie on top of it. */
export interface Page extends Entry {
  key: number
  route: Route
  settings: PageSettings
  query: Record<string, string>
  title: string
  /** What the opener handed to the page. */
  given: Partial<HandOffs>
  /** What the page hands back when it closes. */
  result: Partial<HandOffs>
  closed: (result: Partial<HandOffs>) => void
  onBarButton?: () => void
  /** Closes the topmost sheet or dialog of the page instead of the page itself. */
  onBack: (() => void)[]
}

/** The tabs that were looked at, which live on, and what lies above them. */
export const openPages = shallowRef<Page[]>([])
export const currentPage = shallowRef<Page>()

const settingsOf = (route: Route): PageSettings => pages[route]
const isRoute = (path: string): path is Route => Object.hasOwn(pages, path)

/** The address of a page, as it stands from the "#" on. */
function address(route: Route, query: Query = {}) {
  const set = Object.entries(query).filter(([, value]) => value !== undefined)
  const text = new URLSearchParams(set.map(([key, value]) => [key, String(value)])).toString()
  return `#/${route}${text && `?${text}`}`
}

const depth = () => (history.state as Entry).depth
const newEntry = (route: Route, depth: number): Entry => ({
  id: Math.random(),
  depth: settingsOf(route).tab ? 0 : depth,
})

/** Brings the open pages in line with the browser's history. */
function follow(opened: Partial<Page> = {}) {
  const [path = '', search] = location.hash.replace(/^#\/?/, '').split(/\?(.*)/s)
  const route = isRoute(path) ? path : home
  if (route !== path) history.replaceState(history.state, '', address(route))
  // An address that the user typed opens on top of the present page.
  if (!history.state) history.replaceState(newEntry(route, (currentPage.value?.depth ?? -1) + 1), '')

  const entry = history.state as Entry
  const page =
    openPages.value.find(({ id }) => id === entry.id) ??
    makePage(route, entry, { query: Object.fromEntries(new URLSearchParams(search)), ...opened })
  const gone = openPages.value.filter(other => other !== page && !other.settings.tab && other.depth >= entry.depth)
  openPages.value = [...new Set([...openPages.value, page])].filter(other => !gone.includes(other))
  currentPage.value = page
  // Only the opener of the lowest one is still there to take a result.
  gone[0]?.closed(gone[0].result)
}

function makePage(route: Route, entry: Entry, opened: Partial<Page>): Page {
  const settings = settingsOf(route)
  const tab = settings.tab && openPages.value.find(page => page.route === route)
  if (tab) return Object.assign(tab, entry, { given: {} }, opened)
  return shallowReactive({
    ...{ ...entry, key: entry.id, route, settings, title: settings.title, query: {} },
    ...{ given: {}, result: {}, closed: () => {}, onBack: [] },
    ...opened,
  })
}

/** Moves through history take a moment; whatever is asked meanwhile waits its turn. */
let moving: Promise<unknown> = Promise.resolve()
function move<T>(step: () => T | Promise<T>): Promise<T> {
  const moved = moving.then(step)
  moving = moved.catch(() => {})
  return moved
}

/** On the way to a page that is replaced at once, no page shows. */
let passing = false

/** Goes back in the browser's history. It may not reach that far: browsers forget all but the latest 50 pages. */
async function go(steps: number, pass = false) {
  if (!steps) return false
  passing = pass
  const moved = await new Promise<boolean>(resolve => {
    addEventListener('popstate', () => resolve(true), { once: true })
    setTimeout(resolve, 1000, false)
    history.go(-steps)
  })
  passing = false
  return moved
}

function put(how: 'pushState' | 'replaceState', route: Route, query?: Query, opened?: Partial<Page>) {
  history[how](newEntry(route, depth() + (how === 'pushState' ? 1 : 0)), '', address(route, query))
  follow(opened)
}

let lastOpened = 0

/** Whether a double tap asks for the page that its first half has opened. */
const isOpen = (route: Route, query?: Query) => Date.now() - lastOpened < 500 && location.hash === address(route, query)

/**
 * Opens a page on top of the present one, or switches to a tab. Resolves when the user is back, with what the opened
 * page hands back: nothing when the user just left it. Nobody comes back from a tab: it resolves at once.
 */
export function open(route: Route, query?: Query, given: Partial<HandOffs> = {}): Promise<Partial<HandOffs>> {
  return new Promise((closed, failed) => {
    move(async () => {
      if (settingsOf(route).tab) {
        await go(depth(), true)
        put('replaceState', route, query, { given })
        closed({})
      } else if (isOpen(route, query)) closed({})
      else {
        put('pushState', route, query, { given, closed })
        lastOpened = Date.now()
      }
    }).catch(failed)
  })
}

/** Puts a page in the place of the present one, whose opener now waits for the new one. */
export function replace(route: Route, query?: Query) {
  return move(() => {
    const { closed, result } = currentPage.value!
    currentPage.value!.closed = () => {}
    put('replaceState', route, query, { closed, result })
  })
}

/** Closes the present page, or the topmost `count`. With nothing below, the home tab opens. */
export function back(count = 1) {
  return move(async () => {
    const moved = await go(Math.min(count, depth()))
    if (!moved && !currentPage.value?.settings.tab) put('replaceState', home)
  })
}

/** Closes every page, the tabs too, and starts anew with this one. */
export function relaunch(route: Route) {
  return move(async () => {
    await go(depth(), true)
    openPages.value = []
    put('replaceState', route)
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

/** The page that the user sees: none while another app is in front. */
const seen = computed(() => (inFront.value ? currentPage.value : undefined))

/** Runs when the page appears: opened, uncovered again, or with the app that comes back to the front. */
export function onPageShow(shown: () => unknown) {
  const page = usePage()
  onMounted(() =>
    watch(
      () => seen.value === page,
      now => now && shown(),
      { immediate: true },
    ),
  )
}

/** Runs when the page is out of sight but still open: covered by another one, or with the whole app. */
export function onPageHide(hidden: () => unknown) {
  const page = usePage()
  watch(seen, (_, before) => before === page && hidden())
}

/** Runs when the user taps the button at the end of the title bar. */
export function onBarButton(tapped: () => void) {
  usePage().onBarButton = tapped
}
