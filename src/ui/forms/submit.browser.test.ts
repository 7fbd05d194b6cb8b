/*
 * Drives `useSubmit` through real clicks and page navigation, above all in the time between
 * sending a form and its answer. Most tests hold the server's reply in a promise that they settle
 * themselves, so they can leave, cover or reopen the form first. They then check how often `send`
 * ran and which page is current. Random ids and kinds give each test its own piece of work, so
 * that no draft or pending save of another test gets in the way.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { h, reactive } from 'vue'
import { mount } from '@/navigation/mount'
import { back, currentPage, open } from '@/navigation/stack'
import { closeTopOverlay } from '@/platform/system'
import { fetchWithLoading } from '@/ui/ask'
import { useRecord } from '@/ui/records/record'
import { showToast } from '@/ui/toast'
import { SAVED_BEFORE, useSubmit } from './submit'
import { useUnsaved } from './unsaved'

/** Opens a form and saves it. The test sends the server's answer. */
async function openForm(order_id = Math.random(), hasDraft = true) {
  void open('pages/order/order_reback', { order_id })
  // The page's query holds strings, so the number has to be converted before comparing.
  await vi.waitFor(() => expect(currentPage.value?.query.order_id).toBe(String(order_id)))
  let answer!: () => void
  // The reply stays pending until `answer` is called, and `answer` has no value before `send` has
  // run.
  const send = vi.fn(
    () =>
      new Promise<{ code: 1; msg: string; data: null }>(
        done => (answer = () => done({ code: 1, msg: '', data: null })),
      ),
  )
  const { leave } = mount({
    setup() {
      const work = ['receipt', 'order', order_id] as const
      const { submit } = useSubmit(hasDraft ? useUnsaved(work, {}) : work, { send })
      return () => h('button', { onClick: submit }, '提交')
    },
  })
  const tap = () => userEvent.click(page.getByRole('button', { name: '提交' }))
  await tap()
  // Besides checking the tap, this makes sure that `answer` is assigned, since the returned object
  // copies its value at that moment.
  await vi.waitFor(() => expect(send).toHaveBeenCalledOnce())
  return { form: currentPage.value!, order_id, answer, tap, send, leave }
}

/**
 * A fixed wait is needed to show that nothing happens: polling for an unchanged page would succeed
 * at once, before the form had a chance to close.
 */
const moment = () => new Promise(passed => setTimeout(passed, 1700))

test('a form saved while covered by another page stays busy, and closes when the user returns', async () => {
  const { form, answer, tap, send } = await openForm()
  void open('pages/order/order_sign')
  await vi.waitFor(() => expect(currentPage.value?.route).toBe('pages/order/order_sign'))
  answer()
  await moment()
  expect(currentPage.value?.route).toBe('pages/order/order_sign')
  // The save has already succeeded, but its form is still open beneath the other page. A second
  // tap must not send it again, so the count stays at one.
  await tap()
  expect(send).toHaveBeenCalledOnce()
  await back()
  await vi.waitFor(() => expect(currentPage.value).not.toBe(form))
})

test('a late save reply closes no other page', async () => {
  const { form, answer } = await openForm()
  await back()
  void open('pages/order/order_leave_message', { order_id: 1 })
  await vi.waitFor(() => expect(currentPage.value?.route).toBe('pages/order/order_leave_message'))
  answer()
  await moment()
  expect(currentPage.value?.route).toBe('pages/order/order_leave_message')
  expect(currentPage.value).not.toBe(form)
})

test.each([
  ['with a draft, after asking the user', true],
  ['without a draft', false],
])('a form that was left and reopened during a save is sent after its answer: %s', async (_, hasDraft) => {
  const first = await openForm(undefined, hasDraft)
  first.leave()
  await back()
  // Not awaited, because `openForm` itself waits for its `send`, which can only run after the
  // first answer and another tap. Awaiting it here would time out.
  const again = openForm(first.order_id, hasDraft)
  await expect.element(page.getByText('上次提交还在处理中，请稍后再提交')).toBeVisible()
  first.answer()
  await new Promise(passed => setTimeout(passed, 100))
  await userEvent.click(page.getByRole('button', { name: '提交' }))
  if (hasDraft) {
    await expect.element(page.getByText(SAVED_BEFORE)).toBeVisible()
    await userEvent.click(page.getByRole('button', { name: '确认' }))
  }
  // This is the reopened form's own `send`, so one call means that its tap during the first save
  // sent nothing.
  const { send } = await again
  expect(send).toHaveBeenCalledOnce()
})

test('a second new record is saved without a question after a late reply to the first', async () => {
  const kind = `customer ${Math.random()}`
  // Keeps one reply function per call, so that the first save can be answered after the second
  // form has been filled in.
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
  // The late reply belongs to '城南医院', but arrives when '滨江商场' is already typed under the same kind
  // of work.
  answers[0]!()
  await pause()
  await tap()
  // Nothing is confirmed after the last tap, so a question to the user would leave the count at
  // one and fail the test.
  await vi.waitFor(() => expect(send).toHaveBeenCalledTimes(2))
})

test('a form reloads its record after a refusal', async () => {
  let left = 20
  const send = async () => {
    // The stock changes during the refused save, so only a new run of the record's loader can turn
    // 20 into 15.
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
  // The button's name contains the loaded number, so the click also waits for the first load to
  // finish.
  await userEvent.click(page.getByRole('button', { name: '待出库 20' }))
  await expect.element(page.getByRole('button', { name: '待出库 15' })).toBeVisible()
  await expect.element(page.getByText('库存不足')).toBeVisible()
})

test.each([
  ['the phone', () => closeTopOverlay() || back()],
  ['the browser', () => history.back()],
])('going back with %s while a form closes by itself closes no other page', async (_, goBack) => {
  void open('pages/order/order_detail', { order_id: Math.random() })
  await vi.waitFor(() => expect(currentPage.value?.route).toBe('pages/order/order_detail'))
  const detail = currentPage.value
  const { form, answer } = await openForm()
  answer()
  // Polls every 20 ms so that going back follows as closely as possible on the form closing by
  // itself, which is when the two could add up to two steps.
  await vi.waitFor(() => expect(currentPage.value).not.toBe(form), { timeout: 3000, interval: 20 })
  goBack()
  await new Promise(passed => setTimeout(passed, 300))
  // Compares the page object and not its route, so another page with the same route wouldn't pass.
  expect(currentPage.value).toBe(detail)
})

test('a form is not sent while the data of a choice loads, even if a message has replaced the loading toast', async () => {
  const send = vi.fn(() => Promise.resolve({ code: 0, msg: '', data: null }))
  mount({
    setup() {
      const { submit } = useSubmit(['receipt', 'order', Math.random()], { send })
      return () => h('button', { onClick: submit }, '提交')
    },
  })
  const tap = () => userEvent.click(page.getByRole('button', { name: '提交' }))
  let arrive!: () => void
  const loading = fetchWithLoading(() => new Promise<void>(done => (arrive = done)))
  // The message takes the place of the loading toast while the request is still pending, so what
  // is on screen no longer tells whether something is loading.
  showToast('上传成功')
  await tap()
  await expect.element(page.getByText('加载中，请稍候')).toBeVisible()
  expect(send).not.toHaveBeenCalled()
  arrive()
  // The load has to be finished before the next tap, or that tap would be refused as well.
  await loading
  await tap()
  await vi.waitFor(() => expect(send).toHaveBeenCalledOnce())
})
