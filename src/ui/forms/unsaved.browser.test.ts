import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { createApp, h, shallowReactive } from 'vue'
import { stored } from '@/api/stored'
import { pageKey } from '@/navigation/stack'
import { forgetUnsaved, sendingUnsaved, useUnsaved } from './unsaved'

beforeEach(() => indexedDB.deleteDatabase('files'))

function openForm(query: Record<string, string> = {}, user = 1, thing?: number, about?: Record<string, string>) {
  stored.user = { id: user, merchant_id: 1 } as never
  const own = { route: 'pages/user/message', query } as never
  const values = shallowReactive<{ text?: string; sum?: number }>({ text: '', sum: 5 })
  const app = createApp({ setup: () => (useUnsaved(values, { thing, about }), () => h('p')) })
  app.provide(pageKey, own).mount(document.createElement('div'))
  return { values, leave: () => app.unmount(), save: () => forgetUnsaved(own), send: () => sendingUnsaved(own) }
}
const question = page.getByText(/填写的内容尚未提交，是否继续填写？/)
const isAsked = () => question.elements().some(text => text.checkVisibility())
const quiet = () => new Promise(done => setTimeout(done, 400))

test('what was not saved is offered again for the same thing to the same user, and gone once it is saved', async () => {
  const first = openForm()
  await quiet()
  first.values.text = '门机皮带断了'
  first.values.sum = undefined
  first.leave()

  openForm({ order_id: '7' }).leave()
  openForm({}, 2).leave()
  openForm({}, 1, 7).leave()
  await quiet()
  expect(isAsked()).toBe(false)

  const again = openForm()
  await expect.element(question).toBeVisible()
  expect(again.values.text).toBe('')
  await page.getByRole('button', { name: '继续填写' }).click()
  await expect.poll(() => again.values).toEqual({ text: '门机皮带断了', sum: undefined })
  await quiet()
  again.save()
  again.leave()

  openForm().leave()
  await quiet()
  expect(isAsked()).toBe(false)
})

test.each([
  ['is on its way when the app ends', undefined, /没有收到答复，可能已经成功/],
  ['was refused', 'refused', /尚未提交/],
] as const)('what %s comes back as such', async (id, how, told) => {
  const form = openForm({ id })
  await quiet()
  form.values.text = '门机皮带断了'
  const ended = await form.send()
  if (how) ended(how)
  await quiet()
  openForm({ id })
  await expect.element(page.getByText(told)).toBeVisible()
  await page.getByRole('button', { name: '重新开始' }).click()
})

test('what is about one thing is found by every address that leads to it', async () => {
  const about = { object: '2-5' }
  const scanned = openForm({ object_id: '5' }, 1, undefined, about)
  await quiet()
  scanned.values.text = '门机皮带断了'
  scanned.leave()
  openForm({ object_id: '5', deed: '验收' }, 1, undefined, about)
  await expect.element(question).toBeVisible()
})
