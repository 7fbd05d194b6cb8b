import type { Page } from 'playwright'

/** Signs in the last field that wants it, and sends the signature. */
export async function sendSignature(page: Page) {
  await page.getByRole('button', { name: '签名' }).filter({ visible: true }).last().click()
  // Whatever touches the same place right after a tap counts as its second half, and a stroke would not begin.
  await page.waitForTimeout(400)
  await page.locator('canvas').hover()
  const { x, y, width, height } = (await page.locator('canvas').boundingBox())!
  await page.mouse.down()
  await page.mouse.move(x + width / 3, y + height / 3, { steps: 5 })
  await page.mouse.up()
  await page.getByRole('button', { name: '确定' }).click()
}

/** The same, and waits for it to come back. */
export async function sign(page: Page) {
  await sendSignature(page)
  await page.getByAltText('已签名').filter({ visible: true }).waitFor()
}
