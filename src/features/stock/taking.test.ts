import { expect, test } from 'vitest'
import { isEmptyLine, keyOf, lineFor, put, type Scope, type Side, type StockLine, takenBy, withLot } from './lines'
import { takeEach } from './taking'

/** A spare with so many good and damaged pieces in the store, and what the document has of it. */
function line(id: number, good: number, damaged = 0, asked = 0, more: Partial<StockLine> = {}): StockLine {
  const spare = { id, spare_name: `S${id}`, spare_code: '', stock: good, huaijian_stock: damaged }
  return withLot(lineFor(spare, false, { holder: { store_id: 1, name: '' }, ...more }), 'good', lot(asked))
}
const lot = (num: number, ...numbers: string[]) => ({ num, serials: numbers.map(number => ({ number })) })
const sides: Side[] = ['good', 'damaged']

test.each<[string, StockLine[], Scope, [good: number, damaged: number][]]>([
  ['one of each', [line(1, 9), line(2, 9)], { sides }, [[1, 0], [1, 0]]], // prettier-ignore
  ['what was there stays', [line(1, 9, 0, 4), line(2, 9)], { sides }, [[4, 0], [1, 0]]], // prettier-ignore
  ['damaged ones where nothing else lies', [line(1, 0, 2)], { sides, capped: true }, [[0, 1]]],
  ['one back of each', [line(1, 9, 0, 1), line(2, 9, 0, 3)], { sides }, [[0, 0], [2, 0]]], // prettier-ignore
  ['what is left of a piece', [line(1, 0.5)], { sides, capped: true }, [[0.5, 0]]],
  ['nothing of what is not there', [line(1, 0), line(2, 9)], { sides, capped: true }, [[1, 0]]],
  ['one back, whatever is not there', [line(1, 0), line(2, 9, 0, 1)], { sides, capped: true }, [[0, 0]]],
])('all spares in sight: %s', (_, spares, scope, taken) => {
  const before = spares.filter(one => !isEmptyLine(one))
  const lines = takeEach(before, spares, scope)
  expect(lines.map(({ asked }) => [asked.good.num, asked.damaged.num])).toEqual(taken)
})

test('saved lines of one spare in one store are changed one by one, and share no number', () => {
  const [first, second] = [line(7, 9, 0, 1, { id: 1 }), line(7, 9, 0, 2, { id: 2 })]
  expect(keyOf(first)).toBe(keyOf(second))
  const changed = put([first, second], withLot(second, 'good', lot(1, 'A1')))
  expect(changed.map(({ asked }) => asked.good)).toEqual([lot(1), lot(1, 'A1')])
  expect(takenBy(changed, first)).toEqual(['A1'])
})
