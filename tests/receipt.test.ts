/*
 * Checks that a receipt for order 126 outlives a failure. In the first test the server refuses it
 * because the order is paused, and after a reload the second request must equal the first. In the
 * second test the login ends while the signature is uploaded, and the form must ask for the
 * signature again.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { signIn, useApp } from './app'
import { sendSignature, sign } from './sign'

const { signedIn } = useApp()

/** A photo of one pixel. */
const buffer = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

/** Lets the dispatcher pause and resume the order. */
async function pauseSwitch(page: Page) {
  const call = async (path: string, data: object, token = '') =>
    (await page.request.post(`/api/${path}`, { data, headers: { 'XX-Token': token } })).json()
  const { token } = (await call('repair_app/login/login', { username: 'diaodu', password: 'demo1234' })).data
  // Keeps the dispatcher's token, so the engineer's page can stay signed in: 1 pauses the order, 0
  // resumes it.
  return (is_stop: 0 | 1) =>
    call('repair/repair_order/update_order_field_msg', { order_id: 126, is_stop, reason: '等客户开门' }, token)
}

test('a refused receipt survives a restart and is sent completely', async () => {
  const page = await signedIn('wang')
  await page.getByText('首页').first().waitFor()
  const setPaused = await pauseSwitch(page)
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const sent: Record<string, unknown>[] = []
  // Listens before the first tap and records refused requests too, as it sees what the page sends,
  // not what the server answers.
  page.on(
    'request',
    request => void (request.url().endsWith('/add_receipt_order') && sent.push(request.postDataJSON())),
  )

  await page.goto('/#/pages/order/order_reback?order_id=126&huizhi=1')
  await page.getByRole('textbox', { name: '处理说明' }).fill('更换电容，制冷正常')
  await page.getByText('已修复', { exact: true }).click()
  // Waits from before the tap, or the event could pass unnoticed.
  const chooser = page.waitForEvent('filechooser')
  await tap('添加照片')
  await (await chooser).setFiles({ name: 'photo.png', mimeType: 'image/png', buffer })
  await page.getByText('上传成功').waitFor()
  await tap('施工完成')
  await page.getByText('客户签名为必填项，请输入或选择后提交').waitFor()
  expect(sent).toHaveLength(0)

  await sign(page)
  // Pauses only once the form is complete, so that the receipt really is sent and the refusal
  // comes from the server.
  await setPaused(1)
  await tap('施工完成')
  await page.getByText('订单已暂停，请先继续').waitFor()
  await page.reload()
  await tap('继续填写')
  await setPaused(0)
  await tap('施工完成')
  await page.getByText('提交回执成功').waitFor()

  expect(sent).toHaveLength(2)
  expect(sent[1]).toEqual(sent[0])
  expect(sent[1]).toMatchObject({
    order_id: '126',
    update_type: 'app',
    useBy: 1,
    repair_content: '更换电容，制冷正常',
    complete_pic: [expect.stringContaining('http')],
    sign_img: expect.stringContaining('http'),
    spare_list: [{ spare_id: 9 }, { spare_id: 9 }],
  })
})

test('a signature lost by an ended login is requested again', async () => {
  const page = await signedIn('wang')
  await page.getByText('首页').first().waitFor()
  await page.goto('/#/pages/order/order_reback?order_id=126&huizhi=1')
  await page.getByRole('textbox', { name: '处理说明' }).waitFor()
  // Only the first upload meets the ended login, since `times` removes the handler after one use.
  await page.route(
    '**/upload/one',
    route => route.fulfill({ json: { code: 10001, msg: '登录已失效，请重新登录', data: null } }),
    { times: 1 },
  )
  await sendSignature(page)
  await signIn(page, 'wang')
  await page.getByText('首页').first().waitFor()
  await page.goto('/#/pages/order/order_reback?order_id=126&huizhi=1')
  await page.getByText('“客户签名”有1个文件未上传，请重新添加。').waitFor()
})
