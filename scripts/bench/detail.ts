import type { BrowserContext, Page } from 'playwright'
import { median, type Row, slowDown } from './bench.ts'
import { signIn } from './orders.ts'

const RUNS = 7

/** What differs between the two pages. Selectors find what is in sight: pages below the present one are still there. */
const subjects = {
  app: {
    path: '#/pages/order/index',
    card: '.order',
    ready: '.panel .item',
    tab: '[role=tab]:nth-child(2)',
    panel: '.panel ol li',
    close: () => history.back(),
  },
  bare: {
    path: 'bare/detail',
    card: '#open',
    ready: 'footer',
    tab: 'nav button:nth-child(2)',
    panel: 'ol li',
    close: () => document.querySelector('main')!.replaceChildren(),
  },
}
const steps = ['from the first card to all that it says', 'from one tab to the next', 'from the next card on']

/** An order's page, which engineers open all day. */
export async function benchDetail(context: BrowserContext, base: string): Promise<Row[]> {
  await signIn(context, base)
  const times = { app: [] as number[][], bare: [] as number[][] }
  // In turns, so that both meet the same machine.
  for (let run = 0; run < RUNS; run++)
    for (const name of ['app', 'bare'] as const) times[name].push(await measure(context, base, subjects[name]))
  const middle = (runs: number[][], step: number) => median(runs.map(run => run[step]!))
  return steps.map((what, step) => ({
    what: `order: ${what}`,
    unit: 'ms',
    app: middle(times.app, step),
    bare: middle(times.bare, step),
  }))
}

async function measure(context: BrowserContext, base: string, subject: (typeof subjects)[keyof typeof subjects]) {
  const { path, card, ready, tab, panel, close } = subject
  const page = await context.newPage()
  await page.goto(base + path)
  await page.waitForSelector(card)
  // What the app fetches ahead comes in a quiet moment.
  await page.waitForTimeout(2500)
  await slowDown(page)
  const times = [await tapUntil(page, card, ready), await tapUntil(page, tab, panel)]
  await page.evaluate(close)
  await page.waitForTimeout(1000)
  times.push(await tapUntil(page, card, ready))
  await page.close()
  return times
}

/** From a tap until something is in sight. */
const tapUntil = (page: Page, ...selectors: [tapped: string, shown: string]) =>
  page.evaluate(async ([tapped, shown]) => {
    const start = performance.now()
    ;[...document.querySelectorAll<HTMLElement>(tapped!)].find(({ offsetHeight }) => offsetHeight)!.click()
    while (![...document.querySelectorAll<HTMLElement>(shown!)].some(({ offsetHeight }) => offsetHeight))
      await new Promise(requestAnimationFrame)
    return performance.now() - start
  }, selectors)
