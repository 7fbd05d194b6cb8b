import { page, userEvent } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { h, reactive } from 'vue'
import { mount } from '@/navigation/mount'
import { back, currentPage, open } from '@/navigation/stack'
import { closeTop } from '@/platform/system'
import { useRecord } from '@/ui/records/record'
import { useSubmit } from './submit'
import { useUnsaved } from './unsaved'

/** A form whose save is answered when the test says so. It may keep what is entered, or not. */
async function openForm(order_id = Math.random(), keeps = true) {
  void open('pages/order/order_reback', { order_id })
  await vi.waitFor(() => expect(currentPage.value?.query.order_id).toBe(String(order_id)))
  let answer!: () => void
  const send = vi.fn(
    () =>
      new Promise<{ code: 1; msg: string; data: null }>(
        done => (answer = () => done({ code: 1, msg: '', data: null })),
      ),
  )
  const { leave } = mount({
    setup() {
      const work = ['receipt', 'order', order_id] as const
      const { submit } = useSubmit(keeps ? useUnsaved(work, {}) : work, { send })
      return () => h('button', { onClick: submit }, '提交')
    },
  })
  const tap = () => userEvent.click(page.getByRole('button', { name: '提交' }))
  await tap()
  await vi.waitFor(() => expect(send).toHaveBeenCalledOnce())
  return { form: currentPage.value!, order_id, answer, tap, send, leave }
}

const moment = () => new Promise(passed => setTimeout(passed, 1700))

test('a form that is covered when its save is answered stays busy, and closes when its user is back', async () => {
  const { form, answer, tap, send } = await openForm()
  void open('pages/order/order_sign')
  await vi.waitFor(() => expect(currentPage.value?.route).toBe('pages/order/order_sign'))
  answer()
  await moment()
  expect(currentPage.value?.route).toBe('pages/order/order_sign')
  await tap()
  expect(send).toHaveBeenCalledOnce()
  await back()
  await vi.waitFor(() => expect(currentPage.value).not.toBe(form))
})

test('a save that is answered after its form was left closes nothing else', async () => {
  const { form, answer } = await openForm()
  await back()
  void open('pages/order/order_leave_message', { order_id: 1 })
  await vi.waitFor(() => expect(currentPage.value?.route).toBe('pages/order/order_leave_message'))
  answer()
  await moment()
  expect(currentPage.value?.route).toBe('pages/order/order_leave_message')
  expect(currentPage.value).not.toBe(form)
})

test('what an earlier visit has saved after all is asked about before it is saved again', async () => {
  const first = await openForm()
  first.leave()
  await back()
  const again = openForm(first.order_id)
  await expect.element(page.getByText(/上次提交的结果未知/)).toBeVisible()
  first.answer()
  await new Promise(passed => setTimeout(passed, 100))
  await userEvent.click(page.getByRole('button', { name: '确认' }))
  await expect.element(page.getByText('刚才已提交成功，无需重复提交')).toBeVisible()
  await userEvent.click(page.getByRole('button', { name: '提交' }))
  await userEvent.click(page.getByRole('button', { name: '确认' }))
  const { send } = await again
  expect(send).toHaveBeenCalledOnce()
})

test('another choice is sent after the late answer to the first one, where a form keeps nothing of them', async () => {
  const first = await openForm(undefined, false)
  first.leave()
  await back()
  const again = openForm(first.order_id, false)
  await expect.element(page.getByText(/上次提交的结果未知/)).toBeVisible()
  first.answer()
  await new Promise(passed => setTimeout(passed, 100))
  await userEvent.click(page.getByRole('button', { name: '确认' }))
  const { send } = await again
  expect(send).toHaveBeenCalledOnce()
})

test('another new record is saved without a question, though the first one was answered late', async () => {
  const kind = `customer ${Math.random()}`
  const answers: (() => void)[] = []
  const send = vi.fn(
    () =>
      new Promise<{ code: 1; msg: string; data: null }>(done =>
        answers.push(() => done({ code: 1, msg: '', data: null })),
      ),
  )
  function openNew() {
    const customer = reactive({ name: '' })
    const { leave } = mount({
      setup() {
        const { submit } = useSubmit(useUnsaved([kind], customer), { send, done: () => {} })
        return () => h('button', { onClick: submit }, '新增')
      },
    })
    return { customer, leave }
  }
  const pause = () => new Promise(passed => setTimeout(passed, 400))
  const tap = () => userEvent.click(page.getByRole('button', { name: '新增' }))
  const first = openNew()
  await pause()
  first.customer.name = '城南医院'
  await tap()
  await vi.waitFor(() => expect(send).toHaveBeenCalledOnce())
  first.leave()

  const second = openNew()
  await userEvent.click(page.getByRole('button', { name: '重新填写' }))
  await pause()
  second.customer.name = '滨江商场'
  answers[0]!()
  await pause()
  await tap()
  await vi.waitFor(() => expect(send).toHaveBeenCalledTimes(2))
})

test('after a refusal a form shows its record as it is now', async () => {
  let left = 20
  const send = async () => {
    left = 15
    return { code: 0, msg: '库存不足', data: null }
  }
  mount({
    setup() {
      const record = useRecord(async () => ({ code: 1, msg: '', data: left }))
      const { submit } = useSubmit(['issue', Math.random()], { send })
      return () => h('button', { onClick: submit }, `待出库 ${record.data}`)
    },
  })
  await userEvent.click(page.getByRole('button', { name: '待出库 20' }))
  await expect.element(page.getByRole('button', { name: '待出库 15' })).toBeVisible()
  await expect.element(page.getByText('库存不足')).toBeVisible()
})

test.each([
  ['the phone', () => closeTop() || back()],
  ['the browser', () => history.back()],
])('who goes back by %s just when a form closes by itself closes no other page', async (_, goBack) => {
  void open('pages/order/order_detail', { order_id: Math.random() })
  await vi.waitFor(() => expect(currentPage.value?.route).toBe('pages/order/order_detail'))
  const detail = currentPage.value
  const { form, answer } = await openForm()
  answer()
  await vi.waitFor(() => expect(currentPage.value).not.toBe(form), { timeout: 3000, interval: 20 })
  await goBack()
  await new Promise(passed => setTimeout(passed, 300))
  expect(currentPage.value).toBe(detail)
})
