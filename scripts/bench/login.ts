import { gzipSync } from 'node:zlib'
import type { BrowserContext } from 'playwright'
import { median, type Row, slowDown } from './bench.ts'

const RUNS = 7

/** From an empty browser to a login page that takes input. */
export async function benchLogin(context: BrowserContext, base: string): Promise<Row[]> {
  const app = await open(context, base, '#/pages/login/login')
  const bare = await open(context, base, 'bare/login')
  return [
    { what: 'login page: script and styles, compressed', app: app.size, bare: bare.size, unit: 'kB' },
    { what: 'login page: until it takes input', app: app.time, bare: bare.time, unit: 'ms' },
  ]
}

async function open(context: BrowserContext, base: string, path: string) {
  const times: number[] = []
  let size = 0
  for (let run = 0; run < RUNS; run++) {
    const page = await context.newPage()
    await slowDown(page)
    const bodies: Promise<Buffer>[] = []
    page.on('response', response => {
      if (['document', 'script', 'stylesheet'].includes(response.request().resourceType())) bodies.push(response.body())
    })
    await page.goto(base + path)
    const usable = await page.waitForFunction(() => {
      const field = document.querySelector('input[type=password]')
      if (!field?.getBoundingClientRect().width) return false
      return performance.now()
    })
    times.push((await usable.jsonValue()) as number)
    size = (await Promise.all(bodies)).reduce((sum, body) => sum + gzipSync(body).length, 0) / 1000
    await page.close()
  }
  return { time: median(times), size }
}
