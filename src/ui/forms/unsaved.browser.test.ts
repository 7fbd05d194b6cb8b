/*
 * Drives `useUnsaved` in a browser through the life of a draft: typing, leaving, returning,
 * sending and the end of the work. Each form is a small app of its own, and forms for the same
 * work and user share one stored draft. A second form therefore plays the return to the page, and
 * a first one that is never left plays an app that was killed. Replies come from promises that the
 * tests settle late or not at all, or from a direct call of `endNamed`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { createApp, h, shallowReactive } from 'vue'
import type { Reply } from '@/api/request'
import { stored } from '@/api/stored'
import { pageKey } from '@/navigation/stack'
import { closeTopOverlay } from '@/platform/system'
import { sendOnce } from '@/ui/sendOnce'
import { endNamed, endWork, nameOf, type Work } from '@/ui/work'
import { useUnsaved } from './unsaved'

let count = 0
/** A new piece of work for each test. */
const newWork = (): Work => ['receipt', 'order', `${Date.now()}-${++count}`]
beforeEach(() => void (stored.user = { id: 1, merchant_id: 1 } as never))

/**
 * Returns a copy of the draft unchanged, so that a test can see which values and replaced values
 * were passed.
 */
const updateDraft = vi.fn(async (entered: object) => ({ ...entered }))
/**
 * Mounts the form outside the document, since only its values matter here. `leave` disposes the
 * scope, which writes changes at once instead of after the delay.
 */
function openForm(work: Work) {
  const values = shallowReactive<{ text?: string; sum?: number }>({ text: '', sum: 5 })
  const app = createApp({ setup: () => (useUnsaved(work, values, { updateDraft }), () => h('p')) })
  app.provide(pageKey, { route: 'pages/user/message', query: {} } as never).mount(document.createElement('div'))
  return { values, leave: () => app.unmount() }
}
const question = page.getByText(/填写的内容尚未提交，是否继续填写？/)
/**
 * Looks just once, without waiting, because it serves to show that no question came. Call `quiet`
 * first.
 */
const isAsked = () => question.elements().some(text => text.checkVisibility())
/**
 * Outlasts the 250 ms write delay. It also gives a new form time to look for an old draft and set
 * its baseline; input before that is not drafted.
 */
const quiet = () => new Promise(done => setTimeout(done, 400))

test('a draft is offered again only for the same work and user, and removed when the work ends', async () => {
  const work = newWork()
  const first = openForm(work)
  await quiet()
  first.values.text = '门机皮带断了'
  // JSON has no undefined, so the cleared sum is stored as null. `updateDraft` gets null with the
  // replaced 5, and the form gets undefined back.
  first.values.sum = undefined
  first.leave()

  // The same kind with another number, then another kind with the same number, then the same work
  // for another user: none may find the draft.
  openForm(['receipt', 'order', 7]).leave()
  openForm(['quote', ...work.slice(1)]).leave()
  stored.user = { id: 2, merchant_id: 1 } as never
  openForm(work).leave()
  await quiet()
  expect(isAsked()).toBe(false)

  stored.user = { id: 1, merchant_id: 1 } as never
  const again = openForm(work)
  await expect.element(question).toBeVisible()
  expect(again.values.text).toBe('')
  await page.getByRole('button', { name: '继续填写' }).click()
  await expect.poll(() => again.values).toEqual({ text: '门机皮带断了', sum: undefined })
  expect(updateDraft).toHaveBeenCalledWith({ text: '门机皮带断了', sum: null }, { text: '', sum: 5 })
  await quiet()
  await endWork(work)
  again.leave()

  // Leaving doesn't stop the search for a draft, so one that was still stored could raise the
  // question during the wait.
  openForm(work).leave()
  await quiet()
  expect(isAsked()).toBe(false)
})

const refused: Reply = { code: 0, msg: '订单已取消', data: null }
test.each<[string, Promise<Reply>, RegExp]>([
  ['is being sent when the app ends', new Promise(() => {}), /的提交可能已经成功/],
  ['was refused', Promise.resolve(refused), /尚未提交/],
])('the question about a draft that %s says so', async (_, answer, told) => {
  const work = newWork()
  const form = openForm(work)
  await quiet()
  form.values.text = '门机皮带断了'
  // Can't be awaited, since the first of the two answers never comes.
  void sendOnce(work, () => answer)
  await quiet()
  openForm(work)
  await expect.element(page.getByText(told)).toBeVisible()
  // Closes the question, which the next test would otherwise find in the page.
  await page.getByRole('button', { name: '重新填写' }).click()
})

const sentBefore = page.getByText('上次提交的结果未知，可能已经成功。确定要再次提交吗？')

test('after a save without a reply, a new form still asks before sending again', async () => {
  const work = newWork()
  const form = openForm(work)
  await quiet()
  form.values.text = '门机皮带断了'
  await sendOnce(work, async () => ({ ...refused, unanswered: true }))
  const again = openForm(work)
  // Drops the old input, but not the knowledge that a save went unanswered.
  await page.getByRole('button', { name: '重新填写' }).click()
  again.values.text = '皮带已更换'
  await quiet()
  const send = vi.fn(async () => refused)
  // Waits for the user's answer, so awaiting it here would block the test before it can tap 取消.
  void sendOnce(work, send)
  await expect.element(sentBefore).toBeVisible()
  await page.getByRole('button', { name: '取消' }).click()
  expect(send).not.toHaveBeenCalled()
})

test('重新填写 discards the draft, but closing the question keeps it', async () => {
  const work = newWork()
  const first = openForm(work)
  await quiet()
  first.values.text = '门机皮带断了'
  first.leave()
  const again = openForm(work)
  await expect.element(question).toBeVisible()
  // Closes the question without a choice. The draft isn't dropped, and leaving with no new input
  // doesn't overwrite it.
  closeTopOverlay()
  await quiet()
  again.leave()
  const last = openForm(work)
  await page.getByRole('button', { name: '重新填写' }).click()
  await quiet()
  last.leave()
  openForm(work).leave()
  await quiet()
  expect(isAsked()).toBe(false)
})

test('a save reply after a logout ends the draft of its user, not of the next one', async () => {
  const work = newWork()
  const mine = openForm(work)
  await quiet()
  mine.values.text = '门机皮带断了'
  let answer!: () => void
  const sent = sendOnce(work, () => new Promise<Reply>(done => (answer = () => done({ code: 1, msg: '', data: null }))))
  // `answer` is only set once `sendOnce` has called the function, so it can't be called before
  // this wait.
  await quiet()
  mine.leave()
  stored.user = { id: 2, merchant_id: 1 } as never
  const other = openForm(work)
  await quiet()
  other.values.text = '请先联系门卫'
  other.leave()
  // By now user 2 is logged in and has a draft for the same work. The reply must still end the
  // draft of user 1.
  answer()
  await sent

  stored.user = { id: 1, merchant_id: 1 } as never
  openForm(work).leave()
  await quiet()
  expect(isAsked()).toBe(false)
  stored.user = { id: 2, merchant_id: 1 } as never
  openForm(work)
  // The click waits for the button, so the test fails if the draft of user 2 is gone.
  await page.getByRole('button', { name: '继续填写' }).click()
})

test('text typed during a save stays as a draft', async () => {
  const work = newWork()
  const form = openForm(work)
  await quiet()
  form.values.text = '门机皮带断了'
  let answer!: () => void
  const sent = sendOnce(work, () => new Promise<Reply>(done => (answer = () => done({ code: 1, msg: '', data: null }))))
  await quiet()
  form.values.text = '门机皮带断了，已更换'
  answer()
  await sent
  // Ending as saved makes the values last sent the new baseline. The text with 已更换 differs from
  // them, so it is written as a draft again.
  await endNamed(nameOf(work), 'saved')
  await quiet()
  const again = openForm(work)
  await page.getByRole('button', { name: '继续填写' }).click()
  await expect.poll(() => again.values.text).toBe('门机皮带断了，已更换')
})

test.each(['继续填写', '重新填写'])('text typed after %s is kept when the save is answered late', async choice => {
  const work = newWork()
  const form = openForm(work)
  await quiet()
  form.values.text = '门机皮带断了'
  void sendOnce(work, () => new Promise<Reply>(() => {}))
  await quiet()
  form.leave()
  const again = openForm(work)
  await page.getByRole('button', { name: choice }).click()
  await quiet()
  again.values.text = '皮带已更换'
  // Stands for the late reply. After 继续填写 the resumed text counts as sent and becomes the
  // baseline; after 重新填写 nothing was sent and the old baseline stays. The new text differs from
  // both.
  await endNamed(nameOf(work), 'saved')
  await quiet()
  again.leave()
  const last = openForm(work)
  await page.getByRole('button', { name: '继续填写' }).click()
  await expect.poll(() => last.values.text).toBe('皮带已更换')
})

test('a draft that was saved while the question is open is not restored', async () => {
  const work = newWork()
  const form = openForm(work)
  await quiet()
  form.values.text = '门机皮带断了'
  void sendOnce(work, () => new Promise<Reply>(() => {}))
  await quiet()
  form.leave()
  const again = openForm(work)
  await expect.element(page.getByText(/的提交可能已经成功/)).toBeVisible()
  // The form has no baseline while it asks, so this only makes it forget the draft it found. 继续填写
  // then has nothing to restore.
  await endNamed(nameOf(work), 'saved')
  await page.getByRole('button', { name: '继续填写' }).click()
  await quiet()
  expect(again.values.text).toBe('')
})

test('a draft is removed when its work ends elsewhere', async () => {
  const work = newWork()
  const list = openForm(work)
  await quiet()
  list.values.text = '请先联系门卫'
  await quiet()
  // Nothing was sent here. The text on the page becomes the baseline, so leaving doesn't write it
  // as a draft again.
  await endWork(work)
  list.leave()
  await quiet()
  openForm(work).leave()
  await quiet()
  expect(isAsked()).toBe(false)
})
