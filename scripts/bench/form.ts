import type { BrowserContext, Page } from 'playwright'
import { median, type Row, slowDown } from './bench.ts'
import { signIn } from './orders.ts'

const RUNS = 5
const KEYS = 20

/** Where one comes from, what opens the form, and what one types into. */
interface Subject {
  start: string
  opener: string
  box: string
}
const bareForm: Subject = { start: 'bare/form', opener: '#open', box: 'input' }
const forms = {
  message: { name: 'form', opener: '#/pages/order/order_leave_message?order_id=1' },
  order: { name: 'new order', opener: '#/pages/order/add_order?gdlx_id=1' },
}

const fields = Array.from({ length: 200 }, (_, id) => ({
  id,
  fieldName: `field_${id}`,
  name: `字段${id}`,
  fieldType: 'text',
  defType: 'self',
  display: 1,
  is_require: 0,
}))

/** Long forms that a company has defined, beside as many bare inputs. */
export async function benchForm(context: BrowserContext, base: string): Promise<Row[]> {
  await signIn(context, base)
  await context.route('**/get_leave_message_field', route =>
    route.fulfill({ json: { code: 1, msg: '', data: fields } }),
  )
  await context.route('**/repair_gdlx/detail?*', async route => {
    const reply = await (await route.fetch()).json()
    reply.data.order_fields.push(...fields)
    await route.fulfill({ json: reply })
  })
  return [...(await compare(context, base, forms.message)), ...(await compare(context, base, forms.order))]
}

async function compare(context: BrowserContext, base: string, { name, opener }: { name: string; opener: string }) {
  const subjects = { app: { start: '#/pages/user/index', opener, box: '.form textarea' }, bare: bareForm }
  const opening = { app: [] as number[], bare: [] as number[] }
  const typing = { app: [] as number[], bare: [] as number[] }
  for (let run = 0; run < RUNS; run++)
    for (const side of ['app', 'bare'] as const) {
      const page = await context.newPage()
      await page.goto(base + subjects[side].start)
      // What the app fetches ahead comes in a quiet moment.
      await page.waitForTimeout(2500)
      await slowDown(page)
      // Nothing was typed yet at an address of its own, so that the form asks nothing.
      opening[side].push(await open(page, subjects[side], run))
      typing[side].push(...(await type(page, subjects[side])))
      await page.close()
    }
  const middle = (times: typeof opening) => ({ app: median(times.app), bare: median(times.bare), unit: 'ms' })
  const what = `${name} of ${fields.length} fields`
  return [
    { what: `${what}: from the tap until it takes input`, ...middle(opening) },
    { what: `${what}: from a key to its letter`, ...middle(typing) },
  ]
}

const open = (page: Page, { opener, box }: Subject, run: number) =>
  page.evaluate(
    async ([opener, box]) => {
      const tapped = performance.now()
      location.hash = opener!
      while (!document.querySelector<HTMLElement>(box!)?.offsetHeight) await new Promise(requestAnimationFrame)
      return performance.now() - tapped
    },
    [`${opener}&run=${run}`, box],
  )

/** Types in the middle of the form, once all of it is drawn. */
async function type(page: Page, { box }: Subject) {
  const boxes = page.locator(box)
  while ((await boxes.count()) < fields.length) await boxes.last().scrollIntoViewIfNeeded()
  await boxes.nth(fields.length / 2).click()
  await page.evaluate(() => {
    const times: number[] = []
    Object.assign(window, { times })
    addEventListener('keydown', ({ timeStamp }) =>
      requestAnimationFrame(() => {
        // A message is delivered after the frame is on screen.
        const { port1, port2 } = new MessageChannel()
        port1.onmessage = () => times.push(performance.now() - timeStamp)
        port2.postMessage(0)
      }),
    )
  })
  for (let key = 0; key < KEYS; key++) {
    await page.keyboard.press('a')
    await page.waitForTimeout(37)
  }
  return page.evaluate(() => (window as unknown as { times: number[] }).times)
}
