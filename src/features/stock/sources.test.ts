/*
 * Checks how `ofEngineer` and `ofStore` turn two shapes of stock rows into a spare with its
 * holder, above all which source wins when a value can be in two places.
 */
import { expect, test } from 'vitest'
import type { OwnStock, StoreStock } from '@/api/endpoints/spare'
import { ofEngineer, ofStore } from './sources'

const spare = { id: 9, spare_name: '驱动板', spare_code: 'W7' }
/**
 * The row's id 1, the spare's id 9 and `spare_id` 7 all differ, so the expected 7 proves that
 * `spare_id` is used.
 */
const row: OwnStock = { id: 1, spare_id: 7, user_id: 3, stock: 2, huaijian_stock: 0 }

test.each<[string, Partial<OwnStock>, object]>([
  ['from the row', { spare, sale_price: 80 }, { spare_name: '驱动板', sale_price: 80 }],
  ['from the spare', { spare: { ...spare, sale_price: 90 } }, { spare_name: '驱动板', sale_price: 90 }],
  ['from the row of a deleted spare', { sale_price: 80 }, { spare_name: '', sale_price: 80 }],
])('the price of an engineer’s spare is taken %s', (_, more, expected) =>
  expect(ofEngineer({ ...row, ...more }).spare).toMatchObject({ id: 7, stock: 2, ...expected }),
)

test('a row of store stock is in the requested store, unless it names another', () => {
  const asked = { store_id: 1, name: '中心仓' }
  const found: StoreStock = { ...spare, spare_id: 7 }
  expect(ofStore(asked)(found).holder).toEqual(asked)
  expect(ofStore(asked)({ ...found, store_id: 2, store_name: '分仓' }).holder).toEqual({ store_id: 2, name: '分仓' })
})
