/*
 * Pins down how three versions of an order's lines are merged, as a plain calculation without
 * mocks. Short texts such as `A1 B2` are read into cost lines, merged, and written back for
 * comparison. Only the first two characters of each word count, so names have one letter and
 * quantities one digit.
 */
import { expect, test } from 'vitest'
import { conflictingLines, type Line, mergeLines } from './mergeLines'

/** `A2` is a cost A with the quantity 2. */
const read = (text: string): Line[] =>
  text
    .split(' ')
    .filter(Boolean)
    .map(([name = '', num]) => ({ id: name.charCodeAt(0), name, num: Number(num), price: 5, cost_price: 0 }))
const write = (lines: Line[]) =>
  lines.map(line => ('num' in line ? `${(line as { name: string }).name}${line.num}` : ''))

test.each([
  ['each has added a line', 'A1', 'A1 B1', 'A1 C1', 'A1 B1 C1'],
  ['both have added the same', 'A1', 'A1 B1', 'A1 B1 C1', 'A1 B1 C1'],
  ['both have added one cost differently', '', 'A1', 'A2', 'A1 A2'],
  ['each has changed another line', 'A1 B1', 'A2 B1', 'A1 B2', 'A2 B2'],
  ['both have made the same change', 'A1', 'A2', 'A2 B1', 'A2 B1'],
  ['both have removed the same', 'A1 B1', 'B1', 'B1 C1', 'B1 C1'],
  ['one of two equal lines was removed', 'A1 A1', 'A1', 'A1 A1 B1', 'A1 B1'],
  ['others have removed an unchanged line', 'A1 B1', 'A1 B2', 'B1', 'B2'],
])('%s', (_, before, mine, now, merged) => {
  const versions = { before: read(before), mine: read(mine), now: read(now) }
  expect(conflictingLines(versions)).toEqual([])
  // Sorted, because the merged lines are grouped by cost, in the order in which `mine` and then
  // `now` mention them.
  expect(write(mergeLines(versions, false)).sort()).toEqual(merged.split(' '))
})

test.each([
  ['both have changed one line differently', 'A1 B1', 'A2 B1', 'A3 B1 C1', 'A2 B1 C1', 'A3 B1 C1'],
  ['others have removed a changed line', 'A1 B1', 'A2 B1', 'B2', 'A2 B2', 'B2'],
  ['others have changed a removed line', 'A1 B1', 'B2', 'A2 B1', 'B2', 'A2 B2'],
])('there is one conflict if %s', (_, before, mine, now, held, yielded) => {
  const versions = { before: read(before), mine: read(mine), now: read(now) }
  // A conflict is named by the line as it was before, so this is A1 and not the user's A2 or the
  // order's A3.
  expect(write(conflictingLines(versions))).toEqual(['A1'])
  expect(write(mergeLines(versions, false)).sort()).toEqual(held.split(' '))
  expect(write(mergeLines(versions, true)).sort()).toEqual(yielded.split(' '))
})

test('lines are compared by value: amounts as numbers, serial numbers as text', () => {
  const piece = { spare_id: 7, spare_name: '', num: 1, price: '5.00', cost_price: 0, recycle_num: 0 }
  const before = [{ ...piece, serial_arr: ['07'], huaijian_serial_arr: [] }]
  // `'5.00'` equals 5 and a missing `store_id` equals 0, so others have changed nothing here.
  // Compared as text, the prices would make this a conflict.
  const now = [{ ...before[0]!, price: 5, store_id: 0 }]
  const mine = [{ ...before[0]!, serial_arr: ['7'] }]
  expect(conflictingLines({ before, mine, now })).toEqual([])
  expect(mergeLines({ before, mine, now }, false)).toEqual(mine)
})
