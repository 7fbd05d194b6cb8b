import { mkdirSync } from 'node:fs'
import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { parseArgs } from 'node:util'
import { chromium, type Page } from 'playwright'
import { createServer } from 'vite'
import { signIn } from '../tests/signIn.ts'
import { findChromium } from './chromium.ts'

/**
 * Takes pictures of pages: `npm run look -- --as wang 'pages/order/index' 'pages/user/set'` signs in with the demo
 * company, saves a picture of each page in `shots/`, and prints errors from the console. `--do steps.ts` runs the
 * default export of a module on each page before its picture is taken.
 */
const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    as: { type: 'string', default: 'diaodu' },
    do: { type: 'string' },
    width: { type: 'string', default: '390' },
    height: { type: 'string', default: '844' },
    /** The phone's text size in per cent. */
    text: { type: 'string', default: '100' },
  },
})
type Steps = (page: Page) => unknown
const steps = values.do
  ? ((await import(pathToFileURL(resolve(values.do)).href)) as { default: Steps }).default
  : undefined

const server = await createServer({ logLevel: 'error', server: { port: 0 } })
await server.listen()
const browser = await chromium.launch({
  executablePath: findChromium(),
  args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
})
const context = await browser.newContext({
  baseURL: server.resolvedUrls!.local[0],
  viewport: { width: Number(values.width), height: Number(values.height) },
  hasTouch: true,
  isMobile: true,
  locale: 'zh-CN',
  permissions: ['geolocation', 'camera', 'microphone'],
  geolocation: { latitude: 23.1291, longitude: 113.3273 },
})
const page = await context.newPage()
page.on('console', message => message.type() === 'error' && console.log('  console:', message.text()))
page.on('pageerror', error => console.log('  error:', error.message))

await page.addInitScript(size => {
  addEventListener('DOMContentLoaded', () => document.documentElement.style.setProperty('text-size-adjust', `${size}%`))
}, values.text)
await page.goto('/')
await signIn(page, values.as)
await page.locator('nav').waitFor()
mkdirSync('shots', { recursive: true })
try {
  for (const [index, address] of positionals.entries()) {
    await page.goto(`/#/${address}`)
    // The dev server compiles a page when it is first opened, which takes time.
    await page.locator('.scroll:visible > *').first().waitFor({ timeout: 20_000 })
    await page.waitForLoadState('networkidle')
    await page.waitForTimeout(400)
    const name = `shots/${index + 1}-${address.replace(/[^\w]+/g, '_').slice(0, 60)}.png`
    console.log(name)
    try {
      await steps?.(page)
    } catch (error) {
      console.log('  steps:', (error as Error).message)
    }
    await page.screenshot({ path: name })
  }
} finally {
  await browser.close()
  await server.close()
}
process.exit()
