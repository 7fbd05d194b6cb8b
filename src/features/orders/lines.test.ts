/*
 * Checks when pieces of a spare part become one line and what that line then holds.
 */
import { expect, test } from 'vitest'
import type { SavedSpareLine } from '@/api/endpoints/order_detail'
import { shownSpares } from './lines'

const piece = (spare_id: number, number: string, num = 1, price = '12.5') =>
  ({
    spare_id,
    num,
    price,
    total_price: 12.5,
    serial_nums: [number],
    huaijian_serial_nums: ['x', 'y'],
  }) as unknown as SavedSpareLine

test('pieces of a spare are merged into one line, unless a line has several pieces', () => {
  const pieces = [piece(7, 'a', 1, '0'), piece(2, 'b'), piece(7, 'c')]
  // The total is price times number, 0 + 12.5, not the sum of the saved totals, which would be 25.
  expect(shownSpares(pieces, true)).toMatchObject([
    { spare_id: 2, num: 1, merged: true },
    {
      spare_id: 7,
      num: 2,
      merged: true,
      total_price: '12.50',
      serial_nums: ['a', 'c'],
      huaijian_serial_nums: ['x', 'y'],
    },
  ])
  expect(shownSpares(pieces, false)).toHaveLength(3)
  // One line with `num` 2 stops merging for all four, even for spare 2.
  expect(shownSpares([...pieces, piece(7, 'd', 2)], true).map(({ merged }) => merged)).toEqual(Array(4).fill(false))
})
