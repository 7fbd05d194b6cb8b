/*
 * Fills in one message form that has every type of field, and compares the request it sends with
 * the answers given. `openForm` takes the first order from the list's own reply, and `attach`
 * uploads a file and waits for the server. Saving is tried twice too early, once with an empty
 * form and once without the reason that an urgent message needs, before the third attempt is sent.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { useApp } from './app'
import { sign } from './sign'

const { signedIn } = useApp()

/**
 * The same bytes serve as photo, video, document and recording; only the name and type passed to
 * `attach` differ.
 */
const pixel = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

/** Opens the message form of the first order in the user's list. */
async function openForm(page: Page) {
  const list = page.waitForResponse('**/order_list**')
  await page.goto('/#/pages/order/index')
  const { data } = await (await list).json()
  await page.goto(`/#/pages/order/order_leave_message?order_id=${data.list[0].id}`)
  await page.getByText('留言内容').waitFor()
}

async function attach(page: Page, field: string, button: string, name: string, mimeType: string) {
  const chooser = page.waitForEvent('filechooser')
  await page.locator('.row', { hasText: field }).getByRole('button', { name: button }).click()
  // Waits for the upload, because the form can refer to the file by the server's address only
  // after the reply. Both waits begin before the action that triggers them.
  const stored = page.waitForResponse('**/upload_file')
  await (await chooser).setFiles({ name, mimeType, buffer: pixel })
  await stored
}

test('a form with every type of field says what is missing, and sends what was answered', async () => {
  const page = await signedIn('admin')
  await page.getByText('首页').first().waitFor()
  await openForm(page)
  const save = page.getByRole('button', { name: '保存' })
  // Accepts what the sheet has preselected. The expected date and times are therefore patterns and
  // not fixed values.
  const pick = async (field: string) => {
    await page.getByText(`请选择${field}`).click()
    await page.getByRole('button', { name: '确定' }).click()
  }

  await save.click()
  await page.getByText('留言内容为必填项，请输入或选择后提交').waitFor()

  await page.getByRole('textbox', { name: '留言内容' }).fill('两行\n文字')
  await page.getByRole('textbox', { name: '标题' }).fill('标题')
  // Zero has to count as an answer and arrive as '0', not be dropped like an empty field.
  await page.getByRole('textbox', { name: '已上门次数' }).fill('0')
  await page.getByRole('textbox', { name: '预计费用' }).fill('12.5')
  await page.getByRole('textbox', { name: '备用电话' }).fill('13800138000')
  await page.getByRole('textbox', { name: '设备编号' }).fill('SN-1')
  await pick('下次上门日期')
  await pick('可上门时段')
  await page.getByText('不可见').click()
  await page.getByText('非常急').click()
  // The expected answer is ['机房', '客房'] although only the second is clicked: the first is
  // preselected, and the click must add to it.
  await page.getByText('客房').click()
  await attach(page, '铭牌照片', '添加照片', 'a.png', 'image/png')
  await attach(page, '故障视频', '添加视频', 'a.mp4', 'video/mp4')
  await attach(page, '附件', '选择附件', 'a.pdf', 'application/pdf')
  await attach(page, '语音说明', '选择音频', 'a.mp3', 'audio/mpeg')
  await sign(page)

  // The choice of '非常急' has brought further required fields, a reason and a photo, which the form
  // has to ask for now.
  await save.click()
  await page.getByText('请填写紧急原因').waitFor()
  await page.getByRole('textbox', { name: '紧急原因' }).fill('停机')
  await attach(page, '现场情况', '添加照片', 'b.png', 'image/png')

  const request = page.waitForRequest('**/add_leave_message')
  await save.click()
  const body = (await request).postDataJSON()
  expect(body).toMatchObject({ leave_message: '两行\n文字', is_customer_visible: 2 })
  const stored = (name: string) => [expect.objectContaining({ url: expect.stringContaining(name) })]
  // Turns the list of entries into an object by field name, so their order does not matter, while
  // an unexpected extra field still fails.
  expect(Object.fromEntries(body.more.map((entry: Record<string, unknown>) => [entry.field, entry.field_val]))).toEqual(
    {
      biaoti: '标题',
      cishu: '0',
      jine: '12.5',
      dianhua: '13800138000',
      bianhao: 'SN-1',
      riqi: expect.stringMatching(/^\d{4}-\d\d-\d\d$/),
      shiduan: Array(2).fill(expect.stringMatching(/^\d{4}-\d\d-\d\d \d\d:\d\d:00$/)),
      jinji: '非常急',
      jinji_reason: '停机',
      jinji_pic: stored('b.png'),
      yingxiang: ['机房', '客房'],
      zhaopian: stored('a.png'),
      shipin: stored('a.mp4'),
      fujian: stored('a.pdf'),
      luyin: stored('a.mp3'),
      qianming: expect.stringContaining('http'),
    },
  )
  // A 'blob:' address is valid only in the browser that made it, and would be useless to other
  // readers of the message.
  expect(JSON.stringify(body)).not.toContain('blob:')
  await page.getByText('留言成功').waitFor()
})
