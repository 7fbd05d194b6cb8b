/*
 * Drives the built app through registration and password reset, from the requested code to signing
 * in with the new password. Both flows share the steps for entering a code and choosing a
 * password. Each `openApp` or `signedIn` call gets its own browser context, so one test can act as
 * two phones with separate sessions.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { signIn, useApp } from './app'

const { openApp, signedIn } = useApp()

/** Covered pages stay in the document, so only visible buttons count. */
const tap = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true }).click()

async function enterCode(page: Page, code: string) {
  await page.getByLabel('验证码').fill(code)
  await tap(page, '确认')
}

async function choosePassword(page: Page, password: string) {
  await page.getByPlaceholder('请输入您的密码').fill(password)
  await page.getByPlaceholder('请确认您的密码').fill(password)
  await tap(page, '确认')
}

test('a new company registers with the code from its phone and signs in', async () => {
  const page = await openApp()
  await page.goto('/#/pages/login/register_step_one')
  await page.getByPlaceholder('请输入您的单位名称').fill('海珠制冷')
  await page.getByPlaceholder('请输入联系人姓名').fill('郑小敏')
  await page.getByPlaceholder('请输入您的手机号').fill('13900139001')
  await tap(page, '获取验证码')
  await page.getByText('请先点击已阅读').waitFor()
  await tap(page, '确认')
  // Clicks near the corner of the text, not at its centre as Playwright does by default.
  await page.getByText('注册即表示您接受').click({ position: { x: 5, y: 5 } })
  await tap(page, '获取验证码')

  await page.getByText('+86 13900139001').waitFor()
  await enterCode(page, '000000')
  await page.getByText('验证码错误').waitFor()
  expect(await page.getByLabel('验证码').inputValue()).toBe('')
  await page.getByText('验证码错误').waitFor({ state: 'hidden' })
  await enterCode(page, '123456')

  // Five characters are one too few; `abc123` below has exactly the minimum of six.
  await choosePassword(page, '12345')
  await page.getByText('请输入6-20位数的密码').waitFor()
  await page.getByText('请输入6-20位数的密码').waitFor({ state: 'hidden' })
  await choosePassword(page, 'abc123')
  await page.getByText('注册成功').waitFor()
  await signIn(page, '13900139001', 'abc123')
  await page.getByText('郑小敏').waitFor()
})

test('a code can be sent again after a minute, and a forgotten password can be reset', async () => {
  // Signed in before the reset, to show at the end that the new password also ends sessions on
  // other devices.
  const otherPhone = await signedIn('liu')
  const page = await openApp()
  // Installed before the countdown starts, so that `fastForward` can move it.
  await page.clock.install()
  await tap(page, '忘记密码')
  await page.getByText('找回密码').waitFor()
  // The covered page may have a field with the same placeholder; the last one belongs to the page
  // on top.
  await page.getByPlaceholder('账号/手机号').last().fill('liu')
  let sent = 0
  page.on('request', request => void (request.url().endsWith('/public/send') && sent++))
  // A double click must request just one code. With the later resend, that makes the two counted
  // below.
  await page.getByRole('button', { name: '获取验证码' }).dblclick()
  await page.getByText('+86 13800138004').waitFor()
  await page.clock.fastForward(30_000)
  // 60 − 30 leaves 30 seconds, or 29 if another second passes, as the installed clock keeps
  // running.
  await page.getByText(/重新获取 （(30|29)s）/).waitFor()
  await enterCode(page, '123456')
  await page.getByPlaceholder('请输入您的密码').waitFor()
  await page.goBack()
  await page.clock.fastForward(30_000)
  // The name must match exactly, so this waits until the button no longer shows remaining seconds.
  await tap(page, '重新获取')
  await page.getByText(/重新获取 （(60|59)s）/).waitFor()
  expect(sent).toBe(2)
  await enterCode(page, '123456')

  await choosePassword(page, 'new-secret')
  await page.getByText('密码已修改').waitFor()
  await page.getByText('欢迎来到').waitFor()
  await signIn(page, 'liu', 'new-secret')
  await page.getByText('刘志强').waitFor()
  await otherPhone.reload()
  await otherPhone.getByText('欢迎来到').waitFor()
})
