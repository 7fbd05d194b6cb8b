import {
  computed,
  inject,
  type InjectionKey,
  onBeforeMount,
  onMounted,
  ref,
  shallowReactive,
  shallowRef,
  watch,
} from 'vue'
import { giveUp } from '@/platform/cover'
import { makeQueue } from '@/platform/queue'
import { closeAll, closeTop, inFront, layOver } from '@/platform/system'
import {
  address,
  type Asked,
  type Entry,
  entry,
  type GivenTo,
  go,
  type Query,
  read,
  type ResultOf,
  write,
} from './history'
import { home, type PageSettings, type Route, settingsOf } from './pages'

export type { Query }

/** One open page. It keeps its state while other pages lie on top of it. */
export interface Page<Given = object, Result = object> extends Entry {
  key: number
  route: Route
  settings: PageSettings
  query: Record<string, string>
  title: string
  /** What the opener handed to the page. */
  given: Partial<Given>
  /** What the page hands back when it closes. */
  result: Partial<Result>
  closed: (result: Partial<Result>) => void
  onBarButton?: () => void
  /** The name of the work that its form is filled in for. */
  work?: string
  /** The names of the works of which it holds something that was entered and is not saved yet. */
  unsaved?: Set<string>
  /**
   * The user has just changed something here, or on a page above: what it is about may be out of his reach now. It says so
   * until its own record has loaded anew.
   */
  acted?: boolean
}

/** The tabs that were looked at, which live on, and what lies above them. */
export const openPages = shallowRef<Page[]>([])
export const currentPage = shallowRef<Page>()

/** Brings the open pages in line with the browser's history. */
function follow(opened: Partial<Page> = {}) {
  // An address that the user typed opens on top of the present page.
  const { route, query } = read((currentPage.value?.depth ?? -1) + 1)
  const { id, depth } = entry()
  const page = openPages.value.find(page => page.id === id) ?? makePage(route, { id, depth, query, ...opened })
  const gone = openPages.value.filter(other => other !== page && !other.settings.tab && other.depth >= depth)
  openPages.value = [...new Set([...openPages.value, page])].filter(other => !gone.includes(other))
  page.acted ||= gone.some(({ acted }) => acted)
  currentPage.value = page
  // Only the opener of the lowest one is still there to take a result.
  gone[0]?.closed(gone[0].result)
}

function makePage(route: Route, opened: Entry & Partial<Page>): Page {
  const settings = settingsOf(route)
  const tab = settings.tab && openPages.value.find(page => page.route === route)
  if (tab) return Object.assign(tab, { given: {} }, opened)
  return shallowReactive({
    key: opened.id,
    route,
    settings,
    title: settings.title,
    query: {},
    given: {},
    result: {},
    closed: () => {},
    ...opened,
  })
}

/** Moves through history take a moment; whatever is asked meanwhile waits its turn. */
const move = makeQueue()

function put(how: 'pushState' | 'replaceState', route: Route, query?: Query, opened?: Partial<Page>) {
  const above = how === 'pushState' ? 1 : 0
  const { answers, loadsGiven } = settingsOf(route)
  const livesOnGiven = !loadsGiven && Object.keys(opened?.given ?? {}).length > 0
  const waits = answers || !!currentPage.value?.unsaved?.size || livesOnGiven
  // Nor does anybody wait for what lies above a bound page.
  const bound = entry().bound || (above > 0 && waits)
  write(how, entry().depth + above, route, query, bound)
  follow(opened)
}

/** While the app itself moves through history, the pages on the way do not show. */
let passing = false
async function pass(steps: number) {
  passing = true
  const moved = await go(steps)
  passing = false
  return moved
}
const descend = () => pass(entry().depth)

/** The user has moved through history. Back closes what lies over the page, and the page stays. */
function moved() {
  const steps = currentPage.value!.depth - (entry()?.depth ?? Infinity)
  if (steps > 0 && closeTop()) void move(() => pass(-steps))
  else if (entry()?.depth === FLOOR) void move(async () => (await pass(1)) || pass(-1))
  else arrive()
}

/** What lay over the page that was left goes with it. */
function arrive() {
  closeAll()
  follow()
}

let lastOpened = 0

/** Whether a double tap asks for the page that its first half has opened. */
const isOpen = (route: Route, query?: Query) => Date.now() - lastOpened < 500 && location.hash === address(route, query)

/**
 * Opens a page on top of the present one, or switches to a tab. Resolves when the user is back, with what the opened
 * page hands back: nothing when the user just left it. Nobody comes back from a tab: it resolves at once.
 */
export function open<To extends Route>(
  route: To,
  ...[query, given = {} as GivenTo<To>]: Asked<To, [given?: object & GivenTo<To>]>
): Promise<ResultOf<To>> {
  return new Promise((resolve, failed) => {
    const closed = resolve as (result: object) => void
    move(async () => {
      if (settingsOf(route).tab) {
        closeAll()
        await descend()
        put('replaceState', route, query, { given })
        closed({})
      } else if (isOpen(route, query)) closed({})
      else {
        giveUp()
        put('pushState', route, query, { given, closed })
        lastOpened = Date.now()
      }
    }).catch(failed)
  })
}

/** Puts a page in the place of the present one, whose opener now waits for the new one. */
export function replace<To extends Route>(route: To, ...[query]: Asked<To>) {
  return move(() => {
    closeAll()
    const { closed, result } = currentPage.value!
    currentPage.value!.closed = () => {}
    put('replaceState', route, query, { closed, result })
  })
}

/** The page that is about to close: a second tap closes no other one. */
let closing: Page | undefined

/**
 * Closes the present page, or the topmost `count`. With nothing below, the home tab opens. What follows an answer of the
 * server uses `leave`: the user may have gone on.
 */
export async function back(count = 1) {
  const page = currentPage.value
  if (page && page === closing) return
  closing = page
  await move(async () => {
    if (await pass(Math.min(count, entry().depth))) arrive()
    else if (!currentPage.value?.settings.tab) put('replaceState', home)
  }).finally(() => (closing = undefined))
}

/**
 * Does something on a page after the user waited for it. While another page lies over that one, it waits until he is
 * back; nothing happens when he has closed it.
 */
export async function whenSeen(page: Page, go: () => unknown): Promise<void> {
  // Pages on their way out still count as open.
  await move(() => {})
  if (currentPage.value === page) return void (await go())
  if (!openPages.value.includes(page)) return
  await new Promise(changed => watch(currentPage, changed, { once: true, flush: 'sync' }))
  return whenSeen(page, go)
}

/** How long after a page has closed by itself a way back still means that one, in milliseconds. */
const CLOSING = 600

/** Closes a page on which something has ended, or goes on from there. */
export const leave = (page: Page, go: () => unknown = back) =>
  whenSeen(page, () => {
    // Going back closes this and not the next page.
    const allowBack = layOver(() => {})
    setTimeout(allowBack, CLOSING)
    return go()
  })

/** Closes what lies above the topmost page of this route. Without one, it opens in the place of the present page. */
export async function backTo<Name extends Route>(route: Name, ...query: Asked<Name>) {
  const above = openPages.value.filter(page => !page.settings.tab).sort((one, other) => other.depth - one.depth)
  const place = above.findIndex(page => page.route === route)
  return place > 0 ? back(place) : replace(route, ...query)
}

/** Closes every page, the tabs too, and starts anew with this one. */
export function relaunch(route: Route) {
  return move(async () => {
    closeAll()
    await descend()
    openPages.value = []
    put('replaceState', route)
  })
}

/** After a reload nobody waits for a bound page any more: the app goes on where it was opened. */
async function leaveBound() {
  while (entry().bound && (await pass(1)));
  follow()
}

/**
 * The depth of an entry below the first page: without it the browser's back button would leave the app there, whatever
 * lies over the page.
 */
const FLOOR = -1

/** Browsers pass over entries that were made before the user tapped anything. */
function layFloor() {
  const first = entry()
  if (first.depth || first.grounded) return
  history.replaceState({ depth: FLOOR }, '')
  history.pushState({ ...first, grounded: true }, '')
}

export function startStack() {
  addEventListener('popstate', () => passing || moved())
  addEventListener('click', layFloor, { capture: true, once: true })
  // The user had left the app by its floor.
  if (entry()?.depth === FLOOR) history.replaceState(null, '')
  return history.state?.bound ? leaveBound() : follow()
}

export const pageKey: InjectionKey<Page> = Symbol('page')

/**
 * The page that a component stands on. One that is handed something by its opener, or hands something back, exports
 * the types `Given` and `Result`, and names them here; `open()` knows them by its route.
 */
export function usePage<Given = object, Result = object>(): Page<Given, Result> {
  const page = inject(pageKey)
  if (!page) throw new Error('Not inside a page')
  return page as Page<Given, Result>
}

/** The page that the user sees: none while another app is in front. */
const seen = computed(() => (inFront.value ? currentPage.value : undefined))

/**
 * Runs when the page appears: opened, uncovered again, or with the app that comes back to the front. What it gives to
 * `over` runs when the page is out of sight again, or closed.
 */
export function onPageShow(shown: (over: (cleanUp: () => void) => void) => unknown) {
  const page = usePage()
  onMounted(() =>
    watch(
      () => seen.value === page,
      (now, _, over) => now && shown(over),
      { immediate: true },
    ),
  )
}

const turn = ref(0)
/** What is in sight may no longer be true: it loads as if its page appeared again. */
export const loadAnew = () => void turn.value++

/** Something was done from a page, or may have been. If the user has left that page, the one in sight loads anew. */
export function noteDone(page: Page) {
  const isOpen = openPages.value.includes(page)
  ;(isOpen ? page : currentPage.value!).acted = true
  if (!isOpen) loadAnew()
}

/**
 * Loads what a page shows: first while the page is drawn, then each time it appears again. After an answer it loads
 * `silent`, since that is to be read.
 */
export function loadOnShow(load: (how?: 'silent') => unknown) {
  const page = usePage()
  onBeforeMount(() => load())
  let first = true
  onPageShow(() => {
    if (!first) void load()
    first = false
  })
  watch(turn, () => currentPage.value === page && load('silent'))
}

/**
 * Runs when the page is out of sight but still open: covered by another one, or with the whole app. That may be the
 * last moment, so it runs at once.
 */
export function onPageHide(hidden: () => unknown) {
  const page = usePage()
  watch(seen, (_, before) => before === page && hidden(), { flush: 'sync' })
}

/** Runs when the user taps the button at the end of the title bar. */
export function onBarButton(tapped: () => void) {
  usePage().onBarButton = tapped
}
