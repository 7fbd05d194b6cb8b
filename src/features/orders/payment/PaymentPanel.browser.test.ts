import { page, userEvent } from 'vitest/browser'
import { beforeAll, expect, test, vi } from 'vitest'
import { login } from '@/api/endpoints/login'
import type { Id } from '@/api/id'
import type { Reply } from '@/api/request'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import PaymentPanel, { type Payment } from './PaymentPanel.vue'

const latest = vi.hoisted(() => ({ answer: { code: 1, msg: '', data: { pay_status: 0 } } as unknown }))
vi.mock('@/api/endpoints/pay', () => ({ order_pay_status: async () => latest.answer }))
beforeAll(async () => {
  stored.user_token = (await login({ username: 'wang', password: 'demo1234' })).data.token
})

/** The page that takes the money for a new order, opened anew each time. */
function openPayment(attempt: string, answer: Promise<Reply>) {
  const pay = vi.fn<(payment: Payment, order_id?: Id) => Promise<Reply>>(() => answer)
  const paid = vi.fn()
  const { leave } = mount(PaymentPanel, {
    price: 600,
    check: () => undefined,
    pay,
    work: ['new order', attempt],
    about: ['new order', attempt],
    paid,
  })
  return { pay, paid, leave }
}
const submit = () => userEvent.click(page.getByRole('button', { name: '提交' }))
const code = { code: 1, msg: '', data: { url: 'weixin://1', pay_order_sn: 'P1', order_id: 96 } }
const unheard = '没有收到服务器的答复，可能已经提交成功，请先核对'

test('whoever comes back pays for the same order, and not at all while nobody knows what became of it', async () => {
  latest.answer = { code: 1, msg: '', data: { pay_status: 0 } }
  const first = openPayment('a', Promise.resolve(code))
  await submit()
  await expect.element(page.getByText('微信扫码支付')).toBeVisible()
  first.leave()

  latest.answer = { code: 0, msg: '', data: undefined }
  const again = openPayment('a', Promise.resolve(code))
  await submit()
  await expect.element(page.getByText(unheard)).toBeVisible()
  expect(again.pay).not.toHaveBeenCalled()

  latest.answer = { code: 1, msg: '', data: { pay_status: 0 } }
  await submit()
  await userEvent.click(page.getByRole('button', { name: '确认' }))
  await vi.waitFor(() => expect(again.pay).toHaveBeenCalledWith(expect.anything(), 96))
  latest.answer = { code: 1, msg: '', data: { pay_status: 1 } }
  await vi.waitFor(() => expect(again.paid).toHaveBeenCalledOnce())
})

test('a payment that was left on its way is asked about before another one, and its order is told all the same', async () => {
  latest.answer = { code: 1, msg: '', data: { pay_status: 0 } }
  let arrive!: (reply: Reply) => void
  const first = openPayment('b', new Promise(done => (arrive = done)))
  await submit()
  await vi.waitFor(() => expect(first.pay).toHaveBeenCalledOnce())
  first.leave()

  const again = openPayment('b', Promise.resolve(code))
  await submit()
  await userEvent.click(page.getByRole('button', { name: '取消' }))
  expect(again.pay).not.toHaveBeenCalled()
  arrive({ code: 1, msg: '支付成功', data: null })
  await vi.waitFor(() => expect(first.paid).toHaveBeenCalledOnce())
  await submit()
  await expect.element(page.getByText(/刚才提交的内容已经保存成功/)).toBeVisible()
  expect(again.pay).not.toHaveBeenCalled()
})
