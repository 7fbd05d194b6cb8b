import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { BrowserContext, Page, Route } from 'playwright'
import { signIn, useDemo } from './app.ts'
import { phoneBuild, SERVER } from './build.ts'
import { type Answer, answers, Refusal } from './phone/answers.ts'
import { makeOld } from './phone/oldest.ts'
import { pluginHeaders, shell } from './phone/pluginHeaders.ts'

/** The app's origin in its native shell. */
const ORIGIN = 'https://localhost'
const INTERCEPTOR = `${ORIGIN}/_capacitor_http_interceptor_`
const FILES = `${ORIGIN}/_capacitor_file_`

/** The scripts that the shell runs before the app, in the same order. */
const bridge = `
  window.Capacitor = { DEBUG: false, isLoggingEnabled: false, Plugins: {} }
  window.WEBVIEW_SERVER_URL = '${ORIGIN}'
  window.CapacitorHttpAndroidInterface = { isEnabled: () => true }
  window.androidBridge = { postMessage: text => void callNative(text) }
  ${readFileSync(join(shell, 'assets/native-bridge.js'), 'utf8')}
  window.Capacitor.PluginHeaders = ${JSON.stringify(pluginHeaders())}
  for (const { name } of Capacitor.PluginHeaders)
    Capacitor.Plugins[name] = { addListener: (event, callback) => Capacitor.addListener(name, event, callback) }`

interface Call {
  callbackId: string
  pluginId: string
  methodName: string
  options: Record<string, unknown>
}

type Coordinates = Record<'latitude' | 'longitude' | 'accuracy', number> & { speed: number | null }

/**
 * An Android phone with the app: the build for phones behind Capacitor's own bridge, in a web view without the APIs
 * that the oldest supported one lacks. Its data survives restarts of the app. `seen` lists what the phone shows outside
 * the app.
 */
export class Phone {
  readonly store = new Map<string, string>()
  readonly files = new Map<string, Buffer>()
  /** Permissions that the user has granted, and those he refuses when asked. */
  readonly allowed = new Set<string>()
  readonly refused = new Set<string>()
  readonly seen: string[] = []
  /** The paths of the app's requests. */
  readonly requests: string[] = []
  position: Coordinates = { latitude: 23.1291, longitude: 113.3273, accuracy: 5, speed: null }
  /** Tests can add or replace answers: `phone.answers['CapacitorNfc.startScanning'] = ...` */
  readonly answers: Record<string, Answer> = { ...answers }
  /** Reports a position to the app, as the background service does; undefined while that is stopped. */
  reportPosition: ((position: Coordinates) => void) | undefined
  page!: Page
  #listeners: Call[] = []
  #asking = false

  constructor(
    private readonly context: BrowserContext,
    private readonly server: string,
  ) {}

  /** Starts or restarts the app. */
  async start() {
    await this.page?.close()
    this.reportPosition = undefined
    this.#listeners = []
    this.page = await this.context.newPage()
    this.page.setDefaultTimeout(10_000)
    await this.page.goto(ORIGIN)
    return this.page
  }

  async signIn(username: string) {
    await signIn(this.page, username)
    await this.page.locator('nav').waitFor()
  }

  /** Presses the phone's back button. */
  async back() {
    if (!(await this.emit('App', 'backButton', { canGoBack: true }))) await this.page.goBack()
  }

  /** Closes the app, or puts it in the background. */
  leave(how: 'closed' | 'in the background') {
    this.seen.push(`app ${how}`)
    return this.#show(false)
  }

  /** Brings the app back to the foreground. */
  comeBack() {
    return this.#show(true)
  }

  async #show(visible: boolean) {
    await this.page.evaluate(visible => {
      Object.defineProperty(document, 'hidden', { configurable: true, value: !visible })
      document.dispatchEvent(new Event('visibilitychange'))
    }, visible)
  }

  /** Delivers a push message while the app runs. */
  push(message: { title: string; body: string; data: object }) {
    return this.emit('PushNotifications', 'pushNotificationReceived', message)
  }

  /** Sends a plugin's event to the app. Returns whether the app listens to it. */
  async emit(plugin: string, event: string, data: unknown) {
    const heard = this.#listeners.filter(({ pluginId, options }) => pluginId === plugin && options.eventName === event)
    for (const call of heard) await this.#answer(call, { success: true, data, save: true })
    return heard.length > 0
  }

  /** Whether the user grants a permission. Android refuses a second request while one is open. */
  async allows(what: string) {
    if (this.allowed.has(what)) return true
    if (this.#asking) return false
    this.#asking = true
    this.seen.push(`question: ${what}`)
    await new Promise(done => setTimeout(done, 150))
    this.#asking = false
    if (this.refused.has(what)) return false
    this.allowed.add(what)
    return true
  }

  /** Sends a request natively, so without CORS. The demo company replaces the app's server. */
  async fetch(url: string, init: RequestInit) {
    this.requests.push(new URL(url).pathname)
    const response = await fetch(url.replace(SERVER, this.server), init)
    const type = response.headers.get('Content-Type') ?? ''
    const bytes = Buffer.from(await response.arrayBuffer())
    const body = type.includes('json') ? Buffer.from(bytes.toString().replaceAll(this.server, SERVER)) : bytes
    return { status: response.status, headers: { 'content-type': type } as Record<string, string>, body }
  }

  async call(text: string) {
    const call = JSON.parse(text) as Call
    const { pluginId, methodName, options } = call
    if (methodName === 'addListener') return void this.#listeners.push(call)
    if (methodName === 'removeListener')
      return void (this.#listeners = this.#listeners.filter(({ callbackId }) => callbackId !== options.callbackId))

    const name = `${pluginId}.${methodName}`
    const refuse = ({ message, code }: Refusal) => this.#answer(call, { success: false, error: { message, code } })
    let answered = false
    const tell = (data: unknown, refusal?: Refusal) => {
      answered = true
      void (refusal ? refuse(refusal) : this.#answer(call, { success: true, data, save: true }))
    }
    try {
      const answer = this.answers[name]
      if (!answer) throw new Error(`This phone does not know ${name}: add it to tests/phone/answers.ts`)
      const data = await answer(this, options, tell)
      if (!answered) await this.#answer(call, { success: true, data })
    } catch (error) {
      if (!(error instanceof Refusal)) console.error(error)
      await refuse(error as Refusal)
    }
  }

  /** Sends a result to the app, which may have ended meanwhile. */
  async #answer({ callbackId, pluginId, methodName }: Call, result: object) {
    const message = { callbackId, pluginId, methodName, ...result }
    await this.page
      .evaluate(result => (globalThis as unknown as Shell).Capacitor.fromNative(result), message)
      .catch(() => undefined)
  }

  async serve(route: Route) {
    const request = route.request()
    const url = new URL(request.url())
    const wanted = url.href.startsWith(INTERCEPTOR) ? url.searchParams.get('u')! : url.href
    if (wanted.startsWith(SERVER)) {
      const answer = await this.fetch(wanted, { headers: request.headers() }).catch(() => undefined)
      return answer ? route.fulfill(answer) : route.abort()
    }
    const path = decodeURIComponent(url.pathname)
    if (url.href.startsWith(FILES)) {
      const body = this.files.get(path.slice(FILES.length - ORIGIN.length))
      return route.fulfill(body ? { body } : { status: 404 })
    }
    return route.fulfill({ path: join(phoneBuild, path === '/' ? 'index.html' : path) })
  }
}

interface Shell {
  Capacitor: { fromNative(result: object): void }
}

/** Starts the app on a new phone, with the demo server at this address. */
export async function startPhone(context: BrowserContext, address: string) {
  const phone = new Phone(context, address)
  await context.exposeFunction('callNative', (text: string) => void phone.call(text))
  await context.addInitScript(makeOld + bridge)
  await context.route(
    url => url.href.startsWith(ORIGIN) || url.href.startsWith(SERVER),
    route => phone.serve(route),
  )
  await phone.start()
  return phone
}

/** Returns a function that starts a new phone. Call it at the top of a test file. */
export function usePhone() {
  const { address, device } = useDemo()
  return async (server = address()) => startPhone(await device(), server)
}
