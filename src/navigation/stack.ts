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
import { cancelFetch } from '@/platform/modal'
import { makeQueue } from '@/platform/queue'
import { appVisible, closeOverlays, closeTopOverlay, ignoreBack } from '@/platform/system'
import {
  addressOf,
  currentEntry,
  type Entry,
  type GivenTo,
  goBack,
  type Query,
  type QueryArgs,
  readAddress,
  type ResultOf,
  writeEntry,
} from './history'
import { home, type PageSettings, type Route, settingsOf } from './pages'

export type { Query }

/** An open page. It keeps its state while other pages are on top of it. */
export interface Page<Given = object, Result = object> extends Entry {
  key: number
  route: Route
  settings: PageSettings
  query: Record<string, string>
  title: string
  /** The values from the page's opener. */
  given: Partial<Given>
  /** The values that the page returns when it closes. */
  result: Partial<Result>
  onClosed: (result: Partial<Result>) => void
  onBarButton?: () => void
  /** The name of the piece of work that its form is for. */
  work?: string
  /** The names of the pieces of work with unsaved input on this page. */
  unsaved?: Set<string>
  /**
   * Whether the user has just changed something here or on a page above. If the page's record can't be reloaded then,
   * the change has probably ended the user's access to it, and the page closes. Reset once the record has reloaded.
   */
  acted?: boolean
}

/** The visited tabs, which stay alive, and the pages above them. */
export const openPages = shallowRef<Page[]>([])
export const currentPage = shallowRef<Page>()

/** Syncs the open pages with the browser's history. */
function syncPages(openedWith: Partial<Page> = {}) {
  // An address that the user typed opens on top of the current page.
  const { route, query } = readAddress((currentPage.value?.depth ?? -1) + 1)
  const { id, depth } = currentEntry()
  const page = openPages.value.find(page => page.id === id) ?? makePage(route, { id, depth, query, ...openedWith })
  const closedPages = openPages.value.filter(other => other !== page && !other.settings.tab && other.depth >= depth)
  openPages.value = [...new Set([...openPages.value, page])].filter(other => !closedPages.includes(other))
  page.acted ||= closedPages.some(({ acted }) => acted)
  currentPage.value = page
  // Only the opener of the lowest closed page is still open to take a result.
  closedPages[0]?.onClosed(closedPages[0].result)
}

function makePage(route: Route, values: Entry & Partial<Page>): Page {
  const settings = settingsOf(route)
  const tab = settings.tab && openPages.value.find(page => page.route === route)
  if (tab) return Object.assign(tab, { given: {} }, values)
  return shallowReactive({
    key: values.id,
    route,
    settings,
    title: settings.title,
    query: {},
    given: {},
    result: {},
    onClosed: () => {},
    ...values,
  })
}

/** Queues navigation, since moving through the history takes a moment. */
const enqueue = makeQueue()

function put(how: 'pushState' | 'replaceState', route: Route, query?: Query, openedWith?: Partial<Page>) {
  const isOnTop = how === 'pushState'
  const { returnsResult, loadsGiven } = settingsOf(route)
  const needsGiven = !loadsGiven && Object.keys(openedWith?.given ?? {}).length > 0
  const dependsOnOpener = returnsResult || !!currentPage.value?.unsaved?.size || needsGiven
  // A page above a bound one is bound, too, so that a reload closes both.
  const bound = currentEntry().bound || (isOnTop && dependsOnOpener)
  writeEntry(how, currentEntry().depth + (isOnTop ? 1 : 0), route, query, bound)
  syncPages(openedWith)
}

/** Whether the app itself is moving through the history: pages on the way aren't shown. */
let isTraversing = false
async function traverse(steps: number) {
  isTraversing = true
  const moved = await goBack(steps)
  isTraversing = false
  return moved
}
const goToFirstPage = () => traverse(currentEntry().depth)

/** Handles the user's moves through the history. Going back closes an overlay before the page. */
function onPopState() {
  const steps = currentPage.value!.depth - (currentEntry()?.depth ?? Infinity)
  if (steps > 0 && closeTopOverlay()) void enqueue(() => traverse(-steps))
  // Below the first page, the user leaves the app. If nothing precedes it in the history, the page stays.
  else if (currentEntry()?.depth === FLOOR) void enqueue(async () => (await traverse(1)) || traverse(-1))
  else showCurrent()
}

/** Shows the page at the present history entry, and closes the overlays of the one before. */
function showCurrent() {
  closeOverlays()
  syncPages()
}

let lastOpenedAt = 0

/** Whether the first half of a double tap has just opened this page. */
const isJustOpened = (route: Route, query?: Query) =>
  Date.now() - lastOpenedAt < 500 && location.hash === addressOf(route, query)

/**
 * Opens a page on top of the current one, or switches to a tab. Resolves when that page is closed, with the values that
 * it returns; they are missing if the user just went back. For a tab, it resolves at once.
 */
export function open<To extends Route>(
  route: To,
  ...[query, given = {} as GivenTo<To>]: QueryArgs<To, [given?: object & GivenTo<To>]>
): Promise<ResultOf<To>> {
  return new Promise((resolve, reject) => {
    const onClosed = resolve as (result: object) => void
    enqueue(async () => {
      if (settingsOf(route).tab) {
        closeOverlays()
        await goToFirstPage()
        put('replaceState', route, query, { given })
        onClosed({})
      } else if (isJustOpened(route, query)) onClosed({})
      else {
        cancelFetch()
        put('pushState', route, query, { given, onClosed })
        lastOpenedAt = Date.now()
      }
    }).catch(reject)
  })
}

/** Replaces the current page, whose opener now waits for the new one. */
export function replace<To extends Route>(route: To, ...[query]: QueryArgs<To>) {
  return enqueue(() => {
    closeOverlays()
    const { onClosed, result } = currentPage.value!
    currentPage.value!.onClosed = () => {}
    put('replaceState', route, query, { onClosed, result })
  })
}

/** The page that is about to close, so that a second tap closes no other one. */
let closing: Page | undefined

/**
 * Closes the current page, or the topmost `count`. Without a page below, the home tab opens. After a reply from the
 * server, use `leave`, since the user may have moved on.
 */
export async function back(count = 1) {
  const page = currentPage.value
  if (page && page === closing) return
  closing = page
  await enqueue(async () => {
    if (await traverse(Math.min(count, currentEntry().depth))) showCurrent()
    else if (!currentPage.value?.settings.tab) put('replaceState', home)
  }).finally(() => (closing = undefined))
}

/**
 * Runs `action` as soon as this page is on top: now, or when the user comes back to it. Does nothing if it's closed.
 */
export async function whenSeen(page: Page, action: () => unknown): Promise<void> {
  // Waits for closing pages, which still count as open.
  await enqueue(() => {})
  if (currentPage.value === page) return void (await action())
  if (!openPages.value.includes(page)) return
  await new Promise(changed => watch(currentPage, changed, { once: true, flush: 'sync' }))
  return whenSeen(page, action)
}

/** For this many milliseconds after a page has closed by itself, a tap on "back" is still meant for that page. */
const LATE_TAP = 600

/** Closes a page as soon as it is on top, or runs `action` instead. */
export const leave = (page: Page, action: () => unknown = back) =>
  whenSeen(page, () => {
    // A late tap on "back" would close the next page.
    ignoreBack(LATE_TAP)
    return action()
  })

/** Goes back to the topmost page of this route. If there is none below, opens it in place of the current page. */
export async function backTo<Name extends Route>(route: Name, ...query: QueryArgs<Name>) {
  const fromTop = openPages.value.filter(page => !page.settings.tab).sort((one, other) => other.depth - one.depth)
  const index = fromTop.findIndex(page => page.route === route)
  return index > 0 ? back(index) : replace(route, ...query)
}

/** Closes all pages, including the tabs, and opens this one. */
export function relaunch(route: Route) {
  return enqueue(async () => {
    closeOverlays()
    await goToFirstPage()
    openPages.value = []
    put('replaceState', route)
  })
}

/** Closes bound pages after a reload, since nothing waits for them anymore. */
async function closeBoundPages() {
  while (currentEntry().bound && (await traverse(1)));
  syncPages()
}

/**
 * The depth of an extra entry below the first page. Without it, the browser's back button would leave the app there,
 * even if an overlay is open.
 */
const FLOOR = -1

/** Adds the `FLOOR` entry at the first tap, as browsers skip entries added before. */
function addFloor() {
  const first = currentEntry()
  if (first.depth || first.hasFloor) return
  history.replaceState({ depth: FLOOR }, '')
  history.pushState({ ...first, hasFloor: true }, '')
}

export function startStack() {
  addEventListener('popstate', () => isTraversing || onPopState())
  addEventListener('click', addFloor, { capture: true, once: true })
  // The user had left the app through the `FLOOR` entry.
  if (currentEntry()?.depth === FLOOR) history.replaceState(null, '')
  return history.state?.bound ? closeBoundPages() : syncPages()
}

export const pageKey: InjectionKey<Page> = Symbol('page')

/**
 * Returns the page of a component. A page that gets values from its opener, or returns some, exports the types `Given`
 * and `Result`, and names them here; `open()` finds them by its route.
 */
export function usePage<Given = object, Result = object>(): Page<Given, Result> {
  const page = inject(pageKey)
  if (!page) throw new Error('Not inside a page')
  return page
}

/** The page that the user sees; undefined while another app is in front. */
const visiblePage = computed(() => (appVisible.value ? currentPage.value : undefined))

/**
 * Runs each time the page appears: when it's opened, or when the user comes back to it or to the app. Functions passed
 * to `onCleanup` run when the page is hidden or closed.
 */
export function onPageShow(shown: (onCleanup: (cleanUp: () => void) => void) => unknown) {
  const page = usePage()
  onMounted(() =>
    watch(
      () => visiblePage.value === page,
      (isVisible, _, onCleanup) => isVisible && shown(onCleanup),
      { immediate: true },
    ),
  )
}

const reloads = ref(0)
/** Reloads the data of the current page, which may be outdated. */
export const reloadCurrentPage = () => void reloads.value++

/** Sets `acted` after an action on this page. If the page is closed already, the current page gets it and reloads. */
export function markActed(page: Page) {
  const isOpen = openPages.value.includes(page)
  ;(isOpen ? page : currentPage.value!).acted = true
  if (!isOpen) reloadCurrentPage()
}

/**
 * Loads a page's data while the page is drawn, and each time it appears again. After an action it reloads `silent`, so
 * that the action's message stays.
 */
export function loadOnShow(load: (how?: 'silent') => unknown) {
  const page = usePage()
  onBeforeMount(() => load())
  let first = true
  onPageShow(() => {
    if (!first) void load()
    first = false
  })
  watch(reloads, () => currentPage.value === page && load('silent'))
}

/**
 * Runs when the page is no longer visible: closed, behind another page, or with the whole app. It runs at once, since
 * the app may end after that.
 */
export function onPageHide(hidden: () => unknown) {
  const page = usePage()
  watch(visiblePage, (_, before) => before === page && hidden(), { flush: 'sync' })
}

/** Runs when the user taps the button in the title bar. */
export function onBarButton(tapped: () => void) {
  usePage().onBarButton = tapped
}
