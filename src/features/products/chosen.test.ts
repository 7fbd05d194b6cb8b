/*
 * Checks how pieces of a product are added and removed, using serial numbers to show which lines
 * survive.
 */
import { expect, test } from 'vitest'
import type { ChosenProduct } from '@/api/endpoints/install'
import { productsOf, withCount } from './chosen'

const line = (id: number, product_code = ''): ChosenProduct => ({ id, name: `产品 ${id}`, num: 1, product_code })
/**
 * A new piece has no code and shows as its bare id: `2` is new, `2b` was there before.
 */
const codes = (lines: ChosenProduct[]) => lines.map(({ id, product_code }) => `${id}${product_code ?? ''}`)

/**
 * Product 2 has two pieces, so a count of 1 must drop `2c`, not `2b`.
 */
const lines = [line(1, 'a'), line(2, 'b'), line(2, 'c'), line(3, 'd')]

test.each([
  ['one more comes after the same product', 2, 3, ['1a', '2b', '2c', '2', '3d']],
  ['one less removes the last', 2, 1, ['1a', '2b', '3d']],
  ['none removes all', 2, 0, ['1a', '3d']],
  ['a new one comes last', 4, 2, ['1a', '2b', '2c', '3d', '4', '4']],
])('%s, and the others keep their serial numbers', (_, id, count, expected) => {
  expect(codes(withCount(lines, { id, name: '' }, count))).toEqual(expected)
})

test('each product is shown once, in the order of choice', () => {
  expect(productsOf(lines).map(({ id }) => id)).toEqual([1, 2, 3])
})
