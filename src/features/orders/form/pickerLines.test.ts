import { expect, test } from 'vitest'
import type { ChosenMachine } from '@/api/endpoints/equipment'
import { lineFor, lotOf, noLots, type StockLine } from '@/features/stock/lines'
import type { SpareLine } from './lines'
import { toggleMachine } from './machines'
import { fromPicker, toPicker, withoutNumbers } from './pickerLines'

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
const spare = { id: 7, spare_name: 'S7', spare_code: 'W7', sale_price: 12, money: 5 }
const row = (num: number, numbers: string[] = [], store_id = 1): StockLine => {
  const serials = numbers.map(number => ({ number }))
  const good = numbers.length ? lotOf(serials) : { num, serials }
  const line = lineFor(spare, true, { holder: { store_id, name: 'A' } })
  return { ...line, numbered: numbers.length > 0, asked: { ...noLots(), good } }
}
const machine = { equip_id: 3, equip_name: 'M' }

test('pieces of a spare are counted together, by store', () => {
  const lines = toPicker([piece({ serial_arr: ['a'] }), piece({ serial_arr: ['b'] }), piece({ store_id: 2 })])
  expect(lines.map(({ holder, asked }) => [holder?.store_id, asked.good.num, asked.good.serials.length])).toEqual([
    [1, 2, 2],
    [2, 1, 0],
  ])
})

test('existing pieces keep their price and machine; new ones get the chosen machine', () => {
  const before = [piece({ equip_id: 1 })]
  const linked = fromPicker([row(3)], before, true, machine)
  expect(linked.map(({ num, price, equip_id }) => [num, price, equip_id])).toEqual([
    [1, 9, 1],
    [1, 9, 3],
    [1, 9, 3],
  ])
  expect(fromPicker([row(3)], before, false)).toMatchObject([{ num: 3, price: 9 }])
  const several = [piece({ num: 3, equip_id: 1 })]
  expect(fromPicker([row(4)], several, true, machine)).toMatchObject([{ num: 4, equip_id: 1 }])
  expect(fromPicker([row(0)], before, true)).toEqual([])
  expect(fromPicker([row(1, [], 2)], before, true)).toMatchObject([{ price: 12, store_id: 2 }])
})

test.each([
  ['half a piece', [piece({ num: 0.5, equip_id: 1 })]],
  ['pieces with and without serial numbers', [piece({ serial_arr: ['a'], numbered: true }), piece({ equip_id: 1 })]],
  ['a line with fewer serial numbers than pieces', [piece({ num: 3, serial_arr: ['a'], numbered: true })]],
])('choosing another spare does not change %s', (_, before) => {
  expect(fromPicker(toPicker(before), before, true)).toEqual(before)
})

test.each<[string, StockLine, [num: number, price: number, numbers: string][]]>([
  [
    'nothing changes',
    row(5),
    [
      [2, 0, 'a'],
      [3, 9, ''],
    ],
  ],
  [
    'one more',
    row(6),
    [
      [2, 0, 'a'],
      [4, 9, ''],
    ],
  ],
  [
    'two fewer',
    row(3),
    [
      [2, 0, 'a'],
      [1, 9, ''],
    ],
  ],
  ['only one left', row(1), [[1, 0, 'a']]],
  [
    'other serial numbers',
    row(0, ['b', 'c', 'd']),
    [
      [2, 0, 'bc'],
      [1, 9, 'd'],
    ],
  ],
])('free and charged pieces keep their prices when counted together: %s', (_, counted, after) => {
  const before = [piece({ num: 2, price: 0, serial_arr: ['a'] }), piece({ num: 3 })]
  const numbers = counted.numbered
    ? counted
    : { ...counted, asked: { ...counted.asked, good: { ...counted.asked.good, serials: [{ number: 'a' }] } } }
  const lines = fromPicker([numbers], before, true, machine)
  expect(lines.map(({ num, price, serial_arr }) => [num, price, serial_arr.join('')])).toEqual(after)
})

test('a spare removed and added again keeps the price of its charged pieces', () => {
  const [counted] = toPicker([piece({ price: 0 }), piece()])
  expect(fromPicker([counted!], [], false)).toMatchObject([{ num: 2, price: 9 }])
})

test.each([true, false])('serial numbers of damaged parts are removed with their pieces, linked: %s', linked => {
  const damaged = { huaijian_serial_arr: ['x', 'y'], recycle_num: 1 }
  const before = linked ? [piece(damaged), piece(damaged)] : [piece({ ...damaged, num: 2 })]
  expect(fromPicker([row(1)], before, linked)).toMatchObject([{ num: 1, huaijian_serial_arr: ['x'] }])
})

test('fractions of a piece are kept', () => {
  const before = [piece({ num: 0.5, equip_id: 1 })]
  expect(fromPicker([row(1.5)], before, true).map(({ num, equip_id }) => [num, equip_id])).toEqual([
    [1, 1],
    [0.5, undefined],
  ])
})

test('a piece is matched by its serial number, and keeps its machine when that changes', () => {
  const damaged = { recycle_num: 1, huaijian_serial_arr: ['x'] }
  const before = [piece({ ...damaged, serial_arr: ['a'], equip_id: 1 }), piece({ serial_arr: ['b'], equip_id: 2 })]
  const after = fromPicker([row(3, ['b', 'c', 'd'])], before, true, machine)
  expect(after.map(({ serial_arr, equip_id, recycle_num }) => [...serial_arr, equip_id, recycle_num])).toEqual([
    ['b', 2, 0],
    ['c', 1, 1],
    ['d', 3, 0],
  ])
})

test('a piece without its serial number is kept while its row is open, then removed', () => {
  const before = [piece({ serial_arr: ['a'], equip_id: 1 }), piece({ store_id: 2 })]
  const opened = { ...row(0), numbered: true }
  expect(withoutNumbers([opened, row(0, [], 2)], before)).toEqual(before.slice(0, 1))
  expect(withoutNumbers([], before)).toEqual([])
})

const item = (id: number, custome_id: number): ChosenMachine => ({ id, name: '', custome_id })
const part = (id: number, custome_id: number): ChosenMachine => ({ ...item(id, custome_id), part_code: '' })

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
