/*
 * Checks how search criteria become query parameters, both for the list of orders and for the sums
 * shown with a tab. Each case pairs criteria with the exact query expected from `toQuery`.
 */
import { expect, test } from 'vitest'
import { type Criteria, priceQuery, toQuery } from './criteria'

/**
 * A case holds its title, the criteria and the query. Some criteria change their shape on the way:
 * a chosen class or review becomes a parameter of that name with the value 1, a due step one with
 * 2. Marks with a parameter of their own leave the list, and the others are joined with commas in
 * `tags`.
 */
const cases: [string, Criteria, object][] = [
  [
    'empty values are left out, 0 is not',
    { status: 0, keyword: '', type: [], tag: { kind: 'bqlx_name', value: '' }, is_staff_settle: 0 },
    { status: 0, is_staff_settle: 0 },
  ],
  [
    'names and lists are sent unchanged',
    { customer_name: '康宁', yjsm_time: ['2026-12-01', '2026-12-22'] },
    { customer_name: '康宁', yjsm_time: ['2026-12-01', '2026-12-22'] },
  ],
  [
    'class, due step and review',
    { orderCate: 'my_order', dueStep: 'is_check', review: 'receipt_shenhe' },
    { my_order: 1, is_check: 2, receipt_shenhe: 1 },
  ],
  ['marks with their own parameter', { marks: ['紧急', '曾转单', '重'] }, { is_jiaji: 1, tags: '曾转单,重' }],
  ['marks without tags', { marks: ['已超时'] }, { is_overrun: 1 }],
  ['only the chosen kind of tag', { tag: { kind: 'cus_tags_name', value: '大客户' } }, { cus_tags_name: '大客户' }],
  [
    'a field of the system',
    { field: { kind: 'system', field: 'remark', name: '备注', value: '急' } },
    { self_field: '备注', system_field: 'remark', system_field_val: '急' },
  ],
  [
    'a phone number as the cards show it',
    { field: { kind: 'system', field: 'mobile', name: '联系方式', value: '136 0221 9087' } },
    { self_field: '联系方式', system_field: 'mobile', system_field_val: '13602219087' },
  ],
  [
    'a field of the company',
    { field: { kind: 'self', field: 'f_7', name: '楼层', value: '3' } },
    { self_field: '楼层', self_field_val: '3' },
  ],
  ['a field without a value', { field: { kind: 'self', field: 'f_7', name: '楼层', value: '' } }, {}],
]

test.each(cases)('%s', (_, criteria, query) => expect(toQuery(criteria)).toEqual(query))

test('the sums of a tab are requested by order status', () => {
  // Tabs are not order statuses: tab 1 asks for status 99, tab 2 for 1 and tab 6 for 4. Tab 0
  // sends no status, and tab 5 uses a parameter of its own. The other criteria, here `is_pay`, are
  // kept.
  const asked = [0, 1, 2, 5, 6].map(tab => priceQuery({ status: tab, is_pay: 1 }))
  expect(asked).toEqual([
    { is_pay: 1 },
    { is_pay: 1, status: 99 },
    { is_pay: 1, status: 1 },
    { is_pay: 1, is_daishenhe: 1 },
    { is_pay: 1, status: 4 },
  ])
})
