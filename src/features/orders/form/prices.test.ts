/*
 * Checks, on one small order, how the amounts and entries that receipts, steps and price edits
 * send follow from lines, typed amounts and saved values. The order's lines add up to 190 (3 × 50
 * and 2 × 20), while its saved total is 100, its price 90 and its order_all_price 88, so a result
 * shows which of them it came from. Tests share this order and vary it by spreading it into
 * copies. The user in `stored` is shared as well and stays set after the test that assigns it.
 */
import { expect, test } from 'vitest'
import type { NodeRecord, Order } from '@/api/endpoints/order_detail'
import type { FieldDef } from '@/api/fields'
import { stored } from '@/api/stored'
import { isLinked, rowsOfSpares, type SpareLine, withCount } from './lines'
import { amountError, amountOff, subtract, totalOf, validDiscount } from './money'
import { amountEntry, costEntries, duePrices, priceAnswers, quoteEntries } from './priceEdit'
import { receiptAnswers, receiptPrices } from './receipt'
import { isQuote, stepAnswers, stepPrices } from './step'

const spare = { spare_name: '电容' }
const order = {
  id: 7,
  price: 90,
  total_price: 100,
  order_all_price: 88,
  custome_id: 1,
  remark: '小心狗',
  spare_detail: [{ spare_id: 9, spare, num: 2, price: 20, cost_price: 6, serial_nums: [], huaijian_serial_nums: [] }],
  order_detail: [{ id: 51, goods_id: 3, goods_name: '检测', num: 3, price: 50, cost_price: 0 }],
  more: [{ field: 'yuanyin', field_val: '老化' }],
} as unknown as Order
/**
 * Belongs to the order's cost through goods_id 3. The 51 of the saved row plays no part, as a cost
 * in a form has the goods id as its `id`.
 */
const entitlement = { goods_id: 3, malls_goods_id: 1, malls_order_id: 2, malls_order_record_id: 4, num: 1 }

// One unit of 50 is taken off 190, which leaves 140.00. The price stays at the saved
// order_all_price, 88, whatever is deducted.
test('a receipt deducts entitlements, at most for the quantity of their cost', () => {
  const answers = receiptAnswers({ ...order, use_quanyi_list: [entitlement] })
  expect(receiptPrices(order, answers)).toEqual({
    price: 88,
    total_price: '140.00',
    cost_price: '10.00',
    deduction_price: 50,
    use_quanyi_list: [{ malls_goods_id: 1, malls_order_id: 2, num: 1 }],
  })
  // Three visits are prepaid, by two orders of the shop.
  const use_quanyi_list = [entitlement, { ...entitlement, malls_order_id: 5, num: 2 }]
  // With a quantity of 1, the first entitlement takes the only unit and the second drops out. With
  // 2, the second offers 2 units but is cut to the 1 that remains.
  const used = (num: number) =>
    receiptPrices(order, { ...answers, use_quanyi_list, p_list: answers.p_list!.map(cost => ({ ...cost, num })) })
  expect(used(1)).toMatchObject({ total_price: '40.00', deduction_price: 50, use_quanyi_list: [{ malls_order_id: 2 }] })
  expect(used(2).use_quanyi_list).toMatchObject([{ num: 1 }, { malls_order_id: 5, num: 1 }])
  // Without the cost no unit is left to pay for, so the two entitlement keys are left out instead
  // of being sent as an empty list and 0.
  expect(receiptPrices(order, { ...answers, p_list: [] })).toEqual({
    price: 88,
    total_price: '40.00',
    cost_price: '10.00',
  })
})

// The empty spare_detail of the last receipt is ignored, since the lines come from the order. The
// order's own `more` isn't carried over either, hence no yuanyin.
test('a new receipt repeats the texts of the last one, but not its lines', () => {
  const latest_receipt = {
    repair_content: '已换',
    receipt_more: [{ field: 'jieguo', field_val: '好' }],
    spare_detail: [],
  }
  const answers = receiptAnswers({ ...order, latest_receipt })
  expect(answers).toMatchObject({ repair_content: '已换', jieguo: '好', spare_list: [{ spare_id: 9, num: 2 }] })
  expect(answers).not.toHaveProperty('yuanyin')
})

test.each([
  [2, 7, '2'],
  [2, 3, '1'],
  [undefined, 7, '1'],
])('stock source %s in an order of engineer %i becomes %s', (useBy, repair_man_id, source) => {
  // Has to be set before the answers are built: a saved 2 survives only if the order isn't this
  // user's, so engineer 7 keeps it and engineer 3 turns it into 1.
  stored.user = { id: 3 } as typeof stored.user
  expect(receiptAnswers({ ...order, useBy, repair_man_id }).useBy).toBe(source)
})

test('a new step starts with its own fields empty, an edit with the saved answers', () => {
  const fields = [{ fieldName: 'yuanyin', defType: 'self' }] as FieldDef[]
  expect(stepAnswers(order, fields)).toMatchObject({ remark: '小心狗' })
  expect(stepAnswers(order, fields)).not.toHaveProperty('yuanyin')
  // The order's remark wins over the old one in the record, but yuanyin, which is a field of the
  // step itself, comes from the record and not from the order's 老化.
  const ext_data_list = { remark: '旧', more: [{ field: 'yuanyin', field_val: '进水' }] }
  expect(stepAnswers(order, fields, { ext_data_list } as unknown as NodeRecord)).toMatchObject({
    remark: '小心狗',
    yuanyin: '进水',
  })
})

test('a typed amount is kept until a line changes; the discount stays that of the order', () => {
  // The typed 80 carries the total it was typed for. It holds while the total is still 190.00;
  // without the cost the total is 40.00, so the price falls back to the order's 88.
  const answers = { ...stepAnswers(order, []), paid: { amount: '80', total: '190.00' } }
  expect(stepPrices(order, answers, false)).toEqual({ total_price: '190.00', cost_price: '19.00', price: '80' })
  expect(stepPrices(order, { ...answers, p_list: [] }, false)).toEqual({
    total_price: '40.00',
    cost_price: '19.00',
    price: 88,
  })
})

// For a quote, 350.00 less the discount of 19.00 gives 331.00; any other step keeps 88. A quote
// whose lines are all gone keeps 88 too.
test('the price of a quote follows its lines', () => {
  const answers = stepAnswers(order, [])
  const added = { id: 4, name: '', num: 1, price: 160, cost_price: 0 }
  const lines = { ...answers, p_list: [...answers.p_list!, added] }
  const sums = { total_price: '350.00', cost_price: '19.00' }
  expect(stepPrices(order, lines, true)).toEqual({ ...sums, price: '331.00' })
  expect(stepPrices(order, lines, false)).toEqual({ ...sums, price: 88 })
  expect(stepPrices(order, { p_list: [], spare_list: [] }, true).price).toBe(88)
})

test.each([
  ['fwbj', undefined, true],
  ['fwbj', '服务报价', true],
  ['fwbj', '故障检测', false],
  ['gzjc', undefined, false],
  ['gdhz', '服务报价', false],
])('an order at %s with a record of %s is a quote: %s', (trueId, node_name, quotes) => {
  // At fwbj, a record counts as a quote only if it has the current node's name; without a record,
  // the node alone decides.
  const cur_node_name = trueId === 'fwbj' ? '服务报价' : '其他'
  const at = { ...order, cur_node_name, node_data: { node_data: { id: trueId, trueId } } } as unknown as Order
  expect(isQuote(at, node_name ? { node_name } : undefined)).toBe(quotes)
})

// The lines are unchanged, so the saved 88 stays, not the 171 that 190.00 less 19.00 would give.
test('an edited quote keeps its price', () => {
  const at = { ...order, cur_node_name: '服务报价', node_data: { node_data: { trueId: 'fwbj' } } } as unknown as Order
  const record = { node_name: '服务报价', ext_data_list: {} } as NodeRecord
  expect(stepPrices(at, stepAnswers(at, [], record), true).price).toBe(88)
})

// A saved amount can't be cleared, but one that was never there may stay missing. Zero is a valid
// amount, unlike an empty text.
test.each([
  ['abc', '88', false],
  ['-5', '88', false],
  ['1.2.3', '88', false],
  ['', '88', false],
  ['0', '88', true],
  ['12.50', '88', true],
  [undefined, '', true],
])('"%s" for a saved amount of "%s" can be sent: %s', (typed, saved, isFine) => {
  expect(amountError('总价', typed, saved)).toBe(isFine ? undefined : '请输入正确的总价')
})

test('the total of an order is kept until a line changes', () => {
  const loaded = { p_list: [{ price: 12.5, num: 2 }], spare_list: [] }
  // The lines add up to 25, yet the saved 100 is returned, and the missing spare_list counts as no
  // change. With the added line, the sum applies: 2 × 12.5 + 3 × 0.1 = 25.30.
  expect(totalOf(order, { p_list: loaded.p_list }, loaded)).toBe('100.00')
  expect(totalOf(order, { ...loaded, p_list: [...loaded.p_list, { price: '0.1', num: 3 }] }, loaded)).toBe('25.30')
})

// The rate says how many tenths remain to be paid: 8.5 leaves 85% of 200. An empty rate, 0 and 11
// give no discount.
test.each([
  [200, '8.5', '30.00', '170.00'],
  [200, '', '0.00', '200.00'],
  [200, '0', '0.00', '200.00'],
  [200, '11', '0.00', '200.00'],
])('from %d, a discount of "%s" takes off %s and leaves %s', (total, rate, off, left) => {
  expect(amountOff(total, rate)).toBe(off)
  expect(subtract(total, validDiscount(total, off))).toBe(left)
})

test('a discount is never more than the total', () => {
  // A discount above the total is dropped, not cut down to it: 250 on 200 gives 0.00, while
  // exactly 200 is accepted.
  expect([validDiscount(200, 250), validDiscount(200, -1), validDiscount(200, 200)]).toEqual(['0.00', '0.00', '200.00'])
})

const piece = (equip_id: number, more: Partial<SpareLine> = {}) =>
  ({ spare_id: 9, num: 1, equip_id, serial_arr: [], huaijian_serial_arr: ['x'], ...more }) as unknown as SpareLine

// Linked lines hold at most one unit each: going from 0.5 to 1.5 first fills the line to 1, then
// adds one of 0.5. Added lines copy the last machine but no damaged serial numbers, and a lower
// quantity removes lines from the end. Unlinked, the one line just gets the new number.
test.each<[SpareLine[], boolean, number, [equip_id: number, num: number, damaged: number][]]>([
  [[piece(1), piece(2)], true, 3, [[1, 1, 1], [2, 1, 1], [2, 1, 0]]], // prettier-ignore
  [[piece(1), piece(2)], true, 1, [[1, 1, 1]]],
  [[piece(1)], false, 3, [[1, 3, 1]]],
  [[piece(1, { num: 3 })], false, 5, [[1, 5, 1]]],
  [[piece(1, { num: 0.5 })], true, 1.5, [[1, 1, 1], [1, 0.5, 0]]], // prettier-ignore
])('new quantity of a spare: case %#', (lines, linked, num, left) => {
  const [row] = rowsOfSpares(lines, isLinked(lines, { linked: true }))
  const now = withCount(lines, row!, num, linked)
  expect(now.map(({ equip_id, num, huaijian_serial_arr }) => [equip_id, num, huaijian_serial_arr.length])).toEqual(left)
})

test.each([
  [300, '300.00'],
  ['99.999', '100.00'],
  [undefined, undefined],
])('a price of %s is shown as %s, and kept until another is typed', (saved, shown) => {
  const { staff_price } = priceAnswers({ ...order, staff_price: saved })
  expect(staff_price).toBe(shown)
  // The saved value goes back untouched: '99.999' is shown as 100.00 but still sent as '99.999',
  // and the number 300 stays a number.
  expect(amountEntry(staff_price, saved)).toBe(saved)
  expect(amountEntry('80', saved)).toBe('80')
})

test('total and price follow the lines of the order, until a user types them', () => {
  const { p_list = [], spare_list } = priceAnswers(order)
  // `typed` replaces answers of the form, `own` replaces saved values of the order.
  const due = (typed: object, own: object = {}) => {
    const { order_all_price, price } = duePrices({ ...order, ...own }, { p_list, spare_list, ...typed })
    return [order_all_price, price]
  }
  const oneMore = { p_list: p_list.map(line => ({ ...line, num: line.num + 1 })) }
  expect(due({})).toEqual(['88.00', '90.00'])
  // One more unit raises the lines from 190 to 240, and both saved amounts rise by the same 50. A
  // saved price of 0 stays 0, and amounts that would fall below zero become 0.00.
  expect(due(oneMore)).toEqual(['138.00', '140.00'])
  expect(due(oneMore, { price: 0 })).toEqual(['138.00', '0.00'])
  expect(due({ p_list: [] })).toEqual(['0.00', '0.00'])
  const typed = { order_all_price: { amount: '200', total: '240.00' } }
  expect(due({ ...oneMore, ...typed })).toEqual(['200', '140.00'])
  // The 200 was typed for a total of 240.00. Without the cost the total is 40.00, so it no longer
  // applies, and 88 less 150 ends at 0.00.
  expect(due({ ...typed, p_list: [] })).toEqual(['0.00', '0.00'])
  expect(due({ ...oneMore, paid: { amount: '120', total: '240.00' } })).toEqual(['138.00', '120'])
})

test('editing prices updates the saved costs by their current ids, and adds new ones', () => {
  const quote_data = { more: [{ field: 'price', field_name: '运费', field_val: '5', field_type: 'number' }] }
  const answers = priceAnswers({ ...order, quote_data })
  const added = { id: 4, cate_id: 2, name: '运费', num: 1, price: 5, cost_price: 0 }
  // Stands for a later save, which gave the row a new id and its price as a text. Matching by
  // goods id and numeric price still finds it.
  const savedAgain = { ...order, order_detail: order.order_detail!.map(line => ({ ...line, id: 61, price: '50.00' })) }
  const [changed, fresh] = costEntries(savedAgain, [...answers.p_list!, added])
  expect(changed).toMatchObject({ id: 61, goods_id: 3, num: 3 })
  expect(fresh).toEqual({ goods_id: 4, cate_id: 2, name: '运费', num: 1, price: 5, cost_price: 0 })
  // The order's price of 90 doesn't replace the 5, because the quote's field of the same name is
  // kept under a prefixed key.
  expect(quoteEntries({ ...order, quote_data }, { ...answers, price: 90 })).toEqual([
    { field: 'price', field_name: '运费', field_val: '5', field_type: 'number', is_array: false },
  ])
})
