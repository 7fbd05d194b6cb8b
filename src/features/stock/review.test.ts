/*
 * Checks the rules for reviewing a stock document: serial numbers of strict spare parts, the store
 * each line needs, prices, and what is left for a further step. The helpers build lines in two
 * ways: `line` sets the lots directly, while `review` runs a saved line through `lineOf`, as
 * loading does. Errors are compared as full texts, so a changed wording breaks these tests too.
 */
import { expect, test } from 'vitest'
import type { DocumentLine, StockDocument } from '@/api/endpoints/spare'
import { type Lots, lotOf, type StockLine, withSerials } from './lines'
import { approvalError, linesToIssue, type Review, reviewBody, savedValues, strictError } from './review'
import { lineOf } from './saved'
import type { StockRules } from './stockRules'

/**
 * The quantity and the serial numbers are independent here, so that a lot can lack numbers:
 * `lots(1)` is one piece without any.
 */
const lots = (good: number, ...numbers: string[]): Lots => ({
  good: { num: good, serials: numbers.map(number => ({ number })) },
  damaged: lotOf([]),
})
const line = (asked: Lots, now: Lots, more: Partial<StockLine> = {}): StockLine => ({
  spare: { id: 7, spare_name: '驱动板', spare_code: 'W7' },
  held: { good: 9, damaged: 0 },
  asked,
  now,
  ...more,
})
const strict = { strict: true }
const MISMATCH = '驱动板 物料：开启严密模式后，数量与序列号数量必须保持一致'

// Only the lot named by the third value is compared. With nothing issued yet, `now` has 0 pieces
// and 0 serial numbers, which match, so the same line fails for `asked` but passes for `now`.
test.each<[string, StockLine, 'asked' | 'now', string | undefined]>([
  ['strict pieces without serial numbers', line(lots(1), lots(0), strict), 'asked', MISMATCH],
  ['strict pieces issued without serial numbers', line(lots(1), lots(1), strict), 'now', MISMATCH],
  ['strict pieces without serial numbers, not issued yet', line(lots(1), lots(0), strict), 'now', undefined],
  ['other pieces without serial numbers', line(lots(1), lots(1)), 'asked', undefined],
])('%s', (_, line, pieces, error) => expect(strictError([line], pieces)).toBe(error))

// Pieces without a number are kept apart from numbered ones. Three numbered pieces cut to `a` and
// `b` make 2, but three unnumbered ones stay 3 when one gets its number.
test.each<[string, Lots, string[], number]>([
  ['the serial numbers set the quantity', lots(3, 'a', 'b', 'c'), ['a', 'b'], 2],
  ['some missing serial numbers are added, the others stay missing', lots(3), ['a'], 3],
  ['more serial numbers than missing raise the quantity', lots(1), ['a', 'b'], 2],
])('%s', (_, { good }, numbers, num) =>
  expect(withSerials(good, lots(0, ...numbers).good.serials)).toEqual(lots(num, ...numbers).good),
)

/**
 * The store id 0 counts as no store, so `lineOf` gives this line no holder. Its spare part isn't
 * marked as strict either, so approvals can't fail for serial numbers.
 */
const saved: DocumentLine = {
  id: 1,
  spare_id: 7,
  spare: { id: 7, spare_name: '驱动板', spare_code: 'W7' },
  store_id: 0,
  num: '3',
  huaijian_num: '',
  serial_nums: 'a,b,c',
}
function review(type: number): Review {
  const document = { type, status: 0, detail_data: [saved] } as unknown as StockDocument
  const lines = [lineOf(saved, document, true)]
  return { document, lines, log: [], rules: {} as StockRules, inSteps: false }
}

test('stock-ins, draws and returns need a store, stock-outs and allotments do not', () => {
  const errors = [1, 5, 6, 2, 7].map(type => approvalError(review(type), review(type).lines))
  expect(errors).toEqual([...Array(3).fill('部分物料未选择仓库'), undefined, undefined])
})

// A price of 0 must not be treated as missing: 0 stays 0, while `undefined` becomes 86 on sending.
test('free goods stay free, and only a line without a price gets the catalogue price', () => {
  const document = { type: 1 } as StockDocument
  const read = (cost_price: number | undefined, money: number) =>
    lineOf({ ...saved, cost_price, spare: { ...saved.spare!, money } }, document, false)
  // `lineOf` leaves a missing price undefined instead of filling in 86. That keeps `savedValues`
  // equal when the catalogue price rises to 90.
  const lines = [read(0, 86), read(undefined, 86)]
  expect(reviewBody({ document, inSteps: false }, lines).cost_price_arr).toEqual([0, 86])
  // A new price in the catalogue doesn't change the document.
  expect(lines.map(savedValues)).toEqual([read(0, 90), read(undefined, 90)].map(savedValues))
})

test('the next step starts with everything that is left', () => {
  const spare_data = { spare_name: '驱动板', spare_code: 'W7' }
  const list = [{ spare_id: 7, num: 1, huaijian_num: 0, serial_nums: 'b', spare_data }]
  const log = [{ action_user_name: '', date_time: '', list }]
  // Of the 3 saved pieces a, b and c, the log has issued b, so 2 remain with a and c. `now` equals
  // `asked`, as everything left is proposed.
  expect(linesToIssue({ ...review(2), log })).toMatchObject([{ asked: lots(2, 'a', 'c'), now: lots(2, 'a', 'c') }])
})

test('a strict spare from another store needs its serial numbers again, but none that were missing before', () => {
  const unnumbered = { ...review(6), lines: [line(lots(1), lots(1), strict), line(lots(2, 'a', 'b'), lots(2), strict)] }
  // The stores are filled in because type 6 needs one, and that check comes before the one for
  // serial numbers.
  const stored = unnumbered.lines.map(one => ({ ...one, holder: { store_id: 1, name: '' } }))
  expect(approvalError(unnumbered, stored)).toBeUndefined()
  // Lines are compared with the saved ones by position. The first lacked its number before and is
  // tolerated; the second had a and b and loses them.
  const moved = [stored[0]!, { ...stored[1]!, asked: lots(2) }]
  expect(approvalError(unnumbered, moved)).toBe(MISMATCH)
})
