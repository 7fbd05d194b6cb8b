/*
 * Tests what surrounds the single pages: going back, loading a page's files, signing out in
 * several windows, and use by keyboard or mouse. Failures and updates are staged with routes on
 * the built files, which decide whether a file is lost for a moment or gone for good. Each test
 * signs in by itself, and most steps poll the title or the focus, since both change only after the
 * navigation has ended.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { signIn, useApp } from './app'

const { openApp, signedIn } = useApp()
const tab = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test('going back returns to the same place, even after quick taps or a reload', async () => {
  const page = await signedIn('diaodu')
  await tab(page, '订单').tap()
  const card = page.locator('article:visible').nth(5)
  await card.tap({ position: { x: 60, y: 60 } })
  // A second tap during the change of pages must not open another page, or going back once would
  // not lead to the list.
  await page.touchscreen.tap(100, 400)
  await expect.poll(() => page.title()).toBe('订单详情')
  await page.goBack()
  // The card must be in view again: its top edge has to lie between 0 and 844 pixels, so a list
  // that starts from the top again would fail if the card is further down.
  await expect.poll(() => card.boundingBox()).toMatchObject({ y: expect.toSatisfy(y => y > 0 && y < 844) })

  await tab(page, '我的').tap()
  await page.getByText('客服电话').tap()
  await expect.poll(() => page.title()).toBe('客服电话')
  // A reload discards the app's memory. The button must nevertheless lead back to the page from
  // which this one was opened.
  await page.reload()
  await page.getByRole('button', { name: '返回' }).tap()
  await page.getByText('退出登录').waitFor()
})

test('a page that fails to load can be retried, even after an update of its files', async () => {
  const page = await signedIn('diaodu')
  await tab(page, '我的').tap()
  const retry = page.getByRole('button', { name: '重新加载' })
  // Aborting resembles a lost connection. Once the route is removed, a retry has to succeed.
  await page.route('**/assets/tel-*', route => route.abort())
  await page.getByText('客服电话').tap()
  await retry.waitFor()
  await page.unroute('**/assets/tel-*')
  await retry.tap()
  await page.getByText('拨打电话').first().waitFor()

  await page.goBack()
  // Stays true from the first navigation request on. Until then the file is answered with 404, as
  // if an update had removed it, so a mere second import cannot help and the retry has to reload
  // the whole page.
  let reloaded = false
  page.on('request', request => void (reloaded ||= request.isNavigationRequest()))
  await page.route('**/assets/answer-*', route => (reloaded ? route.continue() : route.fulfill({ status: 404 })))
  await page.getByText('使用帮助').tap()
  await retry.tap()
  await expect.poll(() => reloaded).toBe(true)
  await retry.waitFor({ state: 'hidden' })
})

test('a form asks for a page reload after an update, but not if a file just fails to load', async () => {
  const page = await signedIn('diaodu')
  await page.locator('nav').waitFor()
  await page.goto('/#/pages/order/order_leave_message?order_id=126')
  const dateField = page.getByText('请选择下次上门日期')
  const message = page.getByText('应用已更新，请刷新页面')
  await dateField.waitFor()
  await page.route('**/assets/DateSheet-*', route => route.fulfill({ status: 404 }))
  // After the 404 the app requests '/' to look for a new version. The wait starts before the tap,
  // and only when that request has finished does a count of 0 messages mean anything.
  const versionCheck = page.waitForEvent('requestfinished', request => new URL(request.url()).pathname === '/')
  await dateField.tap()
  await versionCheck
  expect(await message.count()).toBe(0)

  // The start page now names another script than the running one, which is how the app can tell
  // that it was updated.
  const body = '<script type="module" src="/assets/index-next.js"></script>'
  await page.route(
    address => address.pathname === '/',
    route => route.fulfill({ contentType: 'text/html', body }),
  )
  await dateField.tap()
  await message.waitFor()
})

test('signing out in one window signs out in all, and the next user finds no open pages', async () => {
  const page = await signedIn('diaodu')
  await tab(page, '我的').tap()
  // Pages of one context share their storage, like two windows of the same browser.
  const other = await page.context().newPage()
  await other.goto('/#/pages/user/set')
  await other.getByText('Version').waitFor()
  await page.getByText('退出登录').tap()
  await page.getByRole('button', { name: '确认' }).tap()
  await other.getByText('欢迎来到').waitFor()
  await signIn(other, 'wang')
  // Nobody has touched the first window since the logout, so it must have followed the new user by
  // itself.
  await page.getByText('王海波').waitFor()
})

test('orders can be filtered and opened by keyboard, and the focus returns after going back', async () => {
  const page = await signedIn('diaodu')
  const focused = page.locator(':focus')
  // Focuses the button and presses Enter without a click, so the button must work by keyboard
  // alone.
  const press = async (name: string) => {
    await page.getByRole('button', { name, exact: true }).filter({ visible: true }).first().focus()
    await page.keyboard.press('Enter')
  }
  await press('订单')
  await press('筛选')
  await expect.poll(() => focused.getAttribute('aria-label')).toBe('订单筛选')
  await press('验收订单')
  await press('确定')
  await page.getByRole('button', { name: /^移除筛选：.*验收订单/ }).waitFor()
  // Closing the sheet has to return the focus to the button that opened it.
  await expect.poll(() => focused.textContent()).toBe('筛选')
  await press('查看')
  await expect.poll(() => page.title()).toBe('订单详情')
  await press('返回')
  await expect.poll(() => focused.textContent()).toBe('查看')

  // These cards have no button to open the order.
  await page.goto('/#/pages/order/visit?is_return_visit=2')
  await page
    .getByRole('button', { name: /^订单 WX/ })
    .filter({ visible: true })
    .first()
    .press('Enter')
  await expect.poll(() => page.title()).toBe('订单详情')
})

test('date wheels can be turned with a mouse', async () => {
  const touchPage = await openApp()
  // A page made directly by the browser gets a context of its own, without the touch settings of
  // `openApp`. It does not inherit the base address either, which `goto('/')` needs.
  const page = await touchPage.context().browser()!.newPage({ baseURL: touchPage.url() })
  await page.goto('/')
  await signIn(page, 'diaodu')
  await page.locator('nav').waitFor()
  await page.goto('/#/pages/order/order_leave_message?order_id=1')
  await page.getByRole('button', { name: '请选择下次上门日期' }).click()
  const year = page.locator('.van-picker-column__item--selected').first()
  const before = await year.innerText()
  await year.hover()
  await page.mouse.down()
  // Moves in five steps, so that the wheel receives movements between pressing and releasing the
  // button.
  await page.mouse.move(0, 900, { steps: 5 })
  await page.mouse.up()
  await expect.poll(() => year.innerText()).not.toBe(before)
})
