import type { BrowserContext, Page } from 'playwright'
import { compare, slowDown } from './bench.ts'
import { signIn } from './orders.ts'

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

const subjects = {
  app: {
    path: '#/pages/order/add_order?gdlx_id=1&order_id=1',
    prepare: chooseSpare,
    button: '完成',
    line: '.lines article',
  },
  bare: { path: 'bare/spareLines#', prepare: async () => {}, button: '添加', line: 'article' },
}

/** One more spare part on an order that has many, beside a list of bare inputs that gets one more. */
export async function benchSpareLines(context: BrowserContext, base: string) {
  await signIn(context, base)
  await context.route('**/repair_order_show/detail?*', async route => {
    const reply = await (await route.fetch()).json()
    await route.fulfill({ json: { ...reply, data: { ...reply.data, spare_detail: lines } } })
  })
  return compare(3, subjects, async ({ path, prepare, button, line }, run) => {
    const page = await context.newPage()
    // Nothing was changed yet at an address of its own, so that the form asks nothing.
    await page.goto(`${base}${path}&run=${run}`)
    await prepare(page)
    await page.waitForTimeout(1000)
    await slowDown(page)
    const time = await add(page, button, line)
    await page.close()
    return { [`new order: ms for the ${LINES}th spare part`]: time }
  })
}

async function chooseSpare(page: Page) {
  await page.getByRole('button', { name: '请选择使用物料' }).click()
  await page.getByRole('button', { name: '选择', exact: true }).first().click()
}

/** From a tap until more lines are drawn than before: the app draws those near the screen, the bare page all. */
const add = (page: Page, button: string, line: string) =>
  page.evaluate(
    async ([text, line]) => {
      const before = document.querySelectorAll(line!).length
      const buttons = [...document.querySelectorAll('button')]
      const start = performance.now()
      buttons.find(({ innerText, offsetHeight }) => offsetHeight && innerText.trim() === text)!.click()
      let now = await nextFrame()
      while (!document.querySelectorAll<HTMLElement>(line!)[before]?.offsetHeight) now = await nextFrame()
      return now - start
    },
    [button, line],
  )
