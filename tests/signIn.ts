/*
 * Fills in the login form, ticks the consent near its left edge and presses the login button.
 */
import type { Page } from 'playwright'

export async function signIn(page: Page, username: string, password = 'demo1234') {
  await page.getByPlaceholder('账号/手机号').fill(username)
  await page.getByPlaceholder('请输入密码').fill(password)
  await page.getByText('已阅读并同意').click({ position: { x: 8, y: 10 } })
  await page.getByRole('button', { name: '登录' }).click()
}
