/*
 * Checks the functions that turn an order's spare parts, costs and machines into form rows, apply
 * changes to them and build what is sent, along with the sums of money. `line` makes a spare part
 * line of one piece and `stock` the settings, and each test overrides what it needs. Rows refer to
 * the very objects in `lines`, so the changing functions must be given the same array from which
 * the rows were made.
 */
import { expect, test } from 'vitest'
import type { StockRules } from '@/features/stock/stockRules'
import {
  addCosts,
  isLinked,
  damagedError,
  recycle,
  rowsOfSpares,
  spareEntries,
  spareError,
  type SpareLine,
  spareLines,
  spareRules,
  withChange,
  removeRow,
  unlinkMachines,
} from './lines'
import { discountOf, paidByEntitlements, subtract, sumOf } from './money'
import { savedSpare } from './priceEdit'

const line = (spare_id: number, more: Partial<SpareLine> = {}): SpareLine => ({
  spare_id,
  spare_name: `S${spare_id}`,
  num: 1,
  price: '10',
  cost_price: 8,
  serial_arr: [],
  recycle_num: 0,
  huaijian_serial_arr: [],
  ...more,
})
const stock = (more: Partial<StockRules> = {}) =>
  ({ usesStock: true, linked: true, serialized: true, ...more }) as StockRules
const strict = { is_open_spare_strict: 1, is_recycle: '1' }

test('pieces of a spare are one row, and its changes apply to all of them', () => {
  const lines = [line(7, { serial_arr: ['a'] }), line(2), line(7, { serial_arr: ['b'], equip_id: 5 })]
  expect(isLinked(lines, stock())).toBe(true)
  // One line with two pieces is enough to make the whole order count as not linked.
  expect(isLinked([...lines, line(3, { num: 2 })], stock())).toBe(false)
  const rows = rowsOfSpares(lines, true)
  expect(rows.map(({ line }) => [line.spare_id, line.num, line.serial_arr])).toEqual([
    [2, 1, []],
    [7, 2, ['a', 'b']],
  ])
  expect(withChange(lines, rows[1]!, { price: 9 }).map(({ price }) => price)).toEqual([9, '10', 9])
  // The one returned part goes to the first piece of spare 7, which leaves 0 for its second. The
  // line of spare 2 is outside the row and stays as it was.
  expect(recycle(lines, rows[1]!, 1, ['x']).map(one => one.recycle_num)).toEqual([1, 0, 0])
  expect(removeRow(lines, rows[1]!)).toEqual([lines[1]])
})

test('saved spare parts keep their serial numbers in both formats', () => {
  const used = line(7, { numbered: true, serial_arr: ['a'], recycle_num: 1, huaijian_serial_arr: ['x'] })
  // This format has no nested `spare`, so the name is read from the line itself. The empty
  // `serial_nums` and `huaijian_serial_nums` are mere fallbacks and must not displace the filled
  // arrays.
  const flat = { ...used, equip_id: 5, total_price: 10, serial_nums: [], huaijian_serial_nums: [] }
  expect(spareLines([savedSpare(used), flat])).toMatchObject([used, used])
})

test('two lines of one spare change separately if pieces are not linked to machines', () => {
  const lines = [line(7), line(7)]
  // Both lines have equal contents. Only the identity of the objects in `pieces` tells them apart,
  // so the change reaches just the second.
  const [, copy] = rowsOfSpares(lines, false)
  expect(withChange(lines, copy!, { num: 3 }).map(({ num }) => num)).toEqual([1, 3])
})

// Each case gives the form, the settings, what the line holds and what is sent besides the common
// values. A store that the line has may still be left out: `receipt` goes by the settings alone,
// and `quote` has no `sendsStore`.
test.each<[keyof typeof spareRules, Partial<StockRules>, Partial<SpareLine>, object]>([
  ['create', { usesStock: false }, {}, { cost_price: 8, equip_id: 0 }],
  ['create', {}, { store_id: 4, equip_id: 9 }, { cost_price: 8, equip_id: 9, store_id: 4 }],
  ['edit', { usesStock: false }, { store_id: 4 }, { cost_price: 8 }],
  ['node', {}, { store_id: 4 }, { cost_price: 8, store_id: 4 }],
  ['receipt', { ownStockClosed: false }, { store_id: 4 }, { cost_price: 8, recycle_num: 0 }],
  ['record', { ownStockClosed: true }, { store_id: 4, equip_id: 9 }, { equip_id: 9, store_id: 4 }],
  ['money', { ownStockClosed: false }, { store_id: 4 }, { cost_price: 8, store_id: 4 }],
  ['money', { ownStockClosed: false }, {}, { cost_price: 8 }],
  ['quote', {}, { store_id: 4 }, {}],
])('%s, with %o, sends %o as %o', (form, options, held, sent) => {
  const common = { spare_id: 7, num: 1, price: '10', spare_serial_arr: [], spare_huaijian_serial_arr: [] }
  // `toEqual` ignores undefined properties, so a case that lists no `equip_id` also accepts one
  // sent as undefined. The 0 from `create` has to be listed.
  expect(spareEntries([line(7, held)], spareRules[form], stock(options))).toEqual([{ ...common, ...sent }])
})

test('spare parts without a store, or too many of one, are not sent', () => {
  const many = Array.from({ length: 101 }, () => line(7, { store_id: 1 }))
  // The limit counts lines of one piece each. The single line of 101 pieces below passes, because
  // it makes the order not linked.
  expect(spareError(many, spareRules.node, stock())).toBe('同一物料最多只能添加100个！')
  expect(spareError([line(7, { num: 101, store_id: 1 })], spareRules.node, stock())).toBeUndefined()
  expect(spareError([line(7, { store_flag: true })], spareRules.node, stock())).toBe('请选择仓库')
  // The same line is accepted here, as `record` doesn't set `needsStore`.
  expect(spareError([line(7, { store_flag: true })], spareRules.record, stock())).toBeUndefined()
  // From an engineer's own stock.
  expect(spareError([line(7)], spareRules.node, stock())).toBeUndefined()
})

// The boolean is `strictOnly`. In the first case both pieces list the same two numbers, which
// match the row's quantity of 2. A blank counts as not filled, so 'a' and ' ' give 1 of 2. Two
// blanks are fine unless the spare is strict. The last case has no entries at all, so it passes
// the first check and fails the one for missing numbers.
test.each<[SpareLine[], boolean, string | undefined]>([
  [[line(7, { huaijian_serial_arr: ['a', 'b'] }), line(7, { huaijian_serial_arr: ['a', 'b'] })], false, undefined],
  [[line(7, { num: 2, huaijian_serial_arr: ['a', ' '] })], false, '旧件的使用数量和序列号数量不一致'],
  [[line(7, { num: 2, huaijian_serial_arr: ['a', ' '] })], true, undefined],
  [[line(7, { num: 2, huaijian_serial_arr: ['', ' '] })], false, undefined],
  [[line(7, { num: 2, huaijian_serial_arr: ['', ' '], ...strict })], false, '旧件的使用数量和序列号数量不一致'],
  [[line(7, strict)], true, '严密模式的旧件序列号未填写'],
])('serial numbers of damaged parts: case %#', (lines, strictOnly, error) => {
  expect(damagedError(lines, stock(), strictOnly)).toBe(error)
  expect(damagedError(lines, stock({ serialized: false }), strictOnly)).toBeUndefined()
})

test('choosing a cost again adds to its first line', () => {
  const cost = (id: number, num: number) => ({ id, num, name: '', price: 1, cost_price: 0 })
  const after = addCosts([cost(3, 1.1), cost(3, 1), cost(9, 1)], [cost(3, 2.2), cost(4, 1)])
  // Plain floating point would give 3.3000000000000003 for 1.1 + 2.2. The second line of cost 3
  // keeps its 1, and the unknown cost 4 goes to the end.
  expect(after.map(({ id, num }) => [id, num])).toEqual([[3, 3.3], [3, 1], [9, 1], [4, 1]]) // prettier-ignore
})

test('removing a machine keeps its spare parts', () => {
  const lines = [line(7, { equip_id: 1 }), line(8, { equip_id: 2 })]
  // The removed part has the same id as the machine of the second line. Its `part_code` marks it
  // as a part, so that line keeps its link.
  const left = unlinkMachines(lines, [{ id: 1, name: '' }, { id: 2, name: '', part_code: 'P' }]) // prettier-ignore
  expect(left.map(({ equip_id }) => equip_id)).toEqual([undefined, 2])
})

test('sums are exact, and there is a discount only if the order has one', () => {
  const costs = [{ id: 3, name: '', num: 2, price: '0.1', cost_price: 0 }]
  expect(sumOf([line(1, { price: 0.2 })], costs)).toBe('0.40')
  // The order's price is 10% below its total, so 10% of 50 is taken off.
  expect(discountOf({ price: 90, total_price: '100' }, 50)).toBe('5.00')
  for (const price of [0, 100, 120, undefined]) expect(discountOf({ price, total_price: 100 }, 50)).toBe('0.00')
  const right = { goods_id: 3, malls_goods_id: 1, malls_order_id: 1, malls_order_record_id: 1, num: 2 }
  expect(subtract(sumOf(costs), paidByEntitlements(costs, [right]))).toBe('0.00')
  // The cost is listed twice with 2 units each, but the entitlement covers 2 units in all: 2 ×
  // 0.1, not 4 × 0.1.
  expect(paidByEntitlements([...costs, ...costs], [right])).toBe('0.20')
})
