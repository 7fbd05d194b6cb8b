import { nextTick, shallowRef } from 'vue'

type Platform = 'android' | 'ios' | 'web'

/** Where the app runs. A phone's shell says so before the first script starts. */
export const platform: Platform =
  (globalThis as { Capacitor?: { getPlatform(): Platform } }).Capacitor?.getPlatform() ?? 'web'

export const onPhone = platform !== 'web'

/** Whether the user sees the app: false while another one is in front. */
export const inFront = shallowRef(!globalThis.document?.hidden)
globalThis.document?.addEventListener('visibilitychange', () => isFrozen || (inFront.value = !document.hidden))

/**
 * A browser that goes to another address may freeze the app until the user comes back. What it began to write on its way
 * out would stay half done, and nobody else could write any more: it hides when it is there again.
 */
let isFrozen = false
globalThis.addEventListener?.('pagehide', ({ persisted }) => (isFrozen = persisted))
globalThis.addEventListener?.('pageshow', async () => {
  if (!isFrozen) return
  isFrozen = false
  inFront.value = false
  await nextTick()
  inFront.value = !document.hidden
})

/** Leaves the app as the home button does: what it does in the background goes on. */
export async function leaveApp() {
  if (platform !== 'android') return
  const { App } = await import('@capacitor/app')
  await App.minimizeApp()
}

/** The button that has the focus, or its sheet. A text box is none: to go back there would bring up the phone's keyboard. */
export const focusedPlace = () => globalThis.document?.activeElement?.closest<HTMLElement>('button, [role=dialog]')

/** What lies over the page, the topmost last. */
let layers: (() => void)[] = []

/**
 * For what comes up over the page: going back closes it, and not the page. Gives what to call when it is gone, which
 * takes the focus back to what opened it.
 */
export function layOver(close: () => void) {
  const opener = focusedPlace()
  const layer = () => close()
  layers.push(layer)
  ignoreSecondTap()
  return () => {
    if (!layers.includes(layer)) return
    if (opener && layers.at(-1) === layer && !isFocusBeside(opener)) opener.focus({ preventScroll: true })
    layers = layers.filter(other => other !== layer)
    ignoreSecondTap()
  }
}

/**
 * Whether the focus is still on the page or the sheet of this place: whoever has gone on to type there is not stopped. A
 * tap beside a sheet takes it to what darkens the page.
 */
function isFocusBeside(place: Element) {
  const focused = document.activeElement!
  return !focused.matches('body, .van-overlay') && focused.closest('[role=dialog]') === place.closest('[role=dialog]')
}

/** How long after a tap another one still belongs to it, in milliseconds, and how far from it that may fall. */
const DOUBLE_TAP = { time: 350, distance: 40 }
let tapped = { time: -Infinity, x: 0, y: 0 }
globalThis.document?.addEventListener(
  'pointerdown',
  ({ clientX: x, clientY: y }) => (tapped = { time: performance.now(), x, y }),
  { capture: true, passive: true },
)

/**
 * The second half of a double tap must not meet what the first one has brought under the finger, nor open it twice: for a
 * moment a shield lies there. Everywhere else taps and swipes count at once. Lists whose rows are told apart by their place
 * say it themselves when one is removed: the next row takes over its button.
 */
export function ignoreSecondTap() {
  const left = tapped.time + DOUBLE_TAP.time - globalThis.performance.now()
  if (left <= 0) return
  const { distance } = DOUBLE_TAP
  const shield = document.body.appendChild(document.createElement('div'))
  const place = { left: `${tapped.x - distance}px`, top: `${tapped.y - distance}px` }
  const size = { width: `${2 * distance}px`, height: `${2 * distance}px` }
  Object.assign(shield.style, place, size, { position: 'fixed', zIndex: '2147483647' })
  setTimeout(() => shield.remove(), left)
}

/** Whether another button now lies where one was tapped: that of the next row, where the first has removed its own. */
function makesWay({ target, clientX, clientY }: MouseEvent) {
  const button = (target as Element).closest('button')
  return !!button && !button.contains(document.elementFromPoint(clientX, clientY))
}
globalThis.document?.addEventListener('click', tap => makesWay(tap) && ignoreSecondTap())

/** For the popup of what lies over the page: it takes the focus once it turns from hidden to shown. */
export const modal = { tabindex: 0, 'aria-modal': true }

/** Closes what lies on top of the page, and says whether there was anything. */
export function closeTop() {
  const close = layers.at(-1)
  close?.()
  return !!close
}

export const closeAll = () => [...layers].reverse().forEach(close => close())

let leavePage = () => {}

/** Calls back when the phone's own back button is pressed while nothing lies over the page. */
export const onBackButton = (pressed: () => void) => void (leavePage = pressed)

const goBack = () => closeTop() || leavePage()
if (platform === 'android') void import('@capacitor/app').then(({ App }) => App.addListener('backButton', goBack))
if (platform === 'ios') onEdgeSwipe(goBack)

/** An iPhone has no back button: a swipe from the left edge says the same, except on a signature, a map or a chart. */
function onEdgeSwipe(swiped: () => void) {
  let start: Touch | undefined
  addEventListener('touchstart', ({ target, touches }) => {
    const [finger, another] = touches
    start = !another && finger!.clientX < 24 && !(target instanceof HTMLCanvasElement) ? finger : undefined
  })
  addEventListener('touchend', ({ changedTouches }) => {
    const { clientX, clientY } = changedTouches[0]!
    if (start && clientX - start.clientX > 80 && Math.abs(clientY - start.clientY) < 60) swiped()
  })
}
