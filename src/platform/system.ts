import { shallowRef } from 'vue'

type Platform = 'android' | 'ios' | 'web'

/** Where the app runs. A phone's shell says so before the first script starts. */
export const platform: Platform =
  (globalThis as { Capacitor?: { getPlatform(): Platform } }).Capacitor?.getPlatform() ?? 'web'

export const onPhone = platform !== 'web'

/** Whether the user sees the app: false while another one is in front. */
export const inFront = shallowRef(!globalThis.document?.hidden)
globalThis.document?.addEventListener('visibilitychange', () => (inFront.value = !document.hidden))

/** Leaves the app as the home button does: what it does in the background goes on. */
export async function leaveApp() {
  if (platform !== 'android') return
  const { App } = await import('@capacitor/app')
  await App.minimizeApp()
}

/** How to close what lies over the page, the topmost last. */
let layers: (() => void)[] = []

/** For what comes up over the page: going back closes it, and not the page. Gives what to call when it is gone. */
export function layOver(close: () => void) {
  const layer = () => close()
  layers.push(layer)
  ignoreSecondTap()
  return () => {
    if (!layers.includes(layer)) return
    layers = layers.filter(other => other !== layer)
    ignoreSecondTap()
  }
}

/** How long after a tap another one still belongs to it, in milliseconds. */
const DOUBLE_TAP = 350
let ignoring: ReturnType<typeof setTimeout> | undefined

/** The second half of a double tap must not meet what the first one has brought under the finger, nor open it twice. */
export function ignoreSecondTap() {
  const style = globalThis.document?.body.style
  if (!style) return
  style.pointerEvents = 'none'
  clearTimeout(ignoring)
  ignoring = setTimeout(() => (style.pointerEvents = ''), DOUBLE_TAP)
}

/** Whether a button lies where it was tapped: some make way for others, such as one that removes its own row. */
function isStillThere({ target, clientX, clientY }: MouseEvent) {
  const button = (target as Element).closest('button')
  return !button || button.contains(document.elementFromPoint(clientX, clientY))
}
globalThis.document?.addEventListener('click', tap => isStillThere(tap) || ignoreSecondTap())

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
