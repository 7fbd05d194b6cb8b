/*
 * Lets two users open the same form, then has the colleague fill a field and submit first. The
 * other user submits afterwards, with the form as it was loaded and that field untouched. Opened
 * again, the form must show the colleague's text, so the older value must not have replaced it.
 */
import { expect, test } from 'vitest'
import { useApp } from './app'

const { signedIn } = useApp()

test.each([
  ['a service record', 'order_record?order_id=153&fuwuid=15300&is_edit_his=1', '工作内容'],
  ['an earlier step', 'order_custom?order_id=153&id=15301', '故障原因'],
])('editing %s keeps what a colleague has written meanwhile', async (_, form, name) => {
  const [own, colleague] = await Promise.all(['admin', 'diaodu'].map(signedIn))
  for (const page of [own!, colleague!]) {
    await page.locator('nav').waitFor()
    await page.goto(`/#/pages/order/${form}`)
    await page.getByRole('textbox', { name }).waitFor()
  }
  await colleague!.getByRole('textbox', { name }).fill('接线松动，已紧固')
  for (const page of [colleague!, own!]) {
    await page.getByRole('button', { name: '提交' }).click()
    await page.getByRole('textbox', { name }).waitFor({ state: 'detached' })
  }
  await own!.goto(`/#/pages/order/${form}`)
  await expect.poll(() => own!.getByRole('textbox', { name }).inputValue()).toBe('接线松动，已紧固')
})
