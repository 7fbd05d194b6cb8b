import type { BrowserContext, Page } from 'playwright'
import { median, type Row, slowDown } from './bench.ts'
import { signIn } from './orders.ts'

const RUNS = 3
const LINES = 200

const spare = { spare_name: '接触器', spare_code: 'WL', param: '3P 40A', model: 'LC1D', money: 86, sale_price: 160 }
const lines = Array.from({ length: LINES - 1 }, (_, index) => ({
  id: index,
  spare_id: 1000 + index,
  num: 2,
  price: 160,
  cost_price: 86,
  store_id: 1,
  store_name: '中心仓',
  spare,
  serial_nums: [],
  huaijian_serial_nums: [],
}))

/** One more spare part on an order that has many, beside a list of bare inputs that gets one more. */
export async function benchSpareLines(context: BrowserContext, base: string): Promise<Row[]> {
  await signIn(context, base)
  await context.route('**/repair_order_show/detail?*', async route => {
    const reply = await (await route.fetch()).json()
    await route.fulfill({ json: { ...reply, data: { ...reply.data, spare_detail: lines } } })
  })
  const times = { app: [] as number[], bare: [] as number[] }
  for (let run = 0; run < RUNS; run++) {
    // Nothing was changed yet at an address of its own, so that the form asks nothing.
    const app = await context.newPage()
    await app.goto(`${base}#/pages/order/add_order?gdlx_id=1&order_id=1&run=${run}`)
    await app.getByRole('button', { name: '请选择使用物料' }).click()
    await app.getByRole('button', { name: '选择', exact: true }).first().click()
    times.app.push(await add(app, '完成', '.lines article'))
    const bare = await context.newPage()
    await bare.goto(`${base}bare/spareLines`)
    times.bare.push(await add(bare, '添加', 'article'))
  }
  return [
    { what: `new order: the ${LINES}th spare part`, app: median(times.app), bare: median(times.bare), unit: 'ms' },
  ]
}

/** From a tap until more lines are drawn than before: the app draws those near the screen, the bare page all. */
async function add(page: Page, button: string, line: string) {
  await page.waitForTimeout(1000)
  await slowDown(page)
  const time = await page.evaluate(
    async ([text, line]) => {
      const before = document.querySelectorAll(line!).length
      const tapped = performance.now()
      const buttons = [...document.querySelectorAll('button')]
      buttons.find(({ innerText, offsetHeight }) => offsetHeight && innerText.trim() === text)!.click()
      while (!document.querySelectorAll<HTMLElement>(line!)[before]?.offsetHeight)
        await new Promise(requestAnimationFrame)
      return performance.now() - tapped
    },
    [button, line],
  )
  await page.close()
  return time
}
