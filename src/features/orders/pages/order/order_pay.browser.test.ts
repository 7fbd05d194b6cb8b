import { page, userEvent } from 'vitest/browser'
import { beforeEach, expect, test, vi } from 'vitest'
import { login } from '@/api/endpoints/login'
import { order_detail } from '@/api/endpoints/order_detail'
import { order_pay } from '@/api/endpoints/pay'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import { reloadCurrentPage } from '@/navigation/stack'
import { endWork, isBegun } from '@/ui/work'
import OrderPay from './order_pay.vue'

vi.mock('@/api/endpoints/order_detail', { spy: true })
const answers = vi.hoisted(() => ({ areLost: false }))
vi.mock('@/api/endpoints/pay', async original => {
  const actual = await original<typeof import('@/api/endpoints/pay')>()
  const order_pay: typeof actual.order_pay = async payment => {
    const reply = await actual.order_pay(payment)
    return answers.areLost ? { code: 0, msg: '', data: undefined as never, unanswered: true } : reply
  }
  return { ...actual, order_pay }
})

const order_id = '100'
beforeEach(async () => {
  answers.areLost = false
  stored.user_token = (await login({ username: 'wang', password: 'demo1234' })).data.token
  await endWork(['payment', 'order', order_id])
})

const amount = page.getByPlaceholder('请输入支付金额')
const remaining = async () => Number((await order_detail({ id: order_id })).data.remaining_pay_amount)
const submit = () => userEvent.click(page.getByRole('button', { name: '提交' }))
const payInCash = (price: number) =>
  order_pay({ order_id, price, pay_type_val: 2, pay_type: '现金', pay_proof: [], pay_img: '', is_again_pay: 0 })

test('a payment draft is offered again, with a warning if its reply was lost', async () => {
  const before = await remaining()
  const first = mount(OrderPay, { order_id })
  await userEvent.fill(amount, '20')
  await userEvent.click(page.getByRole('radio', { name: '其他支付' }))
  first.leave()

  const second = mount(OrderPay, { order_id })
  await expect.element(page.getByText(/尚未提交/)).toBeVisible()
  await userEvent.click(page.getByRole('button', { name: '继续填写' }))
  await expect.element(amount).toHaveValue('20')
  await expect.element(page.getByRole('radio', { name: '其他支付' })).toBeVisible()
  answers.areLost = true
  await submit()
  await expect.element(page.getByText(`￥${(before - 20).toFixed(2)}`)).toBeVisible()
  second.leave()

  mount(OrderPay, { order_id })
  await expect.element(page.getByText(/的提交可能已经成功/)).toBeVisible()
  await userEvent.click(page.getByRole('button', { name: '重新填写' }))
  await expect.element(amount).toHaveValue(String(before - 20))
})

test('switching the payment method alone saves no draft', async () => {
  const first = mount(OrderPay, { order_id })
  await userEvent.click(page.getByRole('radio', { name: '其他支付' }))
  await userEvent.click(page.getByRole('tab', { name: '月结' }))
  first.leave()
  expect(await isBegun(['payment', 'order', order_id])).toBe(false)
})

test('an untouched amount follows what is left to pay', async () => {
  const before = await remaining()
  mount(OrderPay, { order_id })
  await expect.element(amount).toHaveValue(String(before))
  await payInCash(30)
  await submit()
  await expect.element(page.getByText('支付金额不得大于剩余需要支付金额')).toBeVisible()
  await expect.element(amount).toHaveValue(String(before - 30))
})

test('nothing is paid while the remaining amount reloads', async () => {
  mount(OrderPay, { order_id })
  await expect.element(page.getByRole('radio', { name: '在线支付' })).toBeVisible()
  vi.mocked(order_detail).mockReturnValueOnce(new Promise(() => {}))
  reloadCurrentPage()
  await submit()
  await expect.element(page.getByText('订单加载中，请稍后再试')).toBeVisible()
})

test('a free order is paid with 0, not with an empty or negative amount', async () => {
  stored.user_token = (await login({ username: 'admin', password: 'demo1234' })).data.token
  mount(OrderPay, { order_id: '142' })
  await expect.element(amount).toHaveValue('0')
  await userEvent.click(page.getByRole('radio', { name: '其他支付' }))
  for (const wrong of ['', '-1']) {
    await userEvent.fill(amount, wrong)
    await submit()
    await expect.element(page.getByText('请输入支付金额')).toBeVisible()
  }
  await userEvent.fill(amount, '0')
  await submit()
  await expect.poll(async () => (await order_detail({ id: 142 })).data.is_pay).toBe(1)
})
