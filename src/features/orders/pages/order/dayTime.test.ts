/*
 * Checks periods within a day and past midnight, to the second at their ends.
 */
import { expect, test } from 'vitest'
import { isInTimePeriod } from './dayTime'

test.each([
  ['08:00', '18:00', '08:00:00', true],
  ['08:00', '18:00', '18:00:00', true],
  ['08:00', '18:00', '18:00:01', false],
  ['8:00', '18:00:30', '07:59:59', false],
  ['22:00', '06:00', '23:30:00', true],
  ['22:00', '06:00', '05:59:59', true],
  ['22:00', '06:00', '12:00:00', false],
  ['22:00', '', '00:00:01', false],
])('from %s to %s, %s is inside: %s', (start, end, now, inside) => {
  // Without a zone, the string is read as local time, which `getHours` also returns.
  expect(isInTimePeriod(start, end, new Date(`2026-03-01T${now}`))).toBe(inside)
})
