import { queuePrompt } from './queuePrompt'
import { platform } from './system'

export interface PushMessage {
  title: string
  content: string
  /** Any data from the server. */
  payload: unknown
  type?: string
  /** Set if the system has shown the message itself. `onPush` only passes on others, and never sets it. */
  aps?: unknown
}

/**
 * Whether the app can register for push messages. On Android, it would crash without its Firebase file, so the build
 * sets `VITE_PUSH` if the file exists.
 */
const isAvailable = platform === 'ios' || (platform === 'android' && !!import.meta.env.VITE_PUSH)

let registering: Promise<string | undefined> | undefined
let hasAsked = false

/**
 * Returns this phone's push token; undefined in a browser, or if the user doesn't allow push messages. As that can
 * change in the phone's settings, each call tries again until there is a token.
 */
export async function pushClientId(): Promise<string | undefined> {
  const current = (registering ??= register())
  const id = await current
  if (!id && registering === current) registering = undefined
  return id
}

/** Asks the user only once per start. */
async function isAllowed() {
  const { PushNotifications } = await import('@capacitor/push-notifications')
  const ask = () => (hasAsked ? PushNotifications.checkPermissions() : PushNotifications.requestPermissions())
  const { receive } = await queuePrompt(ask)
  hasAsked = true
  return receive === 'granted'
}

async function register() {
  if (!isAvailable || !(await isAllowed())) return undefined
  const { PushNotifications } = await import('@capacitor/push-notifications')
  return new Promise<string | undefined>(resolve => {
    void PushNotifications.addListener('registration', ({ value }) => resolve(value))
    void PushNotifications.addListener('registrationError', ({ error }) => {
      console.warn('no push messages', error)
      resolve(undefined)
    })
    void PushNotifications.register()
  })
}

/** Enables push messages, and passes on those that arrive while the app runs. The system shows the others itself. */
export async function onPush(onMessage: (message: PushMessage) => void) {
  if (!isAvailable) return
  void pushClientId()
  const { PushNotifications } = await import('@capacitor/push-notifications')
  await PushNotifications.addListener('pushNotificationReceived', ({ title, body, data }) =>
    onMessage({
      title: title ?? data.title ?? '',
      content: body ?? data.content ?? '',
      payload: data,
      type: 'receive',
    }),
  )
}
