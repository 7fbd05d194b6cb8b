/*
 * Orders are taken through their working life here, partly by two users in turn and partly with
 * replies that are lost or late. In the long test, the desk and the engineer have the same order
 * open in separate sessions; each step needs the status left by the one before, and a page is
 * reloaded when the other side has moved the order on. The later tests intercept requests to
 * separate what the server has done from what the app has been told.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { useApp } from './app'
import { sign } from './sign'

const { signedIn } = useApp()

/** A photo of one pixel. */
const buffer = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

/** Opens the page of an order that nobody has accepted yet. */
async function openOrder(username: string) {
  const page = await signedIn(username)
  await page.locator('nav').waitFor()
  await page.goto('/#/pages/order/order_detail?order_id=119')
  // The exact name matters: `支付` would otherwise match `支付审核` as well. If several visible buttons
  // share a name, the last one in the document is tapped.
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).filter({ visible: true }).last().click()
  return { page, tap }
}

const fill = (page: Page, name: string, text: string) => page.getByRole('textbox', { name }).fill(text)

test('the buttons of its page take an order from acceptance to the visit', async () => {
  const desk = await openOrder('diaodu')
  await desk.tap('受理')
  await desk.tap('指派')
  await desk.page.locator('.card:visible', { hasText: '王海波' }).getByRole('button', { name: '指派' }).click()
  await desk.tap('保存')
  // The assignment must be saved before the engineer opens the order, or the button to accept it
  // could be absent.
  await desk.page.getByText('待接单').filter({ visible: true }).first().waitFor()

  const engineer = await openOrder('wang')
  await engineer.tap('接单')
  await engineer.tap('签到')
  // Both taps use the same button name, so this waits until the check-in form is open before the
  // second one.
  await engineer.page.getByText('签到图片').waitFor()
  await engineer.tap('签到')
  await engineer.tap('预约')
  await engineer.page.getByText('请选择', { exact: true }).click()
  await engineer.tap('确定')
  await engineer.tap('提交')
  await engineer.tap('填写检测')
  await fill(engineer.page, '故障原因', '电容鼓包')
  await engineer.tap('提交')
  await engineer.tap('报价')
  await engineer.page.getByText('报价说明').waitFor()
  await engineer.tap('提交')
  await engineer.page.getByText('报价待确认').filter({ visible: true }).waitFor()
  await engineer.tap('更多')
  await engineer.tap('确认报价')
  await sign(engineer.page)
  await engineer.tap('确定')

  await engineer.tap('回执')
  await fill(engineer.page, '处理说明', '更换电容，试运行正常')
  await engineer.page.getByText('已修复', { exact: true }).click()
  const chooser = engineer.page.waitForEvent('filechooser')
  await engineer.tap('添加照片')
  await (await chooser).setFiles({ name: 'photo.png', mimeType: 'image/png', buffer })
  // The upload has to finish before the record is submitted, or the photo might not be part of it.
  await engineer.page.getByText('上传成功').waitFor()
  await sign(engineer.page)
  await engineer.tap('施工完成')
  await engineer.page.getByText('待回执审核').filter({ visible: true }).waitFor()

  // This page was last used before the engineer's visit, so it is reloaded to get the order as it
  // is now.
  await desk.page.reload()
  await desk.tap('回执审核')
  await desk.tap('同意')
  await desk.page.getByText('回执审核成功').waitFor()
  await engineer.page.reload()
  await engineer.tap('支付')
  await engineer.page.getByRole('radio', { name: '其他支付' }).click()
  await engineer.tap('提交')
  await engineer.page.getByText('待支付审核').filter({ visible: true }).waitFor()

  await desk.page.reload()
  await desk.tap('支付审核')
  await desk.tap('同意')
  await desk.tap('回访')
  await desk.page.getByRole('tab', { name: '订单回访' }).click()
  await fill(desk.page, '回访概述', '客户很满意')
  await desk.tap('确认')
  await desk.page.getByRole('tab', { name: '回访记录' }).click()
  await desk.page.getByText('客户很满意').filter({ visible: true }).waitFor()
  // The follow-up is on record by now, so its button must be gone. `count()` reads the page once,
  // which is why the record is awaited first.
  expect(await desk.page.getByRole('button', { name: '回访', exact: true }).filter({ visible: true }).count()).toBe(0)
}, 120_000)

test('a service record sent again after a lost reply leaves no draft', async () => {
  const page = await signedIn('wang')
  await page.locator('nav').waitFor()
  // Unlike the helper in `openOrder`, this one fails if several visible buttons have the name.
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).filter({ visible: true }).click()
  const content = page.getByRole('textbox', { name: '工作内容' })
  const saved = /\/add_repair_record$/
  await page.route(saved, async route => {
    // `fetch` lets the server receive and answer the request, and `abort` then hides the answer.
    // The app sees a network failure although the record was sent.
    await route.fetch()
    await route.abort()
  })
  await page.goto('/#/pages/order/order_record?order_id=126')
  await content.fill('已换电容')
  await tap('保存')
  await page.getByText('未收到操作结果').waitFor()
  // The second attempt must get its reply, so the interception ends here.
  await page.unroute(saved)

  await page.goto('/#/pages/order/order_detail?order_id=126')
  await tap('更多')
  await tap('维修记录')
  // The draft opens although the save has stopped the timer.
  await tap('继续填写')
  await tap('提交')
  await tap('确认')
  // The form has to be gone before its address is opened again, so that the checks below see a new
  // one.
  await content.waitFor({ state: 'detached' })

  await page.goto('/#/pages/order/order_record?order_id=126')
  await content.waitFor()
  // An empty field proves nothing while the page is still loading, since a draft could be filled
  // in later.
  await page.waitForLoadState('networkidle')
  expect(await content.inputValue()).toBe('')
  expect(await page.getByText('继续填写').count()).toBe(0)
})

test('work counts as started even if the reply to its start was lost', async () => {
  const page = await signedIn('wang')
  await page.locator('nav').waitFor()
  // The start reaches the server, but the app only sees a failure. It must still show the field
  // for the work.
  await page.route('**/start_repair_record', async route => {
    await route.fetch()
    await route.abort()
  })
  await page.goto('/#/pages/order/order_record?order_id=126&is_show_startBtn=1')
  await page.getByRole('button', { name: '开始维修' }).click()
  await page.getByRole('textbox', { name: '工作内容' }).waitFor()
})

test('an order leaves the waiting list even if it is accepted after its page was closed', async () => {
  const page = await signedIn('wang')
  await page.getByRole('button', { name: '订单', exact: true }).click()
  await page.getByRole('tab', { name: '待接单' }).click()
  // The lists behind the other tabs count as visible, too.
  const waiting = page.locator('.pane').nth(3)
  const order = waiting.getByText('单号：').first()
  // The whole text with the order number is kept, to find this order again after the list has
  // changed.
  const number = await order.innerText()
  await order.click()
  // The promise runs its callback at once, so `answer` is set before it is used; the `!` tells
  // TypeScript so.
  let answer!: () => void
  const isLeft = new Promise<void>(left => (answer = left))
  await page.route('**/jiedan_order', async route => {
    await isLeft
    await route.continue()
  })
  await page.getByRole('button', { name: '接单', exact: true }).click()
  await page.goBack()
  // The order must still be listed while the request is held. Only then does its disappearance
  // show that the late acceptance updated the list.
  await waiting.getByText(number).waitFor()
  answer()
  await waiting.getByText(number).waitFor({ state: 'hidden' })
})
