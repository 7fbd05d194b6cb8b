import { queuePrompt } from './queuePrompt'

interface Notice {
  title: string
  content: string
  /** Sent with the notice, but not used by the app. */
  payload?: string
}

/** Shows a notice in the phone's notification centre, if the user allows it. */
export async function notify({ title, content, payload }: Notice) {
  const { LocalNotifications } = await import('@capacitor/local-notifications')
  const { display } = await queuePrompt(() => LocalNotifications.requestPermissions())
  if (display !== 'granted') return
  // Ids must be 32-bit integers. For an exact time, the system would open its alarm settings.
  const id = Date.now() % 2 ** 31
  await LocalNotifications.schedule({
    notifications: [{ id, title, body: content, extra: payload, isExactNotification: false }],
  })
}
