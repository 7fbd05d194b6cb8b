/*
 * Checks how the log of issued pieces is subtracted from the lines of a document. Lines go through
 * `lineOf` first, then `unissuedOf` spreads the logged pieces over them. All lines share one spare
 * part, so its id alone can't tell which line a logged row belongs to.
 */
import { expect, test } from 'vitest'
import type { DocumentLine, OutboundStep } from '@/api/endpoints/spare'
import { lineOf, unissuedOf } from './saved'

const belt = { id: 7, spare_name: '皮带', spare_code: 'W7' }
const saved = (id: number, num: number, serial_nums = ''): DocumentLine => ({
  id,
  spare_id: 7,
  spare: belt,
  store_id: id,
  store_name: `仓${id}`,
  num: String(num),
  huaijian_num: 0,
  serial_nums,
})
/**
 * A step has a single row, so with two lines it can't be matched by position, unless a case adds a
 * second row.
 */
const step = (num: number, serial_nums = ''): OutboundStep => ({
  action_user_name: '',
  date_time: '',
  list: [{ spare_id: 7, num: String(num), huaijian_num: 0, serial_nums, spare_data: belt }],
})

// Each case gives the lines, the log, and the good pieces left with their serial numbers. Without
// numbers, 2 + 2 issued pieces fill the first line with 3 and the second with 1, leaving 0 and 2.
// In the last case, d belongs to the second line and the other piece goes to the first, leaving 2
// and 1. The fraction must be exactly 0.3, which plain subtraction of 0.9 from 1.2 misses.
test.each<[string, DocumentLine[], OutboundStep[], [number, string[]][]]>([
  ['nothing issued yet', [saved(1, 3)], [], [[3, []]]],
  [
    'a log without serial numbers fills the lines one by one',
    [saved(1, 3), saved(2, 3)],
    [step(2), step(2)],
    [
      [0, []],
      [2, []],
    ],
  ],
  ['a fraction of a metre', [saved(1, 1.2)], [step(0.9)], [[0.3, []]]],
  ['a step without rows', [saved(1, 3)], [step(2), { ...step(0), list: undefined! }], [[1, []]]],
  ['ids as text', [{ ...saved(1, 3), spare_id: '7' as unknown as number }], [step(2)], [[1, []]]],
  [
    'serial numbers identify the line',
    [saved(1, 2, 'a,b'), saved(2, 2, 'c,d')],
    [step(2, 'b,c')],
    [
      [1, ['a']],
      [1, ['d']],
    ],
  ],
  [
    'a log with all lines is matched by position',
    [saved(1, 5), saved(2, 5)],
    [
      { ...step(0), list: [...step(0).list, ...step(3).list] },
      { ...step(1), list: [...step(1).list, ...step(2, 'x,y').list] },
    ],
    [
      [4, []],
      [0, []],
    ],
  ],
  [
    'serial numbers first, then the rest',
    [saved(1, 3), saved(2, 2, 'c,d')],
    [step(2, 'd')],
    [
      [2, []],
      [1, ['c']],
    ],
  ],
])('left to issue: %s', (_, lines, log, left) => {
  const read = lines.map(line => lineOf(line, { type: 2 }, true))
  const rest = unissuedOf(read, log).map(({ good }) => [good.num, good.serials.map(({ number }) => number)])
  expect(rest).toEqual(left)
})
