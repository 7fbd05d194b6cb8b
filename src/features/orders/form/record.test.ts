/*
 * Checks that orders and order types with absent lists or quantities can still be turned into what
 * the forms need.
 */
import { expect, test } from 'vitest'
import type { OrderTypeDetail } from '@/api/endpoints/order'
import type { Order } from '@/api/endpoints/order_detail'
import { mayBeReworked } from '../detail/rework'
import { sumOf } from './money'
import { isPrepaid, orderAnswers } from './record'

test('forms accept an order without lists', () => {
  const order = { id: 1, gdlx: { order_basics_set: { is_open_rework: 1 } } } as Order
  // Absent lists have to become empty ones, not undefined.
  const nothing = { gzlx_id: [], tags_list: [], spare_list: [], p_list: [], select_goods_list: [], equipment_id: [] }
  expect(orderAnswers(order)).toMatchObject(nothing)
  expect(mayBeReworked(order)).toBe(true)
  expect(isPrepaid({} as OrderTypeDetail)).toBe(false)
})

test('forms accept an order whose lines have no quantities', () => {
  // The same row serves all three lists. Its missing quantity counts as zero, so the price of 10
  // adds nothing, but the product is still listed.
  const lines = [{ price: 10 }]
  const order = { spare_detail: lines, order_detail: lines, product_list: lines } as unknown as Order
  const { spare_list, p_list, select_goods_list } = orderAnswers(order)
  expect(sumOf(spare_list, p_list)).toBe('0.00')
  expect(select_goods_list).toHaveLength(1)
})
