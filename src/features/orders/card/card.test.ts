/*
 * Checks the texts on an order card: its single state badge, its small chips and its rows of
 * fields. `order` supplies a bare order with status 3, so each case lists just the fields that
 * change the outcome. The expected texts also fix which rule wins and in what order chips and rows
 * appear.
 */
import { expect, test } from 'vitest'
import type { OrderItem } from '@/api/endpoints/order'
import { chipsOf, stateOf } from './badges'
import { rowsOf } from './rows'

const order = (more: Partial<OrderItem>): OrderItem => ({ id: 1, order_sn: 'WX1', status: 3, ...more })

// The first matching rule wins: ratings, then steps, then statuses, so `is_comments` '2' beats
// `is_sign` 2. Steps count only below status 4, which is why a completed order with `is_pay` 2
// stays 已完成. Status 9 has no name and gets no badge.
test.each<[string | undefined, Partial<OrderItem>]>([
  ['进行中', {}],
  ['待接单', { status: 2 }],
  [undefined, { status: 9 }],
  ['待评价', { is_comments: '2', is_sign: 2 }],
  ['待审核', { status: 1, add_shenhe: 1, is_accept: 2 }],
  ['待受理', { status: 1, is_accept: 2 }],
  ['待签到', { is_sign: 2, is_offer: 2 }],
  ['待回执审核', { receipt_shenhe: 1, is_sign: 2 }],
  ['待取消审核', { cancel_order_status: 1 }],
  ['已完成', { status: 4, is_pay: 2, receipt_shenhe: 1 }],
  ['回访审核中', { status: 4, huifang_shenhe: 1 }],
  ['进行中', { huifang_shenhe: 1 }],
])('the state badge says %s', (text, more) => expect(stateOf(order(more))?.text).toBe(text))

// A chip with a mark needs both its flag and that mark in the company's list. Tags appear in the
// order of `taggedMarks`, not in their own, and are compared whole: 重大 doesn't count as 重.
test.each<[string, Partial<OrderItem>, string[]]>([
  ['订单超时 高 急', { is_overrun: 1, is_jiaji: '1', priority: '高' }, ['已超时', '紧急']],
  ['协', { is_overrun: 1, is_jiaji: 1, is_xietong: 1 }, []],
  ['曾转单 重', { tags: ['重', '曾转单', '未签字'] }, ['曾转单', '重']],
  ['曾转单 重', { tags: '重,曾转单,未签字' }, ['曾转单', '重']],
  ['', { tags: '重大' }, ['重']],
])('chips: %s', (texts, more, marks) =>
  expect(
    chipsOf(order(more), marks)
      .map(({ text }) => text)
      .join(' '),
  ).toBe(texts),
)

/** The rows as text: fields separated by "|", the `tool` in brackets. */
const drawn = (...asked: Parameters<typeof rowsOf>) =>
  rowsOf(...asked).map(cells =>
    cells
      .map(({ label, text, phone, tool }) => [label, text, phone, tool && `[${tool}]`].filter(Boolean).join(' '))
      .join(' | '),
  )

test('the default card leaves out missing values, except the address', () => {
  const full = { trouble_des: '不制冷', custome_name: '康宁医院', contact: '赵工', mobile: '13602219087' }
  // The id makes the engineer's cell appear, but the name is its text. The phone number is grouped
  // with non-breaking spaces.
  expect(drawn(order({ ...full, repair_man_id: 3, repair_man_name: '王海波', xietong_man_list: '刘志强' }))).toEqual([
    '不制冷',
    '客户名称 康宁医院 [customer]',
    '联系方式 赵工 136\u00A00221\u00A09087 [phone]',
    '上门地址',
    '维修人员 王海波 | 协同 刘志强',
  ])
})

// A `jiesuan_status` of 0 is empty and gives no row; 4 lies beyond the three texts, so
// `is_jiesuan` decides.
test.each<[string, Partial<OrderItem>, string[]]>([
  ['is_free', { is_free: '4' }, ['保外收费']],
  ['is_jiesuan', {}, ['未结算']],
  ['jiesuan_status', { jiesuan_status: 0 }, []],
  ['jiesuan_status', { jiesuan_status: 4, is_jiesuan: 1 }, ['已结算']],
  ['address', { address: '东风西路', distance: 3 }, ['东风西路 (距离：3公里) [map]']],
  ['gdlx_name', { gdlx_name: '空调维修' }, ['空调维修 [pay]']],
])("a company's own column %s of %o", (fieldName, more, rows) =>
  expect(drawn(order(more), [[{ fieldName }]], { showDistance: true, pageType: 1 })).toEqual(rows),
)

test('a phone number beside another field has no buttons, and acceptance orders have their own rows', () => {
  // The second column makes the row crowded even though `depart_name` is empty and draws nothing,
  // so the phone button is left out.
  const layout = [[{ fieldName: 'contact_mobile' }, { fieldName: 'depart_name' }]]
  expect(drawn(order({ contact: '赵工', mobile: '02038776120' }), layout)).toEqual(['赵工 02038776120'])
  // The layout is ignored here, the empty plan name drops its row, and the missing count of
  // finished machines shows as 0.
  const periodic = { is_xunjian_order: 1, equipment_count: 5, xj_data: { xunjian_time: '2026-12-22', plan_name: '' } }
  expect(drawn(order(periodic), layout)).toEqual(['验收时间 2026-12-22', '完成情况 0 / 5 [progress]'])
})
