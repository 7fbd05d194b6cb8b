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

const backHandlers: (() => void)[] = []

/**
 * Calls back when the phone's own back button is pressed. The latest to ask is the only one to hear it, until it calls
 * the function that it got here.
 */
export function onBackButton(pressed: () => void) {
  backHandlers.push(pressed)
  return () => void backHandlers.splice(backHandlers.lastIndexOf(pressed), 1)
}

const goBack = () => backHandlers.at(-1)?.()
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
