import type { BrowserContext, Page } from 'playwright'
import { compare, openPage, type Sides, slowDown, timeUntil } from './bench.ts'
import { signIn } from './orders.ts'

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
const range = (first: number, count: number) => Array.from({ length: count }, (_, index) => first + index)

const longDocument = {
  id: 1,
  type: 1,
  status: 0,
  order_sn: 'RK20261222001',
  create_time: '2026-12-22 08:00:00',
  manager_name: '陈思远',
  detail_data: range(1, LINES).map(id => ({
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

/** The addresses to open. Both pages get the same replies. */
const documentPages = { app: '#/pages/application/spare/apply/applyinfo?id=1', bare: '#/document' }
const pickerPages = { app: '#/pages/application/spare/stock/service?type=1&store_id=1', bare: '#/picker' }

/** Measures the review of a long document, and the picker over a large catalogue. */
export async function benchStock(context: BrowserContext, base: string) {
  await signIn(context, base)
  await context.addInitScript(() => {
    localStorage.setItem('using', JSON.stringify([{ name: 'spare', operation: 'shenhe' }]))
  })
  await context.route('**/spare_inout_detail', route =>
    route.fulfill({ json: { code: 1, msg: '', data: longDocument } }),
  )
  await context.route('**/spareAll', (route, request) => {
    const { page, pageSize } = (request.postDataJSON() as { data: { page: number; pageSize: number } }).data
    const list = range((page - 1) * pageSize + 1, pageSize).map(spareOf)
    return route.fulfill({ json: { code: 1, msg: '', data: { list, total: SPARES } } })
  })

  const measure = (name: string, addresses: Sides<string>) =>
    compare(5, addresses, async address => {
      const page = await openPage(context, base + (address === addresses.app ? '#/pages/user/index' : 'bare/stock'))
      await slowDown(page)
      const opening = await timeUntil(page, address, BUTTON)
      // In the picker, this tap takes a piece, and the next one counts up.
      await addPiece(page)
      // Lets the page finish its work before the measured tap.
      await page.waitForTimeout(500)
      const counting = await addPiece(page)
      await page.close()
      return {
        [`${name}: ms from the tap until a piece can be added`]: opening,
        [`${name}: ms from a tap on "+" to the new number`]: counting,
      }
    })
  return [
    ...(await measure(`stock document of ${LINES} lines`, documentPages)),
    ...(await measure(`picker over ${SPARES} spares`, pickerPages)),
  ]
}

/** The first button of a line: it takes one piece, or one more. */
const BUTTON = '.take button, [aria-label=增加], .more'

/** Taps the button, and returns the milliseconds until the number has changed. */
const addPiece = (page: Page) =>
  page.evaluate(async button => {
    const inputs = document.getElementsByTagName('input')
    const before = Array.from(inputs, ({ value }) => value).join()
    const start = performance.now()
    document.querySelector<HTMLElement>(button)!.click()
    let now = await nextFrame()
    while (Array.from(inputs, ({ value }) => value).join() === before) now = await nextFrame()
    return now - start
  }, BUTTON)
