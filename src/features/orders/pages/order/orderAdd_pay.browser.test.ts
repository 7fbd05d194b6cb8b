import { page, userEvent } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { login } from '@/api/endpoints/login'
import { add_order_pay } from '@/api/endpoints/order'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import { back, currentPage } from '@/navigation/stack'
import OrderAddPay from './orderAdd_pay.vue'
import { usePrepayment } from './prepayment'

type Form = Parameters<typeof usePrepayment>[0]

vi.mock('@/api/endpoints/order', async original => ({
  ...(await original<typeof import('@/api/endpoints/order')>()),
  add_order_pay: vi.fn(async () => ({
    code: 1,
    msg: '',
    data: { url: 'weixin://1', pay_order_sn: 'P1', order_id: 96 },
  })),
}))
vi.mock('@/api/endpoints/pay', () => ({
  order_pay_status: async () => ({ code: 1, msg: '', data: { pay_status: 0 } }),
}))

const fee = { title: '中级工程师', content: '480' }
const machine = { id: 100, name: '中央空调', days: 2, fee }

/** Opens and closes a payment code, and returns the `order_id` sent. */
async function payFor(customer: object, answers: object) {
  Object.assign(answers, customer)
  const form = { answers, work: ['new order', 4], check: () => undefined } as unknown as Form
  const { leave: leaveForm } = mount({ setup: () => (usePrepayment(form, () => ({ ...customer }))(), () => null) })
  await vi.waitFor(() => expect(currentPage.value?.given).toMatchObject({ post_data: customer }))
  const { leave } = mount(OrderAddPay)
  await expect.element(page.getByRole('radio', { name: '在线支付' })).toBeVisible()
  await userEvent.click(page.getByRole('button', { name: '提交' }))
  await expect.element(page.getByText('微信扫码支付')).toBeVisible()
  leave()
  leaveForm()
  await back()
  return vi.mocked(add_order_pay).mock.lastCall![0].order_id
}

test('a draft reused for another customer creates a new order', async () => {
  stored.user_token = (await login({ username: 'diaodu', password: 'demo1234' })).data.token
  const draft = { equipment_id: [machine] }
  expect(await payFor({ custome_id: 1 }, draft)).toBeUndefined()
  expect(await payFor({ custome_id: 2 }, draft)).toBeUndefined()
  expect(await payFor({ custome_id: 1 }, draft)).toBe(96)
  expect(await payFor({ custome_id: 0, mobile: '13922881044' }, draft)).toBeUndefined()
})
