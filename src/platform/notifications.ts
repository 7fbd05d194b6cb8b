export interface Notice {
  title: string
  content: string
  /** Travels with the notice; the app makes no use of it. */
  payload?: string
}

/** Shows a notice in the phone's notification centre, if the user allows it. */
export async function notify({ title, content, payload }: Notice) {
  const { LocalNotifications } = await import('@capacitor/local-notifications')
  if ((await LocalNotifications.requestPermissions()).display !== 'granted') return
  // The system wants a whole number of 32 bits.
  const id = Date.now() % 2 ** 31
  await LocalNotifications.schedule({ notifications: [{ id, title, body: content, extra: payload }] })
}
