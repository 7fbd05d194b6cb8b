/*
 * Replays a reviewer's edits to one stock line and checks the requested pieces and those to issue
 * now. Each edit turns the current line into a full set of changes, from which `review` recomputes
 * the line before the next edit runs. So the order of edits in a case matters, and the saved line
 * stays the same throughout.
 */
import { expect, test } from 'vitest'
import { documentTypes } from '@/api/endpoints/documentTypes'
import type { StockDocument } from '@/api/endpoints/spare'
import { applyChanges, type LineChanges, type ReviewedLine, withAsked, withNow, withPlace } from './lineChanges'
import { type Lot, lotOf, type StockLine } from './lines'

const lot = (num: number, ...numbers: string[]): Lot => ({ num, serials: numbers.map(number => ({ number })) })

const document = (type: number) => ({ type }) as StockDocument
const stockOut = document(documentTypes.stockOut)

type Edit = (line: ReviewedLine) => LineChanges
/**
 * Keeps the current serial numbers, which is how `withAsked` recognises a quantity counted by hand
 * and remembers it as `counted`.
 */
const count =
  (num: number): Edit =>
  line =>
    withAsked(stockOut, line, 'good', { ...line.asked.good, num })
/**
 * With no arguments the lot is empty, but the result isn't 0 pieces if numbers were just removed:
 * `withAsked` then goes back to `counted`.
 */
const enter =
  (...numbers: string[]): Edit =>
  line =>
    withAsked(stockOut, line, 'good', lot(numbers.length, ...numbers))
/**
 * The chosen numbers stay the same, so `withNow` fills up with the next ones: after
 * `chooseNow('a')` of a and b, `countNow(2)` leaves none for later.
 */
const countNow =
  (num: number): Edit =>
  line =>
    withNow(line, 'good', { ...line.now!.good, num })
const chooseNow =
  (...numbers: string[]): Edit =>
  line =>
    withNow(line, 'good', lot(numbers.length, ...numbers))
const moveTo =
  (store_id: number): Edit =>
  line =>
    withPlace(line, { holder: { store_id, name: '' }, held: { good: 9, damaged: 0 } })

function review(type: number, good: Lot, edits: Edit[]) {
  const asked = { good, damaged: lotOf([]) }
  // `now` must be set here, since `applyChanges` only computes the pieces to issue now for a saved
  // line that has them.
  const saved: StockLine = {
    id: 1,
    spare: { id: 7, spare_name: '驱动板', spare_code: 'W7' },
    holder: { store_id: 1, name: '' },
    held: { good: 9, damaged: 0 },
    asked,
    now: asked,
  }
  return edits.reduce(
    (line, edit) => applyChanges(document(type), saved, edit(line)),
    applyChanges(document(type), saved),
  )
}

// The columns are title, saved pieces, edits, then the expected `asked` and `now`. In the second
// case, 3 chosen pieces drop to 2 when only 2 are requested, and return to 3 when 4 are, because
// `numNow` itself stays 3.
test.each<[string, Lot, Edit[], Lot, Lot]>([
  ['a corrected quantity is issued in full', lot(5), [count(2), count(5)], lot(5), lot(5)],
  ['a chosen quantity stays within the requested one', lot(5), [countNow(3), count(2), count(4)], lot(4), lot(3)],
  ['a serial number counts as one piece', lot(5), [countNow(1), enter('a')], lot(1, 'a'), lot(1, 'a')],
  ['removing it restores both quantities', lot(5), [count(3), countNow(1), enter('a'), enter()], lot(3), lot(1)],
  [
    'the quantity stays while some pieces lack a serial number',
    lot(2),
    [line => withAsked(stockOut, line, 'good', lot(2, 'a'))],
    lot(2, 'a'),
    lot(2, 'a'),
  ],
  ['pieces can be added without a serial number', lot(5), [enter('a'), count(2), enter()], lot(2), lot(2)],
  [
    'pieces counted up again have their serial numbers',
    lot(2, 'a', 'b'),
    [chooseNow('a'), countNow(2)],
    lot(2, 'a', 'b'),
    lot(2, 'a', 'b'),
  ],
  [
    'serial numbers left for later stay there',
    lot(2, 'a', 'b'),
    [chooseNow('a'), enter('b', 'c')],
    lot(2, 'b', 'c'),
    lot(1, 'c'),
  ],
  [
    'a serial number left for later stays there while other pieces lack theirs',
    lot(3, 'a', 'b'),
    [line => withNow(line, 'good', lot(3, 'a'))],
    lot(3, 'a', 'b'),
    lot(2, 'a'),
  ],
  [
    'a line has its own serial numbers in each store',
    lot(1, '115'),
    [enter('116'), moveTo(2), enter('7'), moveTo(1)],
    lot(1, '116'),
    lot(1, '116'),
  ],
  ['a line that moves keeps its quantity', lot(5), [enter('a', 'b'), moveTo(2)], lot(2), lot(2)],
  [
    'fewer pieces than serial numbers need a new choice',
    lot(2, 'a', 'b'),
    [moveTo(2), count(1), moveTo(1)],
    lot(1),
    lot(1),
  ],
])('%s', (_, good, edits, asked, now) => {
  const line = review(documentTypes.stockOut, good, edits)
  expect([line.asked.good, line.now!.good]).toEqual([asked, now])
})

test('new and returned pieces keep their serial numbers in every store', () => {
  // No edit sets a quantity or number here, so the result rests on `sourceOf` giving the same key
  // for both stores. A stock-out would lose 'a' on this move.
  const read = (type: number) => review(type, lot(1, 'a'), [moveTo(2)]).asked.good
  expect([documentTypes.stockIn, documentTypes.giveBack].map(read)).toEqual([lot(1, 'a'), lot(1, 'a')])
})
