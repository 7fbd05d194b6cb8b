/*
 * Runs the demo server in memory and checks prepaid orders end to end. One helper sends each
 * request with the current token, so the login must come first. The test then compares the number
 * of orders before and after three payment requests: a refused one, one that creates an order and
 * one that changes it.
 */
import { expect, test } from 'vitest'
import type { OrderItem } from '../../src/api/endpoints/order'
import type { Order } from '../../src/api/endpoints/order_detail'
import { createDemo } from '../server.ts'

test('a prepaid order is created only once, and a second payment request updates it', () => {
  const demo = createDemo()
  // The helper reads this variable at each call, so requests after the login carry the new token.
  let token = ''
  const call = <Data>(path: string, params: object) => {
    const { code, data, msg } = demo.answer({ path: `api/${path}`, params: { ...params }, token })
    return { code, msg, data: data as Data }
  }
  token = call<{ token: string }>('repair_app/login/login', { username: 'diaodu', password: 'demo1234' }).data.token
  const count = () => call<{ list: OrderItem[] }>('repair_app/order/order_list', { pageSize: 1000 }).data.list.length
  const before = count()

  const qizhi = { field: 'qizhi', field_name: '', field_type: 'datetimerange', field_val: ['2026-01-01', '2026-01-02'] }
  const order_data = {
    type: 4,
    custome_id: 1,
    contact: '李敏',
    mobile: '13922881044',
    address: '天河区',
    trouble_des: '值守',
    equip_list: [{ id: 100, days: 3, fee_title: '中级工程师', price: '480' }],
    more: [qizhi],
    spare_list: [],
    p_list: [],
  }
  const pay = (more: object) =>
    call<{ order_id: number }>('pay/pre_pay/order_pre_price_pay', {
      order_data,
      pre_pay_price: 1440,
      pay_type_val: 1,
      pay_type: '',
      pay_proof: [],
      ...more,
    })
  // The price must match the equipment lines: 3 days at 480 make 1440, so 1 is refused.
  expect(pay({ pre_pay_price: 1 }).msg).toContain('收费标准')
  const { order_id } = pay({}).data
  expect(pay({ order_id, order_data: { ...order_data, contact: '王工' } }).data.order_id).toBe(order_id)
  // Exactly one more, so neither the refused request nor the update added an order.
  expect(count()).toBe(before + 1)
  expect(call<Order>('repair/repair_order_show/detail', { id: order_id }).data).toMatchObject({
    contact: '王工',
    total_price: 1440,
    equip_list: [{ equip_id: 100, days: 3, price: '480' }],
  })
})
