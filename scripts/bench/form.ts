import type { BrowserContext, Page } from 'playwright'
import { median, type Row, slowDown } from './bench.ts'
import { signIn } from './orders.ts'

const RUNS = 7
const KEYS = 20

/** What differs between the two pages: where one comes from, what opens the form, and what one types into. */
const pages = {
  app: { start: '#/pages/user/index', opener: '#/pages/order/order_leave_message?order_id=1', box: '.form textarea' },
  bare: { start: 'bare/form', opener: '#open', box: 'input' },
}
type Subject = (typeof pages)[keyof typeof pages]

const fields = Array.from({ length: 200 }, (_, id) => ({
  ...{ id, fieldName: `field_${id}`, name: `字段${id}`, fieldType: 'text', defType: 'self' },
  ...{ display: 1, is_require: 0 },
}))

/** A long form that a company has defined, beside as many bare inputs. */
export async function benchForm(context: BrowserContext, base: string): Promise<Row[]> {
  await signIn(context, base)
  await context.route('**/get_leave_message_field', route =>
    route.fulfill({ json: { code: 1, msg: '', data: fields } }),
  )
  const opening = { app: [] as number[], bare: [] as number[] }
  const typing = { app: [] as number[], bare: [] as number[] }
  for (let run = 0; run < RUNS; run++)
    for (const name of ['app', 'bare'] as const) {
      const page = await context.newPage()
      await page.goto(base + pages[name].start)
      await page.waitForTimeout(1000)
      await slowDown(page)
      opening[name].push(await open(page, pages[name]))
      typing[name].push(...(await type(page, pages[name])))
      await page.close()
    }
  const what = `form of ${fields.length} fields`
  return [
    {
      what: `${what}: from the tap until it takes input`,
      app: median(opening.app),
      bare: median(opening.bare),
      unit: 'ms',
    },
    { what: `${what}: from a key to its letter`, app: median(typing.app), bare: median(typing.bare), unit: 'ms' },
  ]
}

const open = (page: Page, { opener, box }: Subject) =>
  page.evaluate(
    async ([opener, box]) => {
      const tapped = performance.now()
      location.hash = opener!
      while (!document.querySelector<HTMLElement>(box!)?.offsetHeight) await new Promise(requestAnimationFrame)
      return performance.now() - tapped
    },
    [opener, box],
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
