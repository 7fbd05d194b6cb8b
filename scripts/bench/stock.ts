import type { BrowserContext, Page } from 'playwright'
import { median, type Row, slowDown } from './bench.ts'
import { signIn } from './orders.ts'

const RUNS = 5
const LINES = 500
const SPARES = 20_000

const spareOf = (id: number) => ({
  id,
  spare_name: `接触器${id}`,
  spare_code: `WL${id}`,
  param: '3P 40A',
  model: `LC1D${id}`,
  money: 86,
  is_open_spare_strict: 0,
  stock: 60,
  huaijian_stock: 2,
})
const numbers = (from: number, count: number) => Array.from({ length: count }, (_, index) => from + index)

const longDocument = {
  id: 1,
  type: 1,
  status: 0,
  order_sn: 'RK20261222001',
  create_time: '2026-12-22 08:00:00',
  manager_name: '陈思远',
  detail_data: numbers(1, LINES).map(id => ({
    id,
    spare_id: id,
    spare: spareOf(id),
    store_id: 1,
    store_name: '天河中心仓',
    num: 3,
    huaijian_num: 0,
    stock: 60,
    huaijian_stock: 2,
  })),
}

/** What is opened, and what answers a tap there. Both pages get the same replies. */
const subjects = {
  document: { app: '#/pages/application/spare/apply/applyinfo?id=1', bare: '#document' },
  picker: { app: '#/pages/application/spare/stock/service?type=1&store_id=1', bare: '#picker' },
}
const rows: Record<keyof typeof subjects, string> = {
  document: `stock document of ${LINES} lines`,
  picker: `picker over ${SPARES} spares`,
}

/** Reviewing a long document, and gathering spares out of a large catalogue. */
export async function benchStock(context: BrowserContext, base: string): Promise<Row[]> {
  await signIn(context, base)
  await context.addInitScript(() => {
    localStorage.setItem('using', JSON.stringify([{ name: 'spare', operation: 'shenhe' }]))
  })
  await context.route('**/spare_inout_detail', route =>
    route.fulfill({ json: { code: 1, msg: '', data: longDocument } }),
  )
  await context.route('**/spareAll', (route, request) => {
    const { page, pageSize } = (request.postDataJSON() as { data: { page: number; pageSize: number } }).data
    const list = numbers((page - 1) * pageSize + 1, pageSize).map(spareOf)
    return route.fulfill({ json: { code: 1, msg: '', data: { list, total: SPARES } } })
  })

  const results: Row[] = []
  for (const [name, addresses] of Object.entries(subjects)) {
    const opening = { app: [] as number[], bare: [] as number[] }
    const tapping = { app: [] as number[], bare: [] as number[] }
    for (let run = 0; run < RUNS; run++)
      for (const side of ['app', 'bare'] as const) {
        const page = await context.newPage()
        await page.goto(base + (side === 'app' ? '#/pages/user/index' : 'bare/stock'))
        await page.waitForTimeout(1000)
        await slowDown(page)
        opening[side].push(await open(page, addresses[side]))
        tapping[side].push(await count(page))
        await page.close()
      }
    const what = rows[name as keyof typeof rows]
    const middle = (times: typeof opening) => ({ app: median(times.app), bare: median(times.bare), unit: 'ms' })
    results.push({ what: `${what}: from the tap until it takes one`, ...middle(opening) })
    results.push({ what: `${what}: from a tap on a line to its number`, ...middle(tapping) })
  }
  return results
}

/** The first thing that a line offers: to take one, or one more. */
const BUTTON = '.take button, [aria-label=增加], .more'

const open = (page: Page, address: string) =>
  page.evaluate(
    async ([address, button]) => {
      const tapped = performance.now()
      location.hash = address!
      while (!document.querySelector<HTMLElement>(button!)?.offsetHeight) await new Promise(requestAnimationFrame)
      return performance.now() - tapped
    },
    [address, BUTTON],
  )

const count = (page: Page) =>
  page.evaluate(async button => {
    const inputs = document.getElementsByTagName('input')
    const before = Array.from(inputs, ({ value }) => value).join()
    const tapped = performance.now()
    document.querySelector<HTMLElement>(button)!.click()
    while (Array.from(inputs, ({ value }) => value).join() === before) await new Promise(requestAnimationFrame)
    return performance.now() - tapped
  }, BUTTON)
