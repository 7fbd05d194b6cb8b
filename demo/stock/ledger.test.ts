/*
 * Tests the ledger's bookings: which moves are refused, that a refused booking leaves nothing
 * behind, and how serial numbers follow their pieces. Each test fills a new ledger and books
 * variations of one basic move, from store 1 to engineer 3. Places are named by their own keys, so
 * messages contain texts such as "store:1".
 */
import { expect, test } from 'vitest'
import { createLedger, type Move } from './ledger.ts'

const belt = { id: 1, spare_name: '皮带' }
/**
 * Strict: each piece that moves needs a serial number. For the belt they are optional.
 */
const board = { id: 2, spare_name: '驱动板', is_open_spare_strict: 1 }
const named = (...numbers: string[]) => numbers.map(number => ({ number }))
const move = (more: Partial<Move>): Move => ({
  spare: belt,
  from: 'store:1',
  to: 'user:3',
  condition: 'good',
  num: 1,
  ...more,
})

/**
 * Store 1 gets five belts, two of them numbered, and two boards, both numbered.
 */
function filled() {
  const ledger = createLedger(place => place)
  ledger.book([
    move({ from: 'outside', to: 'store:1', num: 5, pieces: named('P1', 'P2') }),
    move({ spare: board, from: 'outside', to: 'store:1', num: 2, pieces: named('B1', 'B2') }),
  ])
  return ledger
}

// Each case gives the changes to the basic move and a part of the expected message. Four belts
// without numbers fail because only 5 - 2 = 3 have none.
test.each<[string, Partial<Move>, string]>([
  ['more than in stock', { num: 6 }, '库存只有5'],
  ['pieces in another condition', { condition: 'damaged' }, '库存只有0'],
  ['a fraction', { num: 1.5 }, '整数'],
  ['a negative quantity', { num: -1 }, '整数'],
  ['a repeated serial number', { num: 2, pieces: named('P1', 'P1') }, '序列号P1重复'],
  ['an unknown serial number', { pieces: named('P9') }, '序列号P9已不在'],
  ['more serial numbers than pieces', { pieces: named('P1', 'P2') }, '不一致'],
  ['pieces without their serial numbers', { num: 4 }, '都有序列号'],
  ['a strict spare without serial numbers', { spare: board }, '不一致'],
  ['an existing serial number', { from: 'outside', to: 'store:2', pieces: named('P1') }, '序列号P1已存在'],
])('a booking with %s is refused completely', (_, wrong, why) => {
  const ledger = filled()
  const right = move({ spare: board, pieces: named('B1') })
  // The valid move comes first, so it has been made and must be undone when the second fails.
  expect(() => ledger.book([right, move(wrong)])).toThrow(why)
  expect([ledger.held('store:1', 1), ledger.held('store:1', 2), ledger.held('user:3', 2)]).toEqual([
    { good: 5, damaged: 0 },
    { good: 2, damaged: 0 },
    { good: 0, damaged: 0 },
  ])
  // The quantities alone wouldn't show whether B1 is back in its place.
  expect(ledger.piecesAt(2, 'store:1', 'good')).toHaveLength(2)
})

test('a damaged piece can get a serial number when it leaves, unless all have one already', () => {
  const ledger = filled()
  const old = move({ condition: 'damaged', pieces: named('D1') })
  ledger.book([move({ from: 'outside', to: 'store:1', condition: 'damaged' }), old])
  expect(ledger.piecesAt(1, 'user:3', 'damaged')).toMatchObject([{ number: 'D1' }])
  ledger.book([move({ from: 'outside', to: 'store:1', condition: 'damaged', pieces: named('D2') })])
  // The only damaged belt left in the store is D2, so none is free to take the new number D3.
  expect(() => ledger.book([{ ...old, pieces: named('D3') }])).toThrow('都有序列号')
})

test('a serial number cannot leave twice, and a repaired piece is good again', () => {
  const ledger = filled()
  const leaves = move({ spare: board, pieces: named('B1') })
  ledger.book([leaves])
  expect(() => ledger.book([leaves])).toThrow('驱动板：序列号B1已不在store:1')
  ledger.book([{ ...leaves, from: 'user:3', to: 'store:1', becomes: 'damaged' }])
  // A repair is a move within the same store that only changes the condition.
  ledger.book([{ ...leaves, to: 'store:1', condition: 'damaged', becomes: 'good' }])
  expect(ledger.held('store:1', 2)).toEqual({ good: 2, damaged: 0 })
  // B1 is still first, because setting an existing key of a map keeps its position.
  expect(ledger.pieces(2)).toMatchObject([
    { number: 'B1', condition: 'good' },
    { number: 'B2', condition: 'good' },
  ])
})
