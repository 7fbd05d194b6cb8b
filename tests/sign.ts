import type { Page } from 'playwright'

/** Opens the last signature field, draws a signature and sends it. */
export async function sendSignature(page: Page) {
  await page.getByRole('button', { name: '签名' }).filter({ visible: true }).last().click()
  // For a moment after a tap, touches at the same place are ignored, and no line would begin.
  await page.waitForTimeout(500)
  await page.locator('canvas').hover()
  const { x, y, width, height } = (await page.locator('canvas').boundingBox())!
  await page.mouse.down()
  await page.mouse.move(x + width / 3, y + height / 3, { steps: 5 })
  await page.mouse.up()
  await page.getByRole('button', { name: '确定' }).click()
}

/** Signs, and waits until the signature is uploaded. */
export async function sign(page: Page) {
  await sendSignature(page)
  await page.getByAltText('已签名').filter({ visible: true }).waitFor()
}
