import type { BrowserContext, Page } from 'playwright'

/** One measurement: the app beside a hand-written page that does the same. */
export interface Row {
  what: string
  app: number
  bare: number
}
/** A part of the app, and the same of the hand-written page, to be compared. */
export type Sides<Subject> = Record<'app' | 'bare', Subject>

export const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!

/**
 * Measures both sides alternately, so that the machine's load affects both. Returns the median of each figure that
 * `measure` names.
 */
export async function compare<Subject>(
  runs: number,
  subjects: Sides<Subject>,
  measure: (subject: Subject) => Promise<Record<string, number>>,
): Promise<Row[]> {
  const app: Record<string, number>[] = []
  const bare: Record<string, number>[] = []
  for (let run = 0; run < runs; run++) {
    app.push(await measure(subjects.app))
    bare.push(await measure(subjects.bare))
  }
  return Object.keys(app[0]!).map(what => ({
    what,
    app: median(app.map(figures => figures[what]!)),
    bare: median(bare.map(figures => figures[what]!)),
  }))
}

export const screen = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }

/** Opens a page and waits until it's idle, since the app prefetches other pages. */
export async function openPage(context: BrowserContext, address: string) {
  const page = await context.newPage()
  await page.goto(address)
  await page.waitForTimeout(2500)
  return page
}

/** Makes the page as slow as on a cheap phone. */
export async function slowDown(page: Page, factor = 4) {
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: factor })
}

declare global {
  /** Resolves with the time when the next frame is on screen. */
  var nextFrame: () => Promise<number>
}

/** Defines `nextFrame`. Runs in every page before its own scripts. */
export function watchFrames() {
  globalThis.nextFrame = () =>
    new Promise(shown =>
      requestAnimationFrame(() => {
        // A message is delivered after the frame is on screen.
        const { port1, port2 } = new MessageChannel()
        port1.onmessage = () => shown(performance.now())
        port2.postMessage(0)
      }),
    )
}

/**
 * Measures the time from a tap until `shown` is on screen. `tapped` is a button, or the address `#/...` of another
 * page. Covered pages stay in the document, so that only visible elements count.
 */
export const timeUntil = (page: Page, tapped: string, shown: string) =>
  page.evaluate(
    async ([tapped, shown]) => {
      const start = performance.now()
      if (tapped!.startsWith('#/')) location.hash = tapped!
      else [...document.querySelectorAll<HTMLElement>(tapped!)].find(({ offsetHeight }) => offsetHeight)!.click()
      let now = await nextFrame()
      while (![...document.querySelectorAll<HTMLElement>(shown!)].some(({ offsetHeight }) => offsetHeight))
        now = await nextFrame()
      return now - start
    },
    [tapped, shown],
  )
