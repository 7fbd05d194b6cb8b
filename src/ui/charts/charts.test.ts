/*
 * Checks axis labels below and at the 1000 and 10,000 limits, plus rounding.
 */
import { expect, test } from 'vitest'
import { shortNumber } from './charts'

test.each([
  [0, '0'],
  [999.5, '999.5'],
  [1000, '1.0k'],
  [10_000, '1.0w'],
  [123_456, '12.3w'],
])('%s is shown on the axis as %s', (value, text) => {
  expect(shortNumber(value)).toBe(text)
})
