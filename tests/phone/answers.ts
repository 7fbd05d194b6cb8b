/*
 * Simulates the native half of an app's plugins on Android, in memory. The table maps
 * `Plugin.method` to a function that gets the phone and the call's options; what it returns or
 * resolves to is the result, and a thrown `Refusal` is the rejection. The answers share state
 * through the phone: `files` and `store` keep data between calls, `reportPosition` marks a running
 * position service, and `seen` collects what the user would notice. Permission checks read
 * `allowed`, while requests ask through `phone.allows`.
 */
import { posix } from 'node:path'
import type { Phone } from '../phone.ts'

/** Thrown if a plugin rejects a call. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code?: string,
  ) {
    super(message)
  }
}

type Options = Record<string, unknown>

/** A plugin's method on Android. `tell` is for calls with more than one answer. */
export type Answer = (phone: Phone, options: Options, tell: (data: unknown, refusal?: Refusal) => void) => unknown

const notices = async (phone: Phone) => ((await phone.allows('notifications')) ? 'granted' : 'denied')
/** Resolves "..", since a path can lead from its directory into the app's other data. */
const place = ({ directory, path }: Options) => posix.join('/', String(directory), String(path))
const uri = (options: Options) => `file://${place(options)}`
/**
 * Any `encoding` means text, none means base64: without one, `aGk=` is stored as the two bytes of
 * `hi`. `readFile` follows the same rule, so data comes back as it was written if both calls
 * agree.
 */
const bytes = ({ data, encoding }: Options) => Buffer.from(String(data), encoding ? 'utf8' : 'base64')
const item = ({ prefixedKey }: Options) => `keychain:${String(prefixedKey)}`

/** The plugins' methods, with the same results and errors as in their source code. */
export const answers: Record<string, Answer> = {
  'App.exitApp': phone => phone.leave('closed'),
  'App.minimizeApp': phone => phone.leave('in the background'),

  'SecureStorage.internalGetItem': ({ store }, options) => ({ data: store.get(item(options)) ?? null }),
  'SecureStorage.internalSetItem': ({ store }, options) => void store.set(item(options), String(options.data)),
  'SecureStorage.internalRemoveItem': ({ store }, options) => ({ success: store.delete(item(options)) }),

  'LocalNotifications.checkPermissions': ({ allowed }) => ({
    display: allowed.has('notifications') ? 'granted' : 'prompt',
  }),
  'LocalNotifications.requestPermissions': async phone => ({ display: await notices(phone) }),
  async 'LocalNotifications.schedule'(phone, { notifications }) {
    if ((await notices(phone)) === 'denied') throw new Refusal('Notifications not enabled on this device')
    // A missing `isExactNotification` counts as exact. Two notices A and B without it leave
    // `settings: alarms`, `notice: A` and `notice: B`, so the settings open once per call, not
    // once per notice.
    const wanted = notifications as { title: string; isExactNotification?: boolean }[]
    // Exact alarms aren't allowed, so Android opens the settings for them.
    if (wanted.some(({ isExactNotification = true }) => isExactNotification)) phone.seen.push('settings: alarms')
    phone.seen.push(...wanted.map(({ title }) => `notice: ${title}`))
    return { notifications }
  },
  'PushNotifications.checkPermissions': ({ allowed }) => ({
    receive: allowed.has('notifications') ? 'granted' : 'denied',
  }),
  'PushNotifications.requestPermissions': async phone => ({ receive: await notices(phone) }),
  'PushNotifications.register': phone =>
    void setTimeout(() => void phone.emit('PushNotifications', 'registration', { value: 'a-phone' }), 20),
  'TextToSpeech.speak': ({ seen }, { text }) => void seen.push(`voice: ${String(text)}`),
  'Badge.set': () => {},

  'Geolocation.checkPermissions': ({ allowed }) => {
    const state = allowed.has('location') ? 'granted' : 'prompt'
    return { location: state, coarseLocation: state }
  },
  async 'Geolocation.requestPermissions'(phone) {
    const state = (await phone.allows('location')) ? 'granted' : 'denied'
    return { location: state, coarseLocation: state }
  },
  async 'Geolocation.getCurrentPosition'(phone) {
    if (!(await phone.allows('location')))
      throw new Refusal('Location permission request was denied.', 'OS-PLUG-GLOC-0003')
    return { timestamp: Date.now(), coords: phone.position }
  },
  async 'BackgroundGeolocation.requestPermissions'(phone, { permissions = ['location', 'notification'] }) {
    const asked = permissions as string[]
    // Thanks to `&&`, the phone is not asked about a permission that the call leaves out. For
    // `['location']`, consent gives 'granted' for the location and 'prompt' for the notification;
    // a refusal gives 'prompt' too.
    const location = asked.includes('location') && (await phone.allows('location'))
    const notification = asked.includes('notification') && (await phone.allows('notifications'))
    const state = (granted: boolean) => (granted ? 'granted' : 'prompt')
    return { location: state(location), backgroundLocation: 'prompt', notification: state(notification) }
  },
  async 'BackgroundGeolocation.start'(phone, _, tell) {
    // The stored callback doubles as the sign that the service runs, so a second start is refused
    // until `stop` clears it.
    if (phone.reportPosition) throw new Refusal('Service already started', 'ALREADY_STARTED')
    if (!(await phone.allows('location'))) throw new Refusal('User denied location permission', 'NOT_AUTHORIZED')
    // Stays on the phone after this call has ended, so later positions reach the app through the
    // same `tell`, each with the time of its report.
    phone.reportPosition = position => tell({ ...position, time: Date.now() })
    phone.reportPosition(phone.position)
  },
  'BackgroundGeolocation.stop': phone => void (phone.reportPosition = undefined),
  'NativeSettings.open': ({ seen }, { optionAndroid }) => void seen.push(`settings: ${String(optionAndroid)}`),

  'WebView.getServerBasePath': () => ({ path: 'public' }),
  'Filesystem.getUri': (_, options) => ({ uri: uri(options) }),
  'Filesystem.writeFile'({ files }, options) {
    // Folders are not stored: they exist only as the leading part of file paths. So no parent has
    // to be made first, and an existing file is replaced.
    files.set(place(options), bytes(options))
    return { uri: uri(options) }
  },
  'Filesystem.appendFile': ({ files }, options) =>
    void files.set(place(options), Buffer.concat([files.get(place(options)) ?? Buffer.alloc(0), bytes(options)])),
  'Filesystem.readFile'({ files }, options) {
    const file = files.get(place(options))
    // An empty file is still a `Buffer` and therefore truthy, so it is read as an empty text, not
    // refused.
    if (!file) throw new Refusal("'readFile' failed because file does not exist.", 'OS-PLUG-FILE-0008')
    return { data: file.toString(options.encoding ? 'utf8' : 'base64') }
  },
  'Filesystem.deleteFile'({ files }, options) {
    if (!files.delete(place(options)))
      throw new Refusal("'deleteFile' failed because file does not exist.", 'OS-PLUG-FILE-0008')
  },
  'Filesystem.rmdir'({ files }, options) {
    // The closing slash keeps neighbours out: removing `/DATA/a` leaves `/DATA/ab/x` alone. A
    // folder without files counts as missing.
    const inside = [...files.keys()].filter(path => path.startsWith(`${place(options)}/`))
    if (!inside.length) throw new Refusal("'rmdir' failed because file does not exist.", 'OS-PLUG-FILE-0008')
    for (const path of inside) files.delete(path)
  },
  'Filesystem.readdir'({ files }, options) {
    const folder = `${place(options)}/`
    const inside = [...files.keys()].filter(path => path.startsWith(folder)).map(path => path.slice(folder.length))
    // Files below the same subfolder fall together under one key. In `/DATA/`, the files `a.txt`,
    // `b/c` and `b/d` give `a.txt` as a file and `b` as a directory. An unknown folder gives an
    // empty list, not a refusal.
    const names = new Map(inside.map(path => [path.split('/')[0]!, path.includes('/') ? 'directory' : 'file']))
    return { files: [...names].map(([name, type]) => ({ name, type, uri: `file://${folder}${name}` })) }
  },
  'Filesystem.stat'({ files }, options) {
    const file = files.get(place(options))
    if (!file) throw new Refusal("'stat' failed because file does not exist.", 'OS-PLUG-FILE-0008')
    return { type: 'file', size: file.length, uri: uri(options) }
  },
  'Filesystem.rename'({ files }, { from, to, directory, toDirectory }) {
    const old = place({ path: from, directory })
    const file = files.get(old)
    if (!file) throw new Refusal("'rename' failed because file does not exist.", 'OS-PLUG-FILE-0008')
    // Deletes first, since a rename to the same path would otherwise lose the file just stored.
    files.delete(old)
    files.set(place({ path: to, directory: toDirectory }), file)
  },
  'FileOpener.open': ({ seen }, { filePath }) => void seen.push(`opened: ${String(filePath).split('/').at(-1)}`),
  'Media.createAlbum': () => {},
  'Media.getAlbumsPath': () => ({ path: '/albums' }),
  'Media.savePhoto': savedToAlbum,
  'Media.saveVideo': savedToAlbum,
  'Clipboard.write': ({ store }, options) => void store.set('keychain:clipboard', String(options.string)),
  'Clipboard.read': ({ store }) => ({ value: store.get('keychain:clipboard') ?? '', type: 'text/plain' }),
  'Share.canShare': () => ({ value: true }),
  'Share.share': ({ seen }, { title }) => void seen.push(`shared: ${String(title)}`),

  async 'CapacitorHttp.request'(phone, { url, method, headers, data, dataType }) {
    const text = typeof data === 'string' || data === undefined ? (data as string | undefined) : JSON.stringify(data)
    const body = dataType === 'formData' ? form(data as Part[]) : text
    const sent = new Headers(headers as Record<string, string>)
    // The app's value can't name the boundary that separates the parts of the `FormData` built
    // here, so it must not go along with this body.
    if (dataType === 'formData') sent.delete('Content-Type')
    const answer = await phone.fetch(String(url), { method: String(method), headers: sent, body })
    // Needs lower-case header names from `phone.fetch`. Without this header the data stays text.
    const content = answer.headers['content-type'] ?? ''
    const received = content.startsWith('application/json')
      ? JSON.parse(answer.body.toString())
      : answer.body.toString()
    return { url, status: answer.status, headers: answer.headers, data: received }
  },
}

/**
 * The table above names this function before its definition, which works because function
 * declarations are hoisted; a `const` would fail on load.
 */
function savedToAlbum({ seen }: Phone, { path, albumIdentifier }: Options) {
  const name = String(path).split('/').at(-1)!
  // The plugin needs the extension to name its copy.
  if (!name.includes('.')) throw new Refusal('Unable to save media: no extension')
  seen.push(`album: ${String(albumIdentifier)}/${name}`)
  return { filePath: path }
}

/**
 * One field of a form. For the type `base64File`, `value` holds the encoded content and `fileName`
 * is needed; otherwise `value` is sent as text.
 */
interface Part {
  key: string
  value: string
  type: string
  contentType?: string
  fileName?: string
}

function form(parts: Part[]) {
  const made = new FormData()
  for (const { key, value, type, contentType, fileName } of parts)
    if (type === 'base64File')
      made.append(key, new File([Buffer.from(value, 'base64')], fileName!, { type: contentType }))
    else made.append(key, value)
  return made
}
