import type { BrowserContext, Page } from 'playwright'
import { median, type Row, slowDown } from './bench.ts'
import { signIn } from './orders.ts'

const RUNS = 7

/** An order's page, which engineers open all day: from its card, and on to what happened to it. */
export async function benchDetail(context: BrowserContext, base: string): Promise<Row[]> {
  await signIn(context, base)
  const times = { app: [] as number[][], bare: [] as number[][] }
  for (let run = 0; run < RUNS; run++) {
    times.app.push(
      await measure(context, `${base}#/pages/order/index`, {
        ...{ opener: '.order', ready: '.panel .item', tab: '[role=tab]:nth-child(2)', panel: '.panel ol li' },
      }),
    )
    times.bare.push(
      await measure(context, `${base}bare/detail?id=${await orderId(context, base)}`, {
        ...{ opener: '#open', ready: 'footer', tab: 'nav button:nth-child(2)', panel: 'ol li' },
      }),
    )
  }
  const row = (what: string, step: number): Row => ({
    ...{ what, unit: 'ms' },
    app: median(times.app.map(run => run[step]!)),
    bare: median(times.bare.map(run => run[step]!)),
  })
  return [row('order: from the tap on its card to all that it says', 0), row('order: from one tab to the next', 1)]
}

let known: number | undefined
/** The order whose card comes first. */
async function orderId(context: BrowserContext, base: string) {
  if (known) return known
  const login = await context.request.get(`${base}api/repair_app/login/login?username=diaodu&password=demo1234`)
  const { token } = (await login.json()).data
  const reply = await context.request.post(`${base}api/repair_app/order/order_list`, {
    headers: { 'XX-Token': token },
    data: { page: 1, pageSize: 10, status: 0 },
  })
  return (known = (await reply.json()).data.list[0].id as number)
}

interface Subject {
  opener: string
  ready: string
  tab: string
  panel: string
}

async function measure(context: BrowserContext, address: string, { opener, ready, tab, panel }: Subject) {
  const page = await context.newPage()
  await page.goto(address)
  await page.waitForSelector(opener)
  await page.waitForTimeout(2500)
  await slowDown(page)
  const times = [await tapUntil(page, opener, ready), await tapUntil(page, tab, panel)]
  await page.close()
  return times
}

/** From a tap until something is in sight. Pages below the present one are still there, without a height. */
const tapUntil = (page: Page, ...selectors: [tapped: string, shown: string]) =>
  page.evaluate(async ([tapped, shown]) => {
    const start = performance.now()
    ;[...document.querySelectorAll<HTMLElement>(tapped!)].find(({ offsetHeight }) => offsetHeight)!.click()
    while (![...document.querySelectorAll<HTMLElement>(shown!)].some(({ offsetHeight }) => offsetHeight))
      await new Promise(requestAnimationFrame)
    return performance.now() - start
  }, selectors)
