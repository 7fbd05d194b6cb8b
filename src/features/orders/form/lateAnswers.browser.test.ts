/*
 * Mounts two order form inputs in a browser and checks what they do with a server reply that comes
 * after the form has changed. Each test clicks to start a request, alters the reactive answers or
 * lines while `fetch` is held open, and only then releases the reply.
 */
import { onTestFinished, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, ref, shallowReactive } from 'vue'
import type { ChosenProduct } from '@/api/endpoints/install'
import { mount } from '@/navigation/mount'
import ContactInput from './ContactInput.vue'
import type { OrderFormAnswers } from './formAnswers'
import ProductLines from './ProductLines.vue'

vi.mock('@/platform/scanner', () => ({ scan: async () => 'SN7' }))

/** Lets the test decide when the server replies. */
function holdServer() {
  let answer: (data: unknown) => void = () => {}
  // Every call replaces `answer`, so a test can only answer the latest request.
  const fetch = vi.fn(
    () => new Promise(resolve => (answer = data => resolve(new Response(JSON.stringify({ code: 1, msg: '', data }))))),
  )
  vi.stubGlobal('fetch', fetch)
  onTestFinished(() => void vi.unstubAllGlobals())
  return async (data: unknown) => {
    // Before the first request `answer` does nothing, so calling it too early would lose the reply
    // and leave the request pending.
    await vi.waitFor(() => expect(fetch).toHaveBeenCalled())
    answer(data)
    // A reply that is ignored changes nothing that could be awaited, hence a fixed pause.
    await new Promise(done => setTimeout(done, 50))
  }
}
const field = (name: string) =>
  ({ id: 1, fieldName: name, name, fieldType: 'text', defType: 'system', display: 1 }) as const

test('a late contact is ignored if the order has a new customer', async () => {
  const answer = holdServer()
  const answers = shallowReactive<OrderFormAnswers>({ custome_id: 1, contact: '' })
  mount({
    render: () => h(ContactInput, { field: field('contact'), answers, fields: [field('custome_id')] }),
  })
  await userEvent.click(page.getByRole('button', { name: '选择联系人' }))
  answers.custome_id = 2
  await answer({ list: [{ id: 5, name: '李敏', mobile: '13922881044' }] })
  expect(answers.contact).toBe('')
})

test('a scanned serial number finds its line, even if another line was deleted meanwhile', async () => {
  const answer = holdServer()
  const lines = ref<ChosenProduct[]>([1, 2, 3].map(id => ({ id, name: `产品${id}`, num: 1 })))
  mount({
    render: () =>
      h(ProductLines, {
        field: field('select_goods_list'),
        recognised: true,
        modelValue: lines.value,
        'onUpdate:modelValue': now => (lines.value = now),
      }),
  })
  await userEvent.click(page.getByRole('button', { name: '扫码' }).nth(1))
  await vi.waitFor(() => expect(lines.value[1]!.product_code).toBe('SN7'))
  await userEvent.click(page.getByRole('button', { name: '删除产品1' }))
  await answer({ id: 9, name: '水泵' })
  // Deleting the first line moved the scanned one from index 1 to 0. A reply written to the old
  // index would have replaced 产品3.
  expect(lines.value.map(({ name }) => name)).toEqual(['水泵', '产品3'])
})
