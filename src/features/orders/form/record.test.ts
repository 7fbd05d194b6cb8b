import { expect, test } from 'vitest'
import type { Order } from '@/api/endpoints/order_detail'
import { mayBeReworked } from '../detail/rework'
import { sumOf } from './money'
import { isPrepaid, orderAnswers } from './record'

test('forms accept an order whose empty lists are null', () => {
  const lists = [
    'more',
    'gzlx_id',
    'gzlx_name',
    'tags_list',
    'spare_detail',
    'order_detail',
    'product_list',
    'equip_list',
  ]
  const order = { id: 1, rework_order_list: null, gdlx: { order_basics_set: { is_open_rework: 1 } } }
  const received = { ...order, ...Object.fromEntries(lists.map(name => [name, null])) } as unknown as Order

  const nothing = { gzlx_id: [], tags_list: [], spare_list: [], p_list: [], select_goods_list: [], equipment_id: [] }
  expect(orderAnswers(received)).toMatchObject(nothing)
  expect(mayBeReworked(received)).toBe(true)
  expect(isPrepaid({ order_process: null as never })).toBe(false)
})

test('forms accept an order whose lines have no quantities', () => {
  const lines = [{ price: 10 }]
  const order = { spare_detail: lines, order_detail: lines, product_list: lines } as unknown as Order
  const { spare_list, p_list, select_goods_list } = orderAnswers(order)
  expect(sumOf(spare_list, p_list)).toBe('0.00')
  expect(select_goods_list).toHaveLength(1)
})
