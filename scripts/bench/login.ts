/*
 * Loads the login page of the app and its bare counterpart, each run in a newly launched browser,
 * so that no cache or open page from an earlier run helps. The shared context goes unused.
 */
import { gzipSync } from 'node:zlib'
import { type BrowserContext, chromium } from 'playwright'
import { findChromium } from '../chromium.ts'
import { compare, screen, slowDown } from './bench.ts'

/** Measures the login page in a fresh browser: its size, and when it takes input. */
export const benchLogin = (_: BrowserContext, base: string) =>
  compare(7, { app: '#/pages/login/login', bare: 'bare/login' }, async path => {
    const browser = await chromium.launch({ executablePath: findChromium() })
    const page = await browser.newPage(screen)
    await slowDown(page)
    const bodies: Promise<Buffer>[] = []
    // Listens before `goto`, or the document itself would be missed. The bodies are only collected
    // as promises here and must be awaited before the browser closes.
    page.on('response', response => {
      if (['document', 'script', 'stylesheet'].includes(response.request().resourceType())) bodies.push(response.body())
    })
    await page.goto(base + path)
    const usable = await page.waitForFunction(() => {
      const field = document.querySelector('input[type=password]')
      // A missing field or one of width 0 is falsy, so polling goes on; the time counts from the
      // start of the navigation.
      return field?.getBoundingClientRect().width && performance.now()
    })
    const time = (await usable.jsonValue()) as number
    const size = (await Promise.all(bodies)).reduce((sum, body) => sum + gzipSync(body).length, 0)
    await browser.close()
    return {
      'login page: kB of HTML, scripts and styles, compressed': size / 1000,
      'login page: ms until it takes input': time,
    }
  })
