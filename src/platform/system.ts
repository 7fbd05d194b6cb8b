import { nextTick, shallowRef } from 'vue'

type Platform = 'android' | 'ios' | 'web'

/** The app's platform. The phone's shell sets it before the first script starts. */
export const platform: Platform =
  (globalThis as { Capacitor?: { getPlatform(): Platform } }).Capacitor?.getPlatform() ?? 'web'

export const isNative = platform !== 'web'

/** Whether the app is in the foreground. */
export const appVisible = shallowRef(!globalThis.document?.hidden)
globalThis.document?.addEventListener('visibilitychange', () => isFrozen || (appVisible.value = !document.hidden))

/**
 * When the user opens another address, browsers may freeze the app. A draft written then would hang and block all later
 * writes, so the app counts as hidden only when it returns, for a moment.
 */
let isFrozen = false
globalThis.addEventListener?.('pagehide', ({ persisted }) => (isFrozen = persisted))
globalThis.addEventListener?.('pageshow', async () => {
  if (!isFrozen) return
  isFrozen = false
  appVisible.value = false
  await nextTick()
  appVisible.value = !document.hidden
})

/** On Android, leaves the app like the home button does. */
export async function leaveApp() {
  if (platform !== 'android') return
  const { App } = await import('@capacitor/app')
  await App.minimizeApp()
}

/**
 * Returns the element that gets the focus back later: the focused button, or else the sheet around the focus. Text
 * boxes don't, since that would open the keyboard.
 */
export const refocusTarget = () => globalThis.document?.activeElement?.closest<HTMLElement>('button, [role=dialog]')

/** The functions that close the open overlays, the topmost last. */
let layers: (() => void)[] = []

/**
 * For overlays: going back closes them before the page. Returns a function to call when the overlay is closed, which
 * gives the focus back to the opener.
 */
export function registerOverlay(close: () => void) {
  const opener = refocusTarget()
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

/** Ignores "back" for this many milliseconds, but no other tap. */
export function ignoreBack(time: number) {
  const layer = () => {}
  layers.push(layer)
  setTimeout(() => (layers = layers.filter(other => other !== layer)), time)
}

/**
 * Whether the focus is still on the same page or sheet as `opener`: a user who types there isn't interrupted. The
 * backdrop, focused by a tap beside a sheet, doesn't count.
 */
function isFocusBeside(opener: Element) {
  const focused = document.activeElement!
  return !focused.matches('body, .van-overlay') && focused.closest('[role=dialog]') === opener.closest('[role=dialog]')
}

/** The longest time in milliseconds and the largest distance in pixels between the taps of a double tap. */
const DOUBLE_TAP = { time: 400, distance: 40 }
let lastTap = { time: -Infinity, x: 0, y: 0 }
// A tap counts when the finger leaves the screen, but a late reply may open a sheet under it before.
for (const event of ['pointerdown', 'pointerup'] as const)
  globalThis.document?.addEventListener(
    event,
    ({ clientX: x, clientY: y }) => (lastTap = { time: performance.now(), x, y }),
    { capture: true, passive: true },
  )

/**
 * Ignores the second half of a double tap, which would hit whatever the first one has opened or uncovered: for a
 * moment, a shield covers that place. Taps elsewhere count at once. Lists whose rows are keyed by index call this when
 * a row is removed, since the next row takes over its button.
 */
export function ignoreSecondTap() {
  const remaining = lastTap.time + DOUBLE_TAP.time - globalThis.performance.now()
  if (remaining <= 0) return
  const { distance } = DOUBLE_TAP
  const shield = document.body.appendChild(document.createElement('div'))
  const corner = { left: `${lastTap.x - distance}px`, top: `${lastTap.y - distance}px` }
  const size = { width: `${2 * distance}px`, height: `${2 * distance}px` }
  Object.assign(shield.style, corner, size, { position: 'fixed', zIndex: '2147483647' })
  setTimeout(() => shield.remove(), remaining)
}

/** Whether another element is now at the tapped place: for example the next row, if the tap has removed its own. */
function hasTargetMoved({ target, clientX, clientY }: MouseEvent) {
  const button = (target as Element).closest('button')
  return !!button && !button.contains(document.elementFromPoint(clientX, clientY))
}
globalThis.document?.addEventListener('click', tap => hasTargetMoved(tap) && ignoreSecondTap())

/** For Vant's popups: with `tabindex` 0, they take the focus when they open. */
export const modalAttributes = { tabindex: 0, 'aria-modal': true }

/** Closes the topmost overlay, and returns whether there was one. */
export function closeTopOverlay() {
  const close = layers.at(-1)
  close?.()
  return !!close
}

export const closeOverlays = () => [...layers].reverse().forEach(close => close())

let goBackOnePage = () => {}

/** Sets the handler for the phone's back button when no overlay is open. */
export const onBackButton = (handler: () => void) => void (goBackOnePage = handler)

const goBack = () => closeTopOverlay() || goBackOnePage()
if (platform === 'android') void import('@capacitor/app').then(({ App }) => App.addListener('backButton', goBack))
if (platform === 'ios') onEdgeSwipe(goBack)

/** iPhones have no back button: a swipe from the left edge goes back, except on signatures, maps and charts. */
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
