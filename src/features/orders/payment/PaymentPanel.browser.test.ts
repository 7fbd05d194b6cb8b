/*
 * Checks that an order is not paid twice, even when replies come late, the page is left, or the
 * state of a code cannot be loaded. Each test mounts the panel with a `pay` function whose reply
 * it controls, and sets `latest.answer` to decide what the server says about an existing code.
 * Mounting again with the same work and attempt stands for a user who returns to the same payment.
 * The attempt letters differ between tests, so that saved payments do not mix.
 */
import { page, userEvent } from 'vitest/browser'
import { beforeAll, expect, test, vi } from 'vitest'
import { login } from '@/api/endpoints/login'
import type { Id } from '@/api/id'
import type { Reply } from '@/api/request'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import { back, currentPage, open } from '@/navigation/stack'
import { pickImages } from '@/platform/camera'
import { closeTopOverlay } from '@/platform/system'
import { useUnsaved } from '@/ui/forms/unsaved'
import { nameOf, recall, remember } from '@/ui/work'
import PaymentPanel, { type Payment } from './PaymentPanel.vue'

/**
 * vi.mock is moved above the imports, so a value used by its factory has to be hoisted, too. The
 * mock reads `answer` at each call, which lets a test change the state of a code midway; the last
 * value carries over to the next test.
 */
const latest = vi.hoisted(() => ({ answer: { code: 1, msg: '', data: { pay_status: 0 } } as unknown }))
vi.mock('@/api/endpoints/pay', () => ({ order_pay_status: async () => latest.answer }))
vi.mock('@/platform/camera')
beforeAll(async () => {
  stored.user_token = (await login({ username: 'wang', password: 'demo1234' })).data.token
})

/** Opens a new payment page for a new order, above the order's form. */
function openPayment(attempt: string, answer: Promise<Reply>) {
  // The form below saves its draft under the same work as the payment above it.
  mount({ setup: () => (useUnsaved(['new order', attempt], {}), () => null) })
  // Every call gets the same promise, so one that is still pending holds up each call.
  const pay = vi.fn<(payment: Payment, order_id?: Id) => Promise<Reply>>(() => answer)
  const paid = vi.fn()
  const { leave } = mount(PaymentPanel, {
    price: 600,
    check: () => undefined,
    pay,
    work: ['new order', attempt],
    attempt: ['attempt', attempt],
    paid,
  })
  return { pay, paid, leave }
}
async function submit() {
  // Until the payment methods have loaded, none is chosen.
  await expect.element(page.getByRole('radio', { name: '在线支付' })).toBeVisible()
  await userEvent.click(page.getByRole('button', { name: '提交' }))
}
/**
 * An accepted reply with a code to scan. Its order id 96 shows up again as the second argument of
 * `pay` when a later attempt pays for the same order.
 */
const code = { code: 1, msg: '', data: { url: 'weixin://1', pay_order_sn: 'P1', order_id: 96 } }
const refused = Promise.resolve({ code: 0, msg: '订单已支付', data: null })
const unknown = '暂时无法确认客户是否已扫码付款'

test('a late payment reply closes no newer payment, and keeps the draft of the next user', async () => {
  const work = ['payment', 'order', 7] as const
  // Each call of `pay` replaces this function, so it always answers the latest one.
  let arrive!: (reply: Reply) => void
  const pay = vi.fn(() => new Promise<Reply>(done => (arrive = done)))
  async function visit() {
    void open('pages/order/order_pay', { order_id: 7 })
    await vi.waitFor(() => expect(currentPage.value?.route).toBe('pages/order/order_pay'))
    return mount(PaymentPanel, { price: 20, order_id: 7, check: () => undefined, pay, work })
  }
  const first = await visit()
  await submit()
  await vi.waitFor(() => expect(pay).toHaveBeenCalledOnce())
  // Leaves while the reply is still pending; the second visit then shows the same order.
  first.leave()
  await back()
  await visit()
  const second = currentPage.value
  await userEvent.click(page.getByRole('radio', { name: '其他支付' }))
  arrive({ code: 1, msg: '支付成功', data: null })
  // Gives the late success time to close a page, which must not be the newer one.
  await new Promise(passed => setTimeout(passed, 1200))
  expect(currentPage.value).toBe(second)

  await submit()
  await vi.waitFor(() => expect(pay).toHaveBeenCalledTimes(2))
  // Another user signs in while the second payment is pending. The name of the draft is computed
  // after this change.
  stored.user = { ...stored.user!, id: 99 }
  await remember(nameOf(work), { values: { typed: '33' } })
  arrive({ code: 1, msg: '', data: { url: 'weixin://2' } })
  // Once the code is visible, the late reply has been handled, so the draft is checked at the
  // right moment.
  await expect.element(page.getByText('微信扫码支付')).toBeVisible()
  expect((await recall(nameOf(work)))?.values).toEqual({ typed: '33' })
})

test('cash can be paid while the state of a code is unknown', async () => {
  latest.answer = { code: 1, msg: '', data: { pay_status: 0 } }
  const first = openPayment('c', Promise.resolve(code))
  await submit()
  await expect.element(page.getByText('微信扫码支付')).toBeVisible()
  first.leave()

  // The same attempt again, so the code saved by the first panel is found.
  const { pay } = openPayment('c', refused)
  await userEvent.click(page.getByRole('radio', { name: '其他支付' }))
  // A reply whose data is undefined counts as 'unknown' in `checkCode`, unlike a `pay_status` of
  // 0, which means the code is still open.
  latest.answer = { code: 0, msg: '', data: undefined }
  await submit()
  await userEvent.click(page.getByRole('button', { name: '确认' }))
  // The cash goes to order 96 from the saved code and does not create a second order.
  await vi.waitFor(() => expect(pay).toHaveBeenCalledWith(expect.objectContaining({ pay_type: '现金' }), 96))
})

test('if a closed code for a part turns out to be paid, the rest can still be paid', async () => {
  latest.answer = { code: 1, msg: '', data: { pay_status: 0 } }
  const pay = vi.fn<(payment: Payment, order_id?: Id) => Promise<Reply>>(async () => code)
  const work = ['payment', 'order', 8]
  // A part of 320 out of 640 is paid, so another 320 stays due afterwards.
  mount(PaymentPanel, { price: 320, due: 640, order_id: 8, check: () => undefined, pay, work })
  await submit()
  await expect.element(page.getByText('微信扫码支付')).toBeVisible()
  // The code is closed before it turns out to be paid, so only the next submission notices it.
  closeTopOverlay()
  latest.answer = { code: 1, msg: '', data: { pay_status: 1 } }
  await userEvent.click(page.getByRole('radio', { name: '其他支付' }))
  await submit()
  await expect.element(page.getByText('订单成功支付 320.00 元，请核对剩余金额后再次提交')).toBeVisible()
  // This one call created the code. The submission in cash was stopped, since the amount due has
  // changed.
  expect(pay).toHaveBeenCalledOnce()
  await submit()
  await vi.waitFor(() => expect(pay).toHaveBeenLastCalledWith(expect.objectContaining({ pay_type: '现金' }), undefined))
})

test('a payment proof keeps uploading while the user looks at another method', async () => {
  const { pay } = openPayment('d', refused)
  vi.mocked(pickImages).mockResolvedValue([new File(['a'], 'a.png', { type: 'image/png' })])
  await userEvent.click(page.getByRole('radio', { name: '其他支付' }))
  await userEvent.click(page.getByRole('tab', { name: '银行转账' }))
  await userEvent.click(page.getByRole('button', { name: '添加照片' }))
  // Switching the tab during the upload must neither cancel it nor lose its result.
  await userEvent.click(page.getByRole('tab', { name: '现金' }))
  await expect.element(page.getByText('上传成功')).toBeVisible()
  await userEvent.click(page.getByRole('tab', { name: '银行转账' }))
  await submit()
  // Exactly one address, so the proof is attached once.
  const pay_proof = [expect.stringContaining('a.png')]
  await vi.waitFor(() => expect(pay).toHaveBeenCalledWith(expect.objectContaining({ pay_proof }), undefined))
})

test('a resumed payment is for the same order, and gets no new code while the first is unknown', async () => {
  latest.answer = { code: 1, msg: '', data: { pay_status: 0 } }
  const first = openPayment('a', Promise.resolve(code))
  await submit()
  await expect.element(page.getByText('微信扫码支付')).toBeVisible()
  first.leave()

  // The first code may have been paid, so a new one could charge the customer twice.
  latest.answer = { code: 0, msg: '', data: undefined }
  const again = openPayment('a', Promise.resolve(code))
  await submit()
  await expect.element(page.getByText(unknown)).toBeVisible()
  expect(again.pay).not.toHaveBeenCalled()

  // The code is now known to be unpaid, and a new one may be requested for order 96.
  latest.answer = { code: 1, msg: '', data: { pay_status: 0 } }
  await submit()
  await vi.waitFor(() => expect(again.pay).toHaveBeenCalledWith(expect.anything(), 96))
  // A later check of the shown code finds it paid and reports that once.
  latest.answer = { code: 1, msg: '', data: { pay_status: 1 } }
  await vi.waitFor(() => expect(again.paid).toHaveBeenCalledOnce())
})

test('an order paid meanwhile is not paid again, and the user is asked to check later changes', async () => {
  latest.answer = { code: 1, msg: '', data: { pay_status: 1 } }
  // Stands for a code saved before a restart. The price is saved along with it, so that the
  // message can name the amount of 600.
  await remember(nameOf(['attempt', 'e']), { reply: { ...code.data, price: 600 } })
  const { pay } = openPayment('e', refused)
  await submit()
  await expect.element(page.getByText('订单成功支付 600.00 元，如后来改过内容，请核对订单')).toBeVisible()
  expect(pay).not.toHaveBeenCalled()
})

test('a new payment waits while one is pending, and the pending one still reports its result', async () => {
  latest.answer = { code: 1, msg: '', data: { pay_status: 0 } }
  let arrive!: (reply: Reply) => void
  // The reply is held back until `arrive` is called, long after the first panel has been left.
  const first = openPayment('b', new Promise(done => (arrive = done)))
  await submit()
  await vi.waitFor(() => expect(first.pay).toHaveBeenCalledOnce())
  first.leave()

  const again = openPayment('b', Promise.resolve(code))
  await submit()
  await expect.element(page.getByText('上次提交还在处理中，请稍后再提交')).toBeVisible()
  expect(again.pay).not.toHaveBeenCalled()
  // Until a tap at the same place counts again: the late reply soon closes the page.
  await new Promise(passed => setTimeout(passed, 400))
  arrive({ code: 1, msg: '支付成功', data: null })
  // The panel that started the payment reports it, although it is no longer shown.
  await vi.waitFor(() => expect(first.paid).toHaveBeenCalledOnce())
  await submit()
  await expect.element(page.getByText(/上次提交的内容已经保存成功/)).toBeVisible()
  // The second panel learns of the success and refuses to pay for the same content again.
  expect(again.pay).not.toHaveBeenCalled()
})
