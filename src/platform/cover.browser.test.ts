/*
 * Tests what a tap brings up after a wait, such as a photo, a sheet or a question, and what may
 * happen in the meantime. Several tests settle the awaited promise by hand, through `arrive` or
 * `refuse`, so that a change of page, a click elsewhere or a step back surely comes before the
 * answer. The others use double taps, whose second half must have no effect.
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
import { cover, fetchFor } from './cover'
import { closeTop } from './system'

startStack()

const picture = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA='

test('a double tap shows a photo once, and back takes it away', async () => {
  await Promise.all([previewImage(picture), previewImage(picture)])
  await vi.waitFor(() => expect(document.querySelectorAll('.van-image-preview')).toHaveLength(1))
  expect(closeTop()).toBe(true)
  // Repeated until nothing is left to close, so that the next test starts uncovered.
  await vi.waitFor(() => expect(closeTop()).toBe(false))
})

test.each([open, replace])('what a tap asked for comes up on no other page', async go => {
  let arrive!: () => void
  const sheet = { default: defineComponent({ render: () => h('p', '选择日期') }) }
  const load = () => new Promise<typeof sheet>(done => (arrive = () => done(sheet)))
  const chosen = cover(load)
  // While the first call still waits, a second one gives up at once.
  expect(await cover(load)).toBeUndefined()
  // Compared as an object, not by route: the second run starts on the page that the first one
  // opened and goes to the same route.
  const before = currentPage.value
  void go('pages/user/set')
  await vi.waitFor(() => expect(currentPage.value).not.toBe(before))
  arrive()
  expect(await chosen).toBeUndefined()
  expect(document.body.textContent).not.toContain('选择日期')
})

test('whoever types on while a tap waits for an answer keeps the focus', async () => {
  let refuse!: () => void
  const refused = new Promise<undefined>(done => (refuse = () => done(undefined)))
  const asked = vi.fn(() => fetchFor(() => refused))
  mount({ render: () => [h('button', { onClick: asked }, '获取验证码'), h('input', { 'aria-label': '手机号' })] })
  await page.getByRole('button', { name: '获取验证码' }).click()
  const box = page.getByRole('textbox', { name: '手机号' })
  // Moves the focus while the answer is pending; giving it back to the button afterwards would
  // interrupt the typing.
  await box.click()
  refuse()
  // The mock keeps the promise that the click handler returned, so the check waits until the
  // handler is through.
  await asked.mock.results[0]!.value
  await expect.element(box).toHaveFocus()
})

test('back gives up what a tap waits for, and uncovers the page at once', async () => {
  let refuse!: () => void
  const answer = new Promise<Reply>(done => (refuse = () => done({ code: 0, msg: '订单不存在', data: null })))
  const asked = askFirst(() => answer)
  // The toast may stay in the document while hidden, so its visibility counts, not its presence.
  const cover = () => document.querySelector('.van-toast')?.checkVisibility()
  await vi.waitFor(() => expect(cover()).toBe(true))
  expect(closeTop()).toBe(true)
  expect(await asked).toBeUndefined()
  await vi.waitFor(() => expect(cover()).toBeFalsy())
  refuse()
  // Leaves time for the late answer's message to appear, which it must not.
  await new Promise(passed => setTimeout(passed, 50))
  expect(document.body.textContent).not.toContain('订单不存在')
})

test('the second half of a double tap meets neither what comes up nor what it uncovers', async () => {
  const tapped = vi.fn(() => askWhich('拍摄', '从相册选择'))
  // As high as the screen: it lies below every button of the question.
  const style = { position: 'fixed', inset: 0 } as const
  mount({ render: () => h('button', { style, onClick: tapped }, '添加照片') })
  await page.getByRole('button', { name: '添加照片' }).dblClick()
  const cancel = page.getByRole('button', { name: '取消' })
  await expect.element(cancel).toBeVisible()
  // The first click closes the question and uncovers the large button, which would ask again if
  // the second click reached it.
  await cancel.dblClick()
  await expect.element(cancel).not.toBeInTheDocument()
  expect(tapped).toHaveBeenCalledOnce()
})

test('a double tap removes one row, also where rows are told apart by their place', async () => {
  const pairs = ['流量', '扬程', '功率'].map(title => ({ title, content: '' }))
  const answers = reactive<Answers>({ more: pairs })
  const field: FieldDef = { id: 1, name: '参数', fieldName: 'more', fieldType: 'text', defType: 'system', display: 1 }
  mount({ render: () => h(PairsInput, { field, answers }) })
  // Once the first row is gone, the next one moves up, and its button lies under the second click.
  await page.getByRole('button', { name: '删除' }).first().dblClick()
  // `pairs` is the array inside `answers`, so this holds only if the component assigns a new array
  // and leaves this one as it was.
  expect(answers.more).toEqual(pairs.slice(1))
})
