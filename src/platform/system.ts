type Platform = 'android' | 'ios' | 'web'

/** Where the app runs. A phone's shell says so before the first script starts. */
export const platform: Platform =
  (globalThis as { Capacitor?: { getPlatform(): Platform } }).Capacitor?.getPlatform() ?? 'web'

export const onPhone = platform !== 'web'

/** Calls back each time the app comes to the front again. */
export function onResume(resumed: () => void) {
  document.addEventListener('visibilitychange', () => document.hidden || resumed())
}

/** Leaves the app, where an app may do that itself. */
export async function exitApp() {
  if (platform !== 'android') return
  const { App } = await import('@capacitor/app')
  await App.exitApp()
}

const backHandlers: (() => void)[] = []
let listening = false

/**
 * Calls back when the phone's own back button is pressed. The latest to ask is the only one to hear it, until it calls
 * the function that it got here.
 */
export function onBackButton(pressed: () => void) {
  backHandlers.push(pressed)
  if (platform === 'android' && !listening) {
    listening = true
    void import('@capacitor/app').then(({ App }) => App.addListener('backButton', () => backHandlers.at(-1)?.()))
  }
  return () => void backHandlers.splice(backHandlers.lastIndexOf(pressed), 1)
}
