/*
 * Checks what a tap on "take all" does to a document, and that lines with equal keys stay apart.
 * `line` and `lot` build the input; `takeEach` gets the lines already on the document and the
 * listed spares, and its result is compared as pairs of good and damaged quantities.
 */
import { expect, test } from 'vitest'
import {
  type Condition,
  isEmptyLine,
  keyOf,
  lineFor,
  put,
  type Scope,
  type StockLine,
  numbersOnOtherLines,
  withLot,
} from './lines'
import { takeEach } from './taking'

/** A line with this stock of good and damaged pieces, and `asked` good ones on the document. */
function line(id: number, good: number, damaged = 0, asked = 0, more: Partial<StockLine> = {}): StockLine {
  const spare = { id, spare_name: `S${id}`, spare_code: '', stock: good, huaijian_stock: damaged }
  return withLot(lineFor(spare, false, { holder: { store_id: 1, name: '' }, ...more }), 'good', lot(asked))
}
const lot = (num: number, ...numbers: string[]) => ({ num, serials: numbers.map(number => ({ number })) })
const conditions: Condition[] = ['good', 'damaged']

// Each expected pair belongs to a line of the result, not to a listed spare: an empty line without
// stock is not offered if `capped`, so [0, 9] in stock gives the single pair [1, 0]. In the last
// row this leaves only a line that has pieces, so it is cleared.
test.each<[string, StockLine[], Scope, [good: number, damaged: number][]]>([
  ['one of each', [line(1, 9), line(2, 9)], { conditions }, [[1, 0], [1, 0]]], // prettier-ignore
  ['existing quantities stay', [line(1, 9, 0, 4), line(2, 9)], { conditions }, [[4, 0], [1, 0]]], // prettier-ignore
  ['damaged ones if there are no good ones', [line(1, 0, 2)], { conditions, capped: true }, [[0, 1]]],
  ['none, if all have pieces', [line(1, 9, 0, 1), line(2, 9, 0, 3)], { conditions }, [[0, 0], [0, 0]]], // prettier-ignore
  ['half a piece', [line(1, 0.5)], { conditions, capped: true }, [[0.5, 0]]],
  ['nothing if out of stock', [line(1, 0), line(2, 9)], { conditions, capped: true }, [[1, 0]]],
  ['none, despite one out of stock', [line(1, 0), line(2, 9, 0, 1)], { conditions, capped: true }, [[0, 0]]],
])('taking all listed spares: %s', (_, spares, scope, taken) => {
  // Only lines with pieces are on the document beforehand; the empty ones are merely listed.
  const before = spares.filter(one => !isEmptyLine(one))
  const lines = takeEach(before, spares, scope)
  expect(lines.map(({ asked }) => [asked.good.num, asked.damaged.num])).toEqual(taken)
})

test('two saved lines of the same spare and store change separately, and share no serial number', () => {
  const [first, second] = [line(7, 9, 0, 1, { id: 1 }), line(7, 9, 0, 2, { id: 2 })]
  expect(keyOf(first)).toBe(keyOf(second))
  const changed = put([first, second], withLot(second, 'good', lot(1, 'A1')))
  expect(changed.map(({ asked }) => asked.good)).toEqual([lot(1), lot(1, 'A1')])
  expect(numbersOnOtherLines(changed, first)).toEqual(['A1'])
})
