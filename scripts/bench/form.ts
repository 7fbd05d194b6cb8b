import type { BrowserContext, Page } from 'playwright'
import { compare, median, openPage, type Sides, slowDown, timeUntil } from './bench.ts'
import { signIn } from './orders.ts'

/** The page before the form, the address that opens the form, and its text boxes. */
interface Subject {
  start: string
  opener: string
  box: string
}
const subjects = (opener: string): Sides<Subject> => ({
  app: { start: '#/pages/user/index', opener, box: '.form textarea' },
  bare: { start: 'bare/form', opener: '#/form', box: 'input' },
})

const fields = Array.from({ length: 200 }, (_, id) => ({
  id,
  fieldName: `field_${id}`,
  name: `字段${id}`,
  fieldType: 'text',
  defType: 'self',
  display: 1,
  is_require: 0,
}))

/** Measures forms with many fields of the company's own, compared with as many bare inputs. */
export async function benchForm(context: BrowserContext, base: string) {
  await signIn(context, base)
  await context.route('**/get_leave_message_field', route =>
    route.fulfill({ json: { code: 1, msg: '', data: fields } }),
  )
  await context.route('**/repair_gdlx/detail?*', async route => {
    const reply = await (await route.fetch()).json()
    reply.data.order_fields.push(...fields)
    await route.fulfill({ json: reply })
  })

  const measure = (name: string, opener: string) =>
    compare(5, subjects(opener), async ({ start, opener, box }) => {
      const page = await openPage(context, base + start)
      await slowDown(page)
      const opening = await timeUntil(page, opener, box)
      const typing = await type(page, box)
      await page.close()
      return {
        [`${name} of ${fields.length} fields: ms from the tap until it takes input`]: opening,
        [`${name} of ${fields.length} fields: ms from a key to its letter`]: typing,
      }
    })
  const message = await measure('form', '#/pages/order/order_leave_message?order_id=1')
  const order = await measure('new order', '#/pages/order/add_order?gdlx_id=1')
  return [...message, ...order]
}

/**
 * Types in the middle of the form, once all of it is drawn. Returns the time from a key to its letter, and clears the
 * text, so that the form offers no draft when it is opened again.
 */
async function type(page: Page, box: string) {
  const boxes = page.locator(box)
  while ((await boxes.count()) < fields.length) await boxes.last().scrollIntoViewIfNeeded()
  const middle = boxes.nth(fields.length / 2)
  await middle.click()
  await page.evaluate(() => {
    const times: number[] = []
    Object.assign(window, { times })
    addEventListener('keydown', async ({ timeStamp }) => times.push((await nextFrame()) - timeStamp))
  })
  for (let key = 0; key < 20; key++) {
    await page.keyboard.press('a')
    await page.waitForTimeout(37)
  }
  await middle.clear()
  await page.waitForTimeout(500)
  return median(await page.evaluate(() => (window as unknown as { times: number[] }).times))
}
