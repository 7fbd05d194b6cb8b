import type { BrowserContext, Page } from 'playwright'
import { compare, openPage, type Sides, slowDown, timeUntil } from './bench.ts'

const CARDS = 2000

/**
 * A page with a long list. `path` is the page before it, and `opener` the button or address that opens the list; `card`
 * and `scroller` are selectors.
 */
export interface List {
  path: string
  opener: string
  card: string
  scroller: string
  endpoint: string
}

/** Measures a list of the app beside a hand-written one. */
export async function benchList(name: string, lists: Sides<List>, context: BrowserContext, base: string) {
  const first = await compare(7, lists, async ({ path, opener, card }) => {
    const page = await openPage(context, base + path)
    await slowDown(page)
    const time = await timeUntil(page, opener, card)
    await page.close()
    return { [`${name}: ms from the tap to the first cards`]: time }
  })
  const long = await compare(3, lists, async list => {
    const page = await openPage(context, base + list.path)
    await timeUntil(page, list.opener, list.card)
    await loadCards(page, list)
    const memory = await usedMemory(page)
    await slowDown(page)
    const frames = await scrollThrough(page, list)
    await page.close()
    return {
      [`${name}: frames over 50 ms, scrolling ${CARDS} cards`]: frames.filter(frame => frame > 50).length,
      [`${name}: ms of the longest frame, scrolling ${CARDS} cards`]: Math.max(...frames),
      [`${name}: MB of script memory with ${CARDS} cards`]: memory,
    }
  })
  return [...first, ...long]
}

/** Scrolls until all cards are loaded: both pages load ten more near their end. */
async function loadCards(page: Page, { endpoint, card, scroller }: List) {
  let loaded = 0
  page.on('response', response => response.url().includes(endpoint) && (loaded += 10))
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

/** Scrolls up fast from the end of the list. Returns the duration of each frame. */
export const scrollThrough = (page: Page, { card, scroller }: Pick<List, 'card' | 'scroller'>) =>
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
