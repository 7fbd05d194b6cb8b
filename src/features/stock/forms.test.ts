/*
 * Sends one set of answers through every stock form to check the request that each builds, then
 * checks the messages for missing or wrong choices. The two lines differ in holder, serial numbers
 * and remark, so that both the filled and the empty case of each column show up.
 */
import { expect, test } from 'vitest'
import { bodyOf, linesError, partyError, type StockAnswers, type StockFormName, stockForms } from './forms'
import { lotOf, type StockLine } from './lines'

const store = { id: 1, name: '中心仓' }
const [wang, liu] = [
  { id: 3, name: '王海波' },
  { id: 4, name: '刘志强' },
]
const line: StockLine = {
  spare: { id: 7, spare_name: '驱动板', spare_code: 'W7' },
  holder: { store_id: 2, name: '分仓' },
  numbered: true,
  held: { good: 5, damaged: 1 },
  money: '86',
  remark: '急用',
  asked: { good: lotOf([{ number: 'A1', photo: 'a.png' }, { number: 'A2' }]), damaged: { num: 1, serials: [] } },
}
/**
 * Without a holder, this line gets the form's store if the form is held by a store: `store_ids` is
 * [2, 1]. A draw leaves the line alone and sends [2, 0].
 */
const byHand: StockLine = {
  ...line,
  spare: { ...line.spare, id: 8 },
  holder: undefined,
  numbered: false,
  money: 5,
  remark: undefined,
  asked: { good: { num: 3, serials: [] }, damaged: lotOf([]) },
}
const answers: StockAnswers = {
  store_id: store,
  staff_id: wang,
  distribution_user_id: liu,
  user_id: liu,
  spare_ids: [line, byHand],
}

/**
 * Each line has an entry even without serial numbers, so that positions match `spare_ids`.
 */
const serials = { spare_serial_arr: [['A1', 'A2'], []], spare_huaijian_serial_arr: [[], []] }
/**
 * A2 has no photo; its '' keeps the photos in step with the numbers.
 */
const photos = { spare_serial_img_arr: [['a.png', ''], []], spare_huaijian_serial_img_arr: [[], []] }
const ids = { spare_ids: [7, 8] }
const counts = { ...ids, store_ids: [2, 1], nums: [2, 3], huaijian_num: [1, 0] }
const stock = (type: number) => ({ type, store_id: [2, 1], ...counts, ...serials, ...photos })
const { spare_serial_arr } = serials

test.each<[StockFormName, object]>([
  ['in', { ...stock(1), cost_price_arr: ['86', 5] }],
  ['out', { ...stock(2), bjremark: ['急用', ''] }],
  ['loss', stock(3)],
  ['surplus', stock(4)],
  ['draw', { type: 5, ...ids, nums: [2, 3], store_ids: [2, 0], spare_serial_arr }],
  ['redraw', { ...ids, nums: [2, 3], store_ids: [2, 0], spare_serial_arr }],
  ['allot', { type: 7, store_id: 1, distribution_user_id: 4, ...counts, spare_serial_arr }],
  ['repair', { type: 11, store_id: 1, ...ids, huaijian_num: [1, 0], spare_huaijian_serial_arr: [[], []] }],
  ['giveBack', { type: '6', store_id: 1, ...ids, nums: [2, 3], huaijian_nums: [1, 0], ...serials }],
  ['giveBackFor', { type: '6', store_id: 1, user_id: 4, ...ids, nums: [2, 3], huaijian_nums: [1, 0], ...serials }],
  ['editGiveBack', { store_id: 1, store_ids: [1, 1], ...ids, nums: [2, 3], huaijian_nums: [1, 0], ...serials }],
  [
    'transfer',
    { type: 8, staff_id: 3, distribution_user_id: 4, ...ids, nums: [2, 3], spare_serial_arr: [['A1', 'A2'], null] },
  ],
  ['shortage', { type: 12, ...ids, nums: [2, 3], huaijian_num: [1, 0], ...serials, ...photos }],
])('%s: company fields do not overwrite the keys of the request', (name, body) => {
  // `type` and `nums` clash with document keys on purpose. `repair` has no `nums` column, so there
  // the company's value remains.
  const fields = { remark: '月底盘点', type: '自定义', nums: '自定义' }
  // `redraw` and `editGiveBack` send no type of their own, so the company's field of that name
  // goes through.
  const own = 'type' in body ? {} : { type: '自定义' }
  expect(bodyOf(stockForms[name], answers, fields)).toEqual({ remark: '月底盘点', nums: '自定义', ...own, ...body })
})

// `giveBack` passes without a store because the user holds the pieces. `allot` needs an engineer
// too, as it loads the fields of a transfer.
test.each<[StockFormName, Partial<StockAnswers>, string | undefined]>([
  ['out', {}, '请选择仓库'],
  ['giveBack', {}, undefined],
  ['allot', { store_id: store }, '请选择师傅'],
  ['transfer', { staff_id: wang, distribution_user_id: wang }, '出货师傅与师傅为同一人'],
  ['transfer', { staff_id: wang, distribution_user_id: liu }, undefined],
])('the store and engineers of %s with %j: %s', (name, chosen, error) =>
  expect(partyError(stockForms[name], chosen)).toBe(error),
)

// Each case changes `line`, which repairs one damaged piece of one held. `strict` fails because
// that piece has no serial number. For `out`, 999 pieces pass although 5 are held, since
// `linesError` compares with the stock only for `bare` forms.
test.each<[StockFormName, Partial<StockLine>, string | undefined]>([
  ['repair', {}, undefined],
  ['repair', { asked: byHand.asked }, '驱动板：修复数量为0时，不能提交'],
  ['repair', { held: { good: 9, damaged: 0 } }, '驱动板：修复数量不能大于损耗库存'],
  ['repair', { strict: true }, '驱动板：修复数量和序列号数量不一致'],
  ['in', { asked: { good: lotOf([]), damaged: lotOf([]) } }, '驱动板：数量为0时，不能提交'],
  ['out', { asked: { ...line.asked, good: { num: 999, serials: [] } } }, undefined],
])('the lines of %s with %j: %s', (name, more, error) =>
  expect(linesError(stockForms[name], { spare_ids: [{ ...line, ...more }] })).toBe(error),
)
