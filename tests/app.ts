import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright'
import { preview, type PreviewServer } from 'vite'
import { afterAll, beforeAll } from 'vitest'
import { findChromium } from '../scripts/chromium.ts'
import { signIn } from './signIn.ts'
import { letTapsThrough } from './toasts.ts'

export { signIn }

const phoneOptions: BrowserContextOptions = {
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
  locale: 'zh-CN',
  geolocation: { latitude: 23.1291, longitude: 113.3273 },
  permissions: ['geolocation'],
  // No animations that tests would have to wait for.
  reducedMotion: 'reduce',
}

/** Serves the built app with its own demo company, and starts a Chromium. */
export function useDemo() {
  let server: PreviewServer
  let browser: Browser

  beforeAll(async () => {
    server = await preview({ logLevel: 'error', preview: { port: 4300 + Number(process.env.VITEST_POOL_ID ?? 0) } })
    browser = await chromium.launch({
      executablePath: findChromium(),
      args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
    })
  })
  afterAll(async () => {
    await browser?.close()
    await server?.close()
  })

  return {
    address: () => server.resolvedUrls!.local[0]!,
    async device(options: BrowserContextOptions = {}) {
      const context = await browser.newContext({ ...phoneOptions, ...options })
      await context.addInitScript(letTapsThrough)
      return context
    },
  }
}

/** Serves the app to phones' browsers. Call it at the top of a test file. */
export function useApp() {
  const { address, device } = useDemo()

  /** Opens the app in a new mobile browser. */
  async function openApp(): Promise<Page> {
    const page = await (await device({ baseURL: address() })).newPage()
    page.setDefaultTimeout(10_000)
    await page.goto('/')
    return page
  }

  /** Opens the app in a new mobile browser, and signs in. */
  async function signedIn(username: string) {
    const page = await openApp()
    await signIn(page, username)
    return page
  }

  return { openApp, signedIn }
}
