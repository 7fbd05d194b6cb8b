/*
 * Checks that typed numbers lose their gaps only if the whole text is one number, and that display
 * formatting can be undone.
 */
import { expect, test } from 'vitest'
import { normalizePhone, readablePhone } from './phone'

test.each([
  ['138 0013 8000', '13800138000'],
  ['138-0013-8000', '13800138000'],
  ['\u202D+86 13800138000\u202C', '13800138000'],
  ['138 0013', '1380013'],
  ['020 3876 1234', '02038761234'],
])('%s is the number %s', (typed, number) => expect(normalizePhone(typed)).toBe(number))

// Without its gap, the pair of mobile numbers is 22 digits long and fits no pattern, so the typed
// text comes back, gap included.
test.each([
  '020-38761234',
  '020-38761234 13800138222',
  '13800138000 13900139000',
  '020-38776120转8001',
  '+85261234567',
  '1001-2024-001',
])('%s stays as it was typed', text => expect(normalizePhone(text)).toBe(text))

// The second number is never grouped, as its second digit is not 3 to 9.
test.each(['13800138000', '11111111111'])('%s is the same number after it was formatted for display', number =>
  expect(normalizePhone(readablePhone(number))).toBe(number),
)
