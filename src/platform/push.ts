import { askSystem } from './askSystem'
import { platform } from './system'

export interface PushMessage {
  title: string
  content: string
  /** Whatever the server attached. */
  payload: unknown
  type?: string
  /** Set when the phone's system has shown the message itself. */
  aps?: unknown
}

/** Without its Firebase file an Android app ends when it registers; the build knows whether the file is there. */
const available = platform === 'ios' || (platform === 'android' && !!import.meta.env.VITE_PUSH)

let registering: Promise<string | undefined> | undefined
let asked = false

/**
 * The address of this phone for push messages. Undefined when it gets none: not allowed, or not in a browser. Leave can
 * still be given in the phone's settings, so each call looks again.
 */
export async function pushClientId(): Promise<string | undefined> {
  const running = (registering ??= register())
  const id = await running
  if (!id && registering === running) registering = undefined
  return id
}

/** The user is asked once a start. */
async function isAllowed() {
  const { PushNotifications } = await import('@capacitor/push-notifications')
  const ask = () => (asked ? PushNotifications.checkPermissions() : PushNotifications.requestPermissions())
  const { receive } = await askSystem(ask)
  asked = true
  return receive === 'granted'
}

async function register() {
  if (!available || !(await isAllowed())) return undefined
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

/**
 * Switches push messages on and hands over those that arrive while the app runs. The system shows the others by
 * itself.
 */
export async function onPush(received: (message: PushMessage) => void) {
  if (!available) return
  void pushClientId()
  const { PushNotifications } = await import('@capacitor/push-notifications')
  await PushNotifications.addListener('pushNotificationReceived', ({ title, body, data }) =>
    received({ title: title ?? data.title ?? '', content: body ?? data.content ?? '', payload: data, type: 'receive' }),
  )
}
