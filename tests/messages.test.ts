/*
 * The message list is scrolled to its end, then one expiry message is opened, and the unread
 * number in the tab label is followed down to nothing.
 */
import { expect, test } from 'vitest'
import { useApp } from './app'

const { signedIn } = useApp()

test('the bell opens the messages, and one about an expiry opens its customer', async () => {
  const page = await signedIn('diaodu')
  await page.getByRole('button', { name: '消息', exact: true }).click()
  // Wheel events go to whatever is under the pointer, so it is placed over the page first.
  await page.mouse.move(200, 500)
  const end = page.getByText('已经到底部了...')
  const positions = () => end.evaluateAll(texts => texts.map(text => text.getBoundingClientRect().y))
  // Each attempt scrolls on and measures again, until exactly one end text lies above 844 pixels.
  await expect.poll(() => page.mouse.wheel(0, 2000).then(positions)).toEqual([expect.toSatisfy(y => y < 844)])

  const expiring = page.getByRole('tab', { name: '到期提醒' })
  await expiring.click()
  const first = page.getByText('已到期，请及时处理').first()
  await first.waitFor()
  expect((await first.boundingBox())!.y).toBeLessThan(200)
  const unread = Number((await expiring.textContent())!.replace(/\D/g, ''))

  await first.click()
  await expect.poll(() => page.url()).toContain('customer/info?customer_id=')
  await page.goBack()
  // With 3 unread the label must end in 2; with 1, the 0 is falsy and no number is expected.
  await expect.poll(() => expiring.textContent()).toBe(`到期提醒${unread - 1 || ''}`)

  await page.getByText('一键已读').click()
  await expect.poll(() => expiring.textContent()).toBe('到期提醒')
})
