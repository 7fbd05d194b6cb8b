/*
 * Checks how a tap changes the value of a filter and which texts the active filters show, using a
 * small set of company options.
 */
import { expect, test } from 'vitest'
import { toggleOption, filterTexts, type FilterOptions } from './controls'

const companyOptions: FilterOptions = {
  types: [{ id: 2, name: '电梯维修' }],
  engineers: [{ id: 3, name: '王海波' }],
  nodes: [],
  faults: [],
  marks: [],
  fields: {},
}

test('tapping an option selects or clears it', () => {
  const option = { id: 2, name: '中' }
  expect([undefined, 1, 2].map(value => toggleOption(value, option, 'one'))).toEqual([2, 2, 2])
  expect([undefined, 1, 2].map(value => toggleOption(value, option, 'orNone'))).toEqual([2, 2, undefined])
  // With 'many', a tap adds 2 to the list or takes it out: [1] becomes [1, 2], and [1, 2] becomes
  // [1].
  expect([undefined, [1], [1, 2]].map(value => toggleOption(value, option, 'many'))).toEqual([[2], [1, 2], [1]])
})

test('the texts of active filters', () => {
  // The keyword has no control, and the empty marks and field count as unset, so none of them gets
  // a text. The id 99 matches no engineer, which leaves just the title.
  const criteria = {
    keyword: '康宁',
    gdlx: 2,
    repair_man_id: '3',
    paidan_user_name: 99,
    is_staff_settle: 0,
    is_xietong: true,
    marks: [],
    author: '林',
    create_time: ['2026-12-01', '2026-12-22'],
    tag: { kind: 'cus_tags_name' as const, value: '大客户' },
    field: { kind: 'system' as const, field: 'remark', name: '备注', value: '' },
  }
  expect(filterTexts(criteria, companyOptions).map(({ text }) => text)).toEqual([
    '订单类型：电梯维修',
    '师傅是否结算：未结算',
    '协同订单',
    '维修人员：王海波',
    '客户标签：大客户',
    '制单人：林',
    '派单人',
    '提交时间：2026-12-01 至 2026-12-22',
  ])
})
