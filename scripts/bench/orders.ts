import type { BrowserContext, Page } from 'playwright'
import { median, type Row, slowDown } from './bench.ts'

const RUNS = 7
const CARDS = 2000

/** What differs between the two pages: where they are, what opens the list, and what it consists of. */
const pages = {
  app: { path: '#/pages/index/index', opener: '.tabs button:nth-child(2)', card: '.order' },
  bare: { path: 'bare/orders', opener: '#open', card: 'article' },
}
type Subject = (typeof pages)[keyof typeof pages]

/** The order tab, where a dispatcher spends the day. */
export async function benchOrders(context: BrowserContext, base: string): Promise<Row[]> {
  await signIn(context, base)
  const first = { app: [] as number[], bare: [] as number[] }
  // In turns, so that both meet the same machine.
  for (let run = 0; run < RUNS; run++)
    for (const name of ['app', 'bare'] as const) first[name].push(await firstCards(context, base, pages[name]))
  const [app, bare] = [await longList(context, base, pages.app), await longList(context, base, pages.bare)]
  return [
    { what: 'orders: from the tap to the first cards', app: median(first.app), bare: median(first.bare), unit: 'ms' },
    { what: `orders: frames over 50 ms, scrolling ${CARDS} cards`, app: app.late, bare: bare.late, unit: '' },
    { what: `orders: longest frame, scrolling ${CARDS} cards`, app: app.longest, bare: bare.longest, unit: 'ms' },
    { what: `orders: script memory with ${CARDS} cards`, app: app.heap, bare: bare.heap, unit: 'MB' },
  ]
}

/** Signs in without the login page, which has a benchmark of its own. */
export async function signIn(context: BrowserContext, base: string) {
  const reply = await context.request.get(`${base}api/repair_app/login/login?username=diaodu&password=demo1234`)
  const { data } = await reply.json()
  const stored = { user_token: data.token, user: data.user, is_login: 'on', device_type: 'web' }
  await context.addInitScript(entries => {
    for (const [key, value] of Object.entries(entries)) localStorage.setItem(key, JSON.stringify(value))
  }, stored)
}

async function firstCards(context: BrowserContext, base: string, subject: Subject) {
  const page = await start(context, base, subject)
  await slowDown(page)
  const time = await openList(page, subject)
  await page.close()
  return time
}

async function longList(context: BrowserContext, base: string, subject: Subject) {
  const page = await start(context, base, subject)
  await openList(page, subject)
  await loadCards(page, subject)
  const heap = await usedMemory(page)
  await slowDown(page)
  const frames = await scrollThrough(page, subject)
  await page.close()
  return { heap, late: frames.filter(frame => frame > 50).length, longest: Math.max(...frames) }
}

async function start(context: BrowserContext, base: string, { path, opener }: Subject) {
  const page = await context.newPage()
  await page.goto(base + path)
  await page.waitForSelector(opener)
  await page.waitForTimeout(1000)
  return page
}

const openList = (page: Page, { opener, card }: Subject) =>
  page.evaluate(
    async ([opener, card]) => {
      const tapped = performance.now()
      document.querySelector<HTMLElement>(opener!)!.click()
      while (!document.querySelector<HTMLElement>(card!)?.offsetHeight) await new Promise(requestAnimationFrame)
      return performance.now() - tapped
    },
    [opener, card],
  )

/** Both pages load on when their end comes near, ten cards at a time. */
async function loadCards(page: Page, { card }: Subject) {
  let loaded = 0
  page.on('response', response => response.url().includes('order_list') && (loaded += 10))
  while (loaded < CARDS - 10) {
    await page.evaluate(async card => {
      const scroller = document.querySelector(card)!.closest<HTMLElement>('.pane, #list')!
      for (let frame = 0; frame < 10; frame++) {
        scroller.scrollTop = scroller.scrollHeight
        await new Promise(requestAnimationFrame)
      }
    }, card)
  }
}

async function usedMemory(page: Page) {
  const session = await page.context().newCDPSession(page)
  await session.send('HeapProfiler.collectGarbage')
  return (await session.send('Runtime.getHeapUsage')).usedSize / 1e6
}

/** A quick swipe after another, from the end to the top. */
const scrollThrough = (page: Page, { card }: Subject) =>
  page.evaluate(async card => {
    const scroller = document.querySelector(card)!.closest<HTMLElement>('.pane, #list')!
    const frames: number[] = []
    let last = performance.now()
    for (let step = 0; step < 600; step++) {
      scroller.scrollTop -= 150
      const now = await new Promise<number>(requestAnimationFrame)
      frames.push(now - last)
      last = now
    }
    return frames
  }, card)
