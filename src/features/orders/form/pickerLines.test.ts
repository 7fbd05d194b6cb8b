/*
 * Runs an order's spare parts through the picker and back, and checks the quantities, prices,
 * serial numbers and machines that come out. `pick` does the round trip: `toPicker` builds the
 * picker's lines, `updatePieces` applies one choice after another, and `piecesOf` flattens the
 * result, which `show` turns into short texts. The last table is separate and checks with
 * `toggleMachine` which machines and parts may be chosen together.
 */
import { expect, test } from 'vitest'
import type { ChosenMachine } from '@/api/endpoints/equipment'
import { lineFor, lineKey, noLots, type StockLine } from '@/features/stock/lines'
import { type SpareLine, trimDamagedNumbers } from './lines'
import { toggleMachine } from './machines'
import { type PickerLine, piecesOf, toPicker, updatePieces } from './pickerLines'

const piece = (more: Partial<SpareLine> = {}): SpareLine => ({
  spare_id: 7,
  spare_name: 'S7',
  num: 1,
  price: 9,
  cost_price: 4,
  store_id: 1,
  store_name: 'A',
  serial_arr: [],
  recycle_num: 0,
  huaijian_serial_arr: [],
  ...more,
})
const machine = { equip_id: 3, equip_name: 'M' }
/**
 * Quantity and serial numbers are set independently: `chosen(3)` asks for three pieces without
 * naming any, `chosen(0)` for none.
 */
const chosen = (num: number, numbers: string[] = []) => ({
  ...noLots(),
  good: { num, serials: numbers.map(number => ({ number })) },
})

/** Opens the picker with an order's lines, and changes the first spare part to each of these quantities. */
function pick(order: SpareLine[], linked: boolean, ...steps: StockLine['asked'][]) {
  // The first line has to be a new object, because `updatePieces` returns unchanged whatever it
  // finds by identity in the lines before. Each step compares with the result of the previous one,
  // so a later choice starts from the pieces that an earlier one has left.
  const change = (lines: PickerLine[], asked: StockLine['asked']) =>
    updatePieces([{ ...lines[0]!, asked }, ...lines.slice(1)], lines, linked, linked ? machine : undefined)
  return piecesOf(steps.reduce(change, toPicker(order, linked)))
}
/** The quantity, price, serial numbers and machine of each line. */
const show = (lines: SpareLine[]) =>
  lines.map(({ num, price, serial_arr, equip_id = '' }) => `${num}×${price} ${serial_arr.join()} ${equip_id}`.trim())

test('linked pieces are counted together by store, other lines by themselves', () => {
  const order = [piece({ serial_arr: ['a'] }), piece({ store_id: 2 }), piece({ serial_arr: ['b'] })]
  const count = (lines: PickerLine[]) =>
    lines.map(({ holder, asked }) => [holder?.store_id, asked.good.num, asked.good.serials.length])
  // The pieces `a` and `b` of store 1 become one line with quantity 1 + 1 = 2, though the piece of
  // store 2 stands between them in the order.
  expect(count(toPicker(order, true))).toEqual([
    [1, 2, 2],
    [2, 1, 0],
  ])
  const single = toPicker(order, false)
  expect(count(single)).toEqual([
    [1, 1, 1],
    [2, 1, 0],
    [1, 1, 1],
  ])
  // The first and third line share spare part and store, so their keys can differ only by
  // something that `toPicker` adds.
  expect(new Set(single.map(lineKey)).size).toBe(3)
})

test('choosing another spare changes no line of the order', () => {
  const order = [
    piece({ num: 0.5, equip_id: 1 }),
    piece({ num: 0.5, price: 0 }),
    piece({ num: 3, serial_arr: ['a'], numbered: true, recycle_num: 1, huaijian_serial_arr: ['x', 'y'] }),
  ]
  const lines = toPicker(order, false)
  const spare = { id: 8, spare_name: 'S8', spare_code: 'W8', sale_price: 12, money: 5 }
  const added = lineFor(spare, true, { holder: { store_id: 2, name: 'B' }, asked: chosen(2) })
  // The three old lines are the same objects in both arguments and keep their pieces untouched;
  // only `added`, which has none yet, gets a new one.
  const after = piecesOf(updatePieces([...lines, added], lines, false))
  expect(after.slice(0, 3)).toEqual(order)
  expect(after.slice(3)).toMatchObject([{ spare_id: 8, num: 2, price: 12, cost_price: 5, store_id: 2 }])
})

// Two spaces in an expected text enclose an empty list of serial numbers: `1×9  3` is one piece at
// price 9 for machine 3. In the fourth case the free piece is sorted behind the charged ones, so
// going from 3 to 2 drops it. In the third, the spare has no serial numbers, so quantity 0 really
// removes its piece, and the next one gets machine 3 instead of 1.
test.each<[string, SpareLine[], boolean, StockLine['asked'][], string[]]>([
  ['new pieces get the chosen machine', [piece({ equip_id: 1 })], true, [chosen(3)], ['1×9  1', '1×9  3', '1×9  3']],
  ['pieces are counted if not linked', [piece()], false, [chosen(3)], ['3×9']],
  ['a spare removed and added again', [piece({ equip_id: 1 })], true, [chosen(0), chosen(1)], ['1×9  3']],
  ['free pieces leave first', [piece({ price: 0 }), piece(), piece()], true, [chosen(2)], ['1×9', '1×9']],
  ['new pieces are charged', [piece({ price: 0 }), piece()], true, [chosen(3)], ['1×9', '1×0', '1×9  3']],
  ['the last piece can be a fraction', [piece({ num: 0.5 })], true, [chosen(1.5)], ['1×9', '0.5×9  3']],
])('%s', (_, order, linked, steps, after) => {
  expect(show(pick(order, linked, ...steps))).toEqual(after)
})

test('pieces are matched by serial number, and keep their machine when that changes', () => {
  const order = [
    piece({ numbered: true, serial_arr: ['a'], equip_id: 1 }),
    piece({ numbered: true, serial_arr: ['b'], equip_id: 2 }),
  ]
  // `b` stays with its piece and machine 2, `c` takes the place of the missing `a` on machine 1,
  // and `d` needs a new piece, which gets machine 3.
  const after = ['1×9 c 1', '1×9 b 2', '1×9 d 3']
  expect(show(pick(order, true, chosen(3, ['b', 'c', 'd'])))).toEqual(after)
  // All numbers are removed before others are chosen.
  expect(show(pick(order, true, chosen(0), chosen(1, ['c'])))).toEqual(['1×9 c 1'])
})

test('serial numbers of damaged parts are removed with their pieces', () => {
  const damaged = { huaijian_serial_arr: ['x', 'y'], recycle_num: 1 }
  // Both linked pieces carry `x` and `y` but count one damaged part each, so the piece that is
  // left must be cut to one number by `trimDamagedNumbers`. The counted line below gets there by
  // resizing alone.
  const pieces = pick([piece(damaged), piece(damaged)], true, chosen(1))
  expect(trimDamagedNumbers(pieces)).toMatchObject([{ num: 1, huaijian_serial_arr: ['x'] }])
  const counted = piece({ num: 2, recycle_num: 2, huaijian_serial_arr: ['x', 'y'] })
  expect(pick([counted], false, chosen(1))).toMatchObject([{ num: 1, recycle_num: 1, huaijian_serial_arr: ['x'] }])
})

const item = (id: number, custome_id: number): ChosenMachine => ({ id, name: '', custome_id })
/**
 * With equal arguments, only the `part_code` key distinguishes a part from a machine.
 */
const part = (id: number, custome_id: number): ChosenMachine => ({ ...item(id, custome_id), part_code: '' })

// A refused choice gives the message as a string instead of a list. Machines of different
// customers are refused only with `oneCustomer`, a part of another customer even without it.
// `single` replaces the machine but leaves parts alone.
test.each<[string, ChosenMachine[], ChosenMachine, Parameters<typeof toggleMachine>[2], ChosenMachine[] | string]>([
  ['a second tap removes a machine', [item(1, 5)], item(1, 5), {}, []],
  ['a part and a machine can share an id', [item(1, 5)], part(1, 5), {}, [item(1, 5), part(1, 5)]],
  ['a single machine is replaced', [item(1, 5), part(1, 5)], item(2, 5), { single: true }, [part(1, 5), item(2, 5)]],
  ['a single machine is not removed', [item(1, 5)], item(1, 5), { single: true }, [item(1, 5)]],
  ['a machine of another customer', [item(1, 5)], item(2, 6), { oneCustomer: true }, '请选择同一个客户的维修项目'],
  ['a machine of another customer, allowed', [item(1, 5)], item(2, 6), {}, [item(1, 5), item(2, 6)]],
  ['a part of another customer', [item(1, 5)], part(2, 6), {}, '请选择同一个客户的部件'],
])('%s', (_, chosen, line, limits, after) => {
  expect(toggleMachine(chosen, line, limits)).toEqual(after)
})
