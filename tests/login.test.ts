/*
 * These tests cover signing in: reaching the home page, recovering from failures, and restoring a
 * remembered password. Failures are produced by intercepting the login request in the browser, so
 * one page can go through several of them before a login succeeds.
 */
import { expect, test } from 'vitest'
import { signIn, useApp } from './app'

const { openApp, signedIn } = useApp()
const LOGIN = '**/api/repair_app/login/login*'

test('a new phone asks for a login, and then opens the home page', async () => {
  const page = await signedIn('diaodu')
  await page.getByText('陈思远').waitFor()
  expect(page.url()).toContain('pages/index/index')
  await page.reload()
  await page.getByText('陈思远').waitFor()
})

test('a failed login shows the reason, keeps the typed text and can be retried', async () => {
  const page = await openApp()
  // Waiting until the message is gone keeps it from being mistaken for a later one; the user name
  // must survive each failure.
  const said = async (text: string) => {
    await page.getByText(text).waitFor()
    await page.getByText(text).waitFor({ state: 'hidden' })
    expect(await page.getByPlaceholder('账号/手机号').inputValue()).toBe('wang')
  }
  await signIn(page, 'wang', 'wrong')
  await said('账号或密码错误')

  const button = page.getByRole('button', { name: '登录' })
  await page.route(LOGIN, route => route.abort())
  await button.click()
  await said('网络连接失败')

  // Playwright asks the newest matching route first, so this one takes over from the aborting one.
  // `unroute` without a handler then removes both.
  await page.route(LOGIN, route => route.fulfill({ status: 502, contentType: 'text/html', body: '<h1>Bad</h1>' }))
  await button.click()
  await said('服务器异常')
  await page.unroute(LOGIN)

  let requests = 0
  await page.route(LOGIN, async route => {
    requests++
    // The delay keeps the first request pending during the second click, so a repeated login would
    // raise the count to 2.
    await new Promise(done => setTimeout(done, 500))
    await route.continue()
  })
  await page.getByPlaceholder('请输入密码').fill('demo1234')
  await button.dblclick()
  await page.getByText('王海波').waitFor()
  expect(requests).toBe(1)
})

test('a remembered password is restored after a logout and never stored as plain text', async () => {
  const page = await openApp()
  await page.getByText('记住密码').click()
  await signIn(page, 'liu')
  await page.getByText('刘志强').waitFor()
  const stored = await page.evaluate(() => JSON.stringify(localStorage))
  expect(stored).not.toContain('demo1234')

  await page.evaluate(() => {
    // Only the token is removed, so whatever was stored to remember the password is still there
    // after the reload.
    localStorage.removeItem('user_token')
    location.reload()
  })
  await expect.poll(() => page.getByPlaceholder('请输入密码').inputValue()).toBe('demo1234')
})
