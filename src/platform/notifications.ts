import { askSystem } from './askSystem'

interface Notice {
  title: string
  content: string
  /** Travels with the notice; the app makes no use of it. */
  payload?: string
}

/** Shows a notice in the phone's notification centre, if the user allows it. */
export async function notify({ title, content, payload }: Notice) {
  const { LocalNotifications } = await import('@capacitor/local-notifications')
  const { display } = await askSystem(() => LocalNotifications.requestPermissions())
  if (display !== 'granted') return
  // The system wants a whole number of 32 bits, and for an exact time it would open the settings for alarms.
  const id = Date.now() % 2 ** 31
  await LocalNotifications.schedule({
    notifications: [{ id, title, body: content, extra: payload, isExactNotification: false }],
  })
}
