/*
 * Checks that `mergeDuplicates` adds up lines of one spare without touching its input.
 */
import { expect, test } from 'vitest'
import { mergeDuplicates } from './spareLines'

test('lines of one spare are merged, without a machine if their machines differ', () => {
  const lines = [
    { spare_id: 7, num: 1, price: 5, equip_id: 3, serial_arr: ['a'] },
    { spare_id: '7', num: '2', price: 9, equip_id: 4, serial_arr: ['b'] },
    { id: 2, num: 'x', equip_ids: [1] },
    { spare_id: 7, num: 1, equip_id: 3, recycle_num: '1' },
  ]
  const before = structuredClone(lines)
  // 7 and '7' give the same key, so 1 + 2 + 1 = 4. The price is the first line's, and integer keys
  // put spare 2 before 7.
  expect(mergeDuplicates(lines)).toEqual([
    { id: 2, num: 0, equip_ids: [1], serial_arr: [] },
    { spare_id: 7, num: 4, price: 5, equip_id: '', recycle_num: 1, serial_arr: ['a', 'b'] },
  ])
  expect(lines).toEqual(before)
})

// Plain addition would give 0.30000000000000004.
test('fractions are added exactly', () => {
  const lines = [0.1, '0.2'].map(num => ({ id: 1, num }))
  expect(mergeDuplicates(lines)).toMatchObject([{ num: 0.3 }])
})
