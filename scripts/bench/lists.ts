import type { BrowserContext, Page } from 'playwright'
import { median, type Row, slowDown } from './bench.ts'

const RUNS = 7
const CARDS = 2000

/**
 * A page with a long list: where it is, what opens the list (a button, or the address of another page), what it consists
 * of and scrolls in, and what brings it.
 */
export interface List {
  path: string
  opener: string
  card: string
  scroller: string
  asks: string
}

/** The app's list beside one that was written by hand. */
export async function benchList(
  name: string,
  pages: Record<'app' | 'bare', List>,
  context: BrowserContext,
  base: string,
): Promise<Row[]> {
  const first = { app: [] as number[], bare: [] as number[] }
  // In turns, so that both meet the same machine.
  for (let run = 0; run < RUNS; run++)
    for (const which of ['app', 'bare'] as const) first[which].push(await firstCards(context, base, pages[which]))
  const [app, bare] = [await longList(context, base, pages.app), await longList(context, base, pages.bare)]
  return [
    { what: `${name}: from the tap to the first cards`, app: median(first.app), bare: median(first.bare), unit: 'ms' },
    { what: `${name}: frames over 50 ms, scrolling ${CARDS} cards`, app: app.late, bare: bare.late, unit: '' },
    { what: `${name}: longest frame, scrolling ${CARDS} cards`, app: app.longest, bare: bare.longest, unit: 'ms' },
    { what: `${name}: script memory with ${CARDS} cards`, app: app.heap, bare: bare.heap, unit: 'MB' },
  ]
}

async function firstCards(context: BrowserContext, base: string, subject: List) {
  const page = await start(context, base, subject)
  await slowDown(page)
  const time = await openList(page, subject)
  await page.close()
  return time
}

async function longList(context: BrowserContext, base: string, subject: List) {
  const page = await start(context, base, subject)
  await openList(page, subject)
  await loadCards(page, subject)
  const heap = await usedMemory(page)
  await slowDown(page)
  const frames = await scrollThrough(page, subject)
  await page.close()
  return { heap, late: frames.filter(frame => frame > 50).length, longest: Math.max(...frames) }
}

const isAddress = (opener: string) => opener.startsWith('#/')

async function start(context: BrowserContext, base: string, { path, opener }: List) {
  const page = await context.newPage()
  await page.goto(base + path)
  if (!isAddress(opener)) await page.waitForSelector(opener)
  await page.waitForTimeout(1000)
  return page
}

const openList = (page: Page, { opener, card }: List) =>
  page.evaluate(
    async ([opener, card]) => {
      const tapped = performance.now()
      if (opener!.startsWith('#/')) location.hash = opener!
      else document.querySelector<HTMLElement>(opener!)!.click()
      while (!document.querySelector<HTMLElement>(card!)?.offsetHeight) await new Promise(requestAnimationFrame)
      return performance.now() - tapped
    },
    [opener, card],
  )

/** Both pages load on when their end comes near, ten cards at a time. */
async function loadCards(page: Page, { asks, card, scroller }: List) {
  let loaded = 0
  page.on('response', response => response.url().includes(asks) && (loaded += 10))
  while (loaded < CARDS - 10) {
    await page.evaluate(
      async ([card, scroller]) => {
        const box = document.querySelector(card!)!.closest<HTMLElement>(scroller!)!
        for (let frame = 0; frame < 10; frame++) {
          box.scrollTop = box.scrollHeight
          await new Promise(requestAnimationFrame)
        }
      },
      [card, scroller],
    )
  }
}

async function usedMemory(page: Page) {
  const session = await page.context().newCDPSession(page)
  await session.send('HeapProfiler.collectGarbage')
  return (await session.send('Runtime.getHeapUsage')).usedSize / 1e6
}

/** A quick swipe after another, from the end to the top. */
const scrollThrough = (page: Page, { card, scroller }: List) =>
  page.evaluate(
    async ([card, scroller]) => {
      const box = document.querySelector(card!)!.closest<HTMLElement>(scroller!)!
      const frames: number[] = []
      let last = performance.now()
      for (let step = 0; step < 600; step++) {
        box.scrollTop -= 150
        const now = await new Promise<number>(requestAnimationFrame)
        frames.push(now - last)
        last = now
      }
      return frames
    },
    [card, scroller],
  )
