/*
 * Checks in a browser how overlays and pending taps behave together. Promises that the tests
 * settle by hand keep a fetch open while a second tap, the back action or a page change happens,
 * after which the result must be undefined. The remaining tests double-click real buttons and
 * expect a single effect.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { defineComponent, h, reactive } from 'vue'
import type { Answers, FieldDef } from '@/api/fields'
import type { Reply } from '@/api/request'
import { mount } from '@/navigation/mount'
import { currentPage, open, replace, startStack } from '@/navigation/stack'
import { askFirst } from '@/ui/ask'
import { askWhich } from '@/ui/dialogs'
import PairsInput from '@/ui/forms/PairsInput.vue'
import { previewImage } from '@/ui/media/files'
import { fetchCancellable, openModal } from './modal'
import { closeTopOverlay } from './system'

await startStack()

const picture = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA='

test('a double tap opens a photo once, and back closes it', async () => {
  // Both calls start before either has finished, as with two quick taps.
  await Promise.all([previewImage(picture), previewImage(picture)])
  await vi.waitFor(() => expect(document.querySelectorAll('.van-image-preview')).toHaveLength(1))
  expect(closeTopOverlay()).toBe(true)
  await vi.waitFor(() => expect(closeTopOverlay()).toBe(false))
})

test.each([open, replace])('a late overlay does not open on another page', async go => {
  let arrive!: () => void
  const sheet = { default: defineComponent({ render: () => h('p', '选择日期') }) }
  // Stays pending until the test calls `arrive`, which is set only when `load` is really run.
  const load = () => new Promise<typeof sheet>(done => (arrive = () => done(sheet)))
  const chosen = openModal(load)
  // The first load still holds `cancel`, so this call returns undefined without running `load`,
  // and `arrive` still belongs to the first.
  expect(await openModal(load)).toBeUndefined()
  const before = currentPage.value
  void go('pages/user/set')
  await vi.waitFor(() => expect(currentPage.value).not.toBe(before))
  // The file arrives only after the page has changed. The race in `fetchCancellable` must be
  // settled with undefined by then, or the sheet would be mounted here.
  arrive()
  expect(await chosen).toBeUndefined()
  expect(document.body.textContent).not.toContain('选择日期')
})

test('a text box keeps the focus while a tap waits for its reply', async () => {
  let refuse!: () => void
  const refused = new Promise<undefined>(done => (refuse = () => done(undefined)))
  const asked = vi.fn(() => fetchCancellable(() => refused))
  mount({ render: () => [h('button', { onClick: asked }, '获取验证码'), h('input', { 'aria-label': '手机号' })] })
  await page.getByRole('button', { name: '获取验证码' }).click()
  const box = page.getByRole('textbox', { name: '手机号' })
  await box.click()
  refuse()
  // Waits until the tap's fetch has ended, including its cleanup, since that is when the focus
  // could get lost.
  await asked.mock.results[0]!.value
  await expect.element(box).toHaveFocus()
})

test('back cancels a pending tap and removes its loading message at once', async () => {
  let refuse!: () => void
  const answer = new Promise<Reply>(done => (refuse = () => done({ code: 0, msg: '订单不存在', data: null })))
  const asked = askFirst(() => answer)
  // Gives undefined without a toast and false for a hidden one, so the later check for a falsy
  // value accepts both.
  const cover = () => document.querySelector('.van-toast')?.checkVisibility()
  await vi.waitFor(() => expect(cover()).toBe(true))
  expect(closeTopOverlay()).toBe(true)
  expect(await asked).toBeUndefined()
  await vi.waitFor(() => expect(cover()).toBeFalsy())
  refuse()
  // A message from the late reply would need a moment to appear. Without this pause, the next
  // check could pass too early.
  await new Promise(passed => setTimeout(passed, 50))
  expect(document.body.textContent).not.toContain('订单不存在')
})

test('the second tap of a double tap hits neither the new overlay nor the page below', async () => {
  const tapped = vi.fn(() => askWhich('拍摄', '从相册选择'))
  // Fills the screen, so that it is behind every button of the sheet.
  const style = { position: 'fixed', inset: 0 } as const
  mount({ render: () => h('button', { style, onClick: tapped }, '添加照片') })
  await page.getByRole('button', { name: '添加照片' }).dblClick()
  const cancel = page.getByRole('button', { name: '取消' })
  await expect.element(cancel).toBeVisible()
  await cancel.dblClick()
  await expect.element(cancel).not.toBeInTheDocument()
  // A click that got past the sheet, while it opened or closed, would land on the button behind it
  // and raise the count above one.
  expect(tapped).toHaveBeenCalledOnce()
})

test('a double tap removes one row, even if rows are identified by position', async () => {
  const pairs = ['流量', '扬程', '功率'].map(title => ({ title, content: '' }))
  const answers = reactive<Answers>({ more: pairs })
  const field: FieldDef = { id: 1, name: '参数', fieldName: 'more', fieldType: 'text', defType: 'system', display: 1 }
  mount({ render: () => h(PairsInput, { field, answers }) })
  await page.getByRole('button', { name: '删除' }).first().dblClick()
  // After the first removal, 扬程 moves up to position 0, where the second click lands. If that
  // counted too, only 功率 would be left.
  expect(answers.more).toEqual(pairs.slice(1))
})
