import { inTurn } from './inTurn'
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

/** The address of this phone for push messages. Undefined when it gets none: not allowed, or not in a browser. */
export function pushClientId(): Promise<string | undefined> {
  return (registering ??= register())
}

async function register() {
  if (!available) return undefined
  const { PushNotifications } = await import('@capacitor/push-notifications')
  const { receive } = await inTurn(() => PushNotifications.requestPermissions())
  if (receive !== 'granted') return undefined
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
