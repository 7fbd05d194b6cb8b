import { page, userEvent } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { login } from '@/api/endpoints/login'
import { add_order_pay } from '@/api/endpoints/order'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import { back, currentPage, open } from '@/navigation/stack'
import OrderAddPay from './orderAdd_pay.vue'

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

/** Pays by a code that is closed again, and gives the order that was paid for. */
async function payFor(customer: object) {
  const post_data = { ...customer, equip_list: [{ id: 100, days: 2, fee_title: '中级工程师', price: '480' }] }
  const given = { post_data, work: ['new order', 4] as const, payment: 'one draft', paid: () => {} }
  void open('pages/order/orderAdd_pay', {}, given)
  await vi.waitFor(() => expect(currentPage.value?.given).toMatchObject({ post_data }))
  const { leave } = mount(OrderAddPay)
  await userEvent.click(page.getByRole('button', { name: '提交' }))
  await expect.element(page.getByText('微信扫码支付')).toBeVisible()
  leave()
  await back()
  return vi.mocked(add_order_pay).mock.lastCall![0].order_id
}

test('a draft that is taken up for the next customer makes an order of its own', async () => {
  stored.user_token = (await login({ username: 'diaodu', password: 'demo1234' })).data.token
  expect(await payFor({ custome_id: 1 })).toBeUndefined()
  expect(await payFor({ custome_id: 2 })).toBeUndefined()
  expect(await payFor({ custome_id: 1 })).toBe(96)
  expect(await payFor({ custome_id: 0, mobile: '13922881044' })).toBeUndefined()
})
