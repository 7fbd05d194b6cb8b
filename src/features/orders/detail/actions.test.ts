/*
 * Pins down what each kind of user may do with an order: the buttons of the bar, the entries of
 * the menu and the tabs. A case signs in one of `people` with `as`, then describes an order by its
 * differences from a default one. `bar` and `menu` filter the possible actions through
 * `offeredFor` and join their texts, so the order of actions is checked too. The user and rights
 * live in the shared `stored`, so `as` must run before the actions are computed.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import dayjs from 'dayjs'
import type { StepKind } from '@/api/endpoints/order'
import type { Order } from '@/api/endpoints/order_detail'
import { stored, type User } from '@/api/stored'
import { offeredFor } from '@/ui/records/actions'
import { barOf } from './bar'
import { menuOf } from './menu'
import { tabsOf } from './tabs'

// Storage starts empty and drops writes, so no case depends on saved data. Vitest hoists this call
// above the imports, so modules already get the stub while they load.
vi.mock('@/platform/storage', () => ({
  readAll: () => ({}),
  onOutsideChange: () => {},
  write: () => {},
}))

/** The engineer is user 3; the dispatcher belongs to the head office and looks after dealer 8. */
const people = {
  admin: { id: 1, user_type: 1, roler_type: 1 },
  dispatcher: { id: 2, repair_network_scope: [8] },
  engineer: { id: 3 },
  dealer: { id: 4, network_id: 8 },
} satisfies Record<string, Partial<User>>

type Who = keyof typeof people
interface Given extends Omit<Partial<Order>, 'node_data'> {
  /** The kind of the present step, whose button says 下一步; empty for one of the company's own. */
  at?: StepKind | ''
  /**
   * Further settings of the present step, merged over its button text.
   */
  switches?: Record<string, unknown>
}

/**
 * Signs in a person with `rights`, a comma-separated list of operations on orders. Both values are
 * replaced, so nothing carries over from the case before. The head office's `network_id` 0 is the
 * default, which the dealer's 8 overrides.
 */
function as(who: Who, rights = '') {
  Object.assign(stored, {
    user: { network_id: 0, ...people[who] },
    using: [{ name: 'repair_order', operation: rights }],
  })
}
// `as` leaves this switch alone, so a test that turns it on would otherwise change the ones after
// it.
beforeEach(() => void delete stored.has_network)

/**
 * An omitted `at` and an empty one differ: the first gives an order without a present step, the
 * second a step without a `trueId`. The comparison with undefined keeps them apart. `more` comes
 * last, so a case can override any default.
 */
const order = ({ at, switches, ...more }: Given): Order => ({
  id: 1,
  order_sn: 'WX1',
  status: 3,
  type: 1,
  network_id: 0,
  repair_man_id: 3,
  node_data:
    at === undefined
      ? {}
      : { node_data: { id: 1, name: '', trueId: at || undefined, data: { btn: '下一步', ...switches } } },
  ...more,
})
const texts = (actions: { text: string }[]) => actions.map(({ text }) => text).join(' ')
const bar = (given: Given) => texts(offeredFor(order(given), barOf(order(given))))
const menu = (given: Given) => texts(offeredFor(order(given), menuOf(order(given))))

// Each row holds the expected buttons, the person, the rights and the order; an empty text means
// no button. Neighbouring rows often differ in one field, to show what decides. The dispatcher may
// go on with an order of dealer 8, who is in `repair_network_scope`, but not with one of dealer 9.
// Likewise `hz_check_list` ['2'] names the dispatcher, whose id is the number 2, while ['5'] shuts
// them out despite the right.
test.each<[string, Who, string, Given]>([
  // These states take precedence over those below.
  ['', 'admin', '', { at: 'slgd', is_archive: 1, is_stop: 1 }],
  ['继续', 'engineer', 'jixu', { at: 'gdhz', receipt_shenhe: 2, is_stop: '1' }],
  ['', 'engineer', '', { is_stop: 1 }],
  ['', 'admin', '', { is_stop: 1, cancel_order_status: 1 }],
  ['取消审核', 'admin', '', { at: 'slgd', cancel_order_status: 1 }],
  ['', 'dispatcher', '', { at: 'slgd', cancel_order_status: 1 }],
  // Steps before the receipt.
  ['签到', 'engineer', '', { is_sign: 2 }],
  ['', 'engineer', '', { is_sign: 2, is_xunjian_order: 1 }],
  ['下一步', 'dispatcher', 'scope_zhipai', { at: 'slgd', status: 0 }],
  ['下一步', 'dispatcher', '', { at: 'slgd', status: 0, network_id: 8 }],
  ['', 'dispatcher', '', { at: 'slgd', status: 0, network_id: 9 }],
  ['', 'dealer', 'zhipai', { at: 'fpwd', status: 1 }],
  ['指派', 'dispatcher', 'zhipai', { at: 'ljjd', status: 2, is_pond: 1, repair_man_id: 0 }],
  ['拒绝 下一步', 'engineer', 'refuse', { at: 'ljjd', status: 2 }],
  ['下一步', 'dealer', 'huizhi', { at: 'ljjd', status: 2, is_pond: 1, repair_man_id: 0, network_id: 8 }],
  ['', 'dealer', 'huizhi', { at: 'ljjd', status: 2, is_pond: 1, repair_man_id: 0, network_id: 9 }],
  [
    '结束',
    'dispatcher',
    'over_order',
    { xzgd_node_data: { id: 'xzgd', trueId: 'xzgd', name: '', data: { is_open_zjjs: 1 } } },
  ],
  // Receipts.
  ['下一步', 'engineer', 'huizhi', { at: 'gdhz', receipt_shenhe: -1 }],
  ['下一步', 'dealer', 'huizhi', { at: 'gdhz', receipt_shenhe: 2, is_xietong: 1 }],
  ['', 'dealer', 'huizhi', { at: 'gdhz', receipt_shenhe: 2 }],
  ['回执审核', 'dispatcher', 'receipt_shenhe', { at: 'gdhz', receipt_shenhe: 1 }],
  ['回执审核', 'dispatcher', 'receipt_shenhe', { receipt_shenhe: 1, at: 'gdhz', switches: { hz_check_list: ['2'] } }],
  ['', 'dispatcher', 'receipt_shenhe', { receipt_shenhe: 1, at: 'gdhz', switches: { hz_check_list: ['5'] } }],
  // Approvals by work flow.
  ['审核', 'engineer', '', { at: 'gdhz', receipt_shenhe: 1, work_flow_id: 7, has_appoval_permission: 1 }],
  [
    '选择审核人',
    'engineer',
    '',
    { at: '', work_flow_id: 7, add_appoval_btn: 1, has_appoval_permission: 1, task_id: 5 },
  ],
  ['', 'engineer', '', { at: '', work_flow_id: 7, has_appoval_permission: 1 }],
  ['选择抄送人', 'dealer', '', { at: 'gdhz', work_flow_id: 7, task_status: 3 }],
  ['下一步', 'dealer', '', { at: 'gdzf', work_flow_id: 7, task_status: 3, status: 4 }],
  ['下一步', 'engineer', '', { at: '', work_flow_id: 7, task_status: 2 }],
  // Completed orders.
  ['回访 费用结算', 'admin', '', { status: 4, is_return_visit: 2 }],
  ['回访审核 取消结算', 'admin', '', { status: 4, is_return_visit: 2, huifang_shenhe: 1, is_jiesuan: 1 }],
  ['', 'dispatcher', 'huifang_shenhe', { status: 4, huifang_shenhe: 1, at: 'gdhz' }],
  ['重新支付', 'engineer', '', { status: 4, pay_type: '欠款', is_pay: 1 }],
  // Being an administrator isn't enough.
  ['', 'admin', '', { zanting_shenhe: 1 }],
  ['暂停审核', 'engineer', 'zanting_shenhe', { zanting_shenhe: 1 }],
])('the bar offers "%s" to %s with "%s"', (offered, who, rights, given) => {
  as(who, rights)
  expect(bar(given)).toBe(offered)
})

test('a refused new order can be resubmitted: with dealers while 待指派, otherwise at its first step', () => {
  as('engineer')
  expect(bar({ status: 1, add_shenhe: 3 })).toBe('')
  expect(bar({ status: 0, add_shenhe: 3, at: 'xzgd' })).toBe('重新提交')
  stored.has_network = true
  // The same order offered nothing three lines earlier; the switch for dealers alone makes the
  // difference.
  expect(bar({ status: 1, add_shenhe: 3 })).toBe('重新提交')
})

test('with dealers, a new order is reviewed by the reviewers that its first step names', () => {
  stored.has_network = true
  as('dispatcher', 'receipt_shenhe')
  expect(bar({ status: 1, add_shenhe: 1, at: 'xzgd' })).toBe('')
  // The dispatcher has id 2. Being named in `shenhe_users` is what counts, as the right to review
  // receipts wasn't enough above.
  expect(bar({ status: 1, add_shenhe: 1, at: 'xzgd', switches: { shenhe_users: [2] } })).toBe('新增审核')
})

const rules = (order_basics_set: object) => ({
  gdlx: { order_basics_set, order_process: [] } as unknown as Order['gdlx'],
})
/**
 * Returns the last second of a day, `ago` days back. At 15:00, `days(8)` is only 7 days and 15
 * hours old, so counting full 24-hour spans would give 7 and still allow rework within 7 days. The
 * cases below thus require calendar days.
 */
const days = (ago: number) => dayjs().subtract(ago, 'day').endOf('day').format('YYYY-MM-DD HH:mm:ss')

// 置顶 needs no right, but others can vanish despite one: an archived order offers no 编辑 even with
// `edit`. For the administrator, a paused order loses 暂停, 取消 and 转单, and a pending cancellation
// also removes 修改价格. The last case has the right and a recent completion, but its order type
// doesn't open rework.
test.each<[string, Who, string, Given]>([
  ['取消置顶 取消归档 导出PDF', 'engineer', 'cancel_guidang,export,edit', { status: 4, is_archive: 1, is_top: 1 }],
  ['置顶', 'engineer', '', {}],
  ['置顶 选择标签 编辑 暂停 取消 转单 修改价格 催单 再次下单', 'admin', '', {}],
  ['置顶 选择标签 编辑 修改价格 催单 再次下单', 'admin', '', { is_stop: 1 }],
  ['置顶 选择标签 编辑 催单 再次下单', 'admin', '', { is_stop: 1, cancel_order_status: 1 }],
  ['置顶 暂停 转单 释放 维修记录', 'engineer', 'zanting,transfer,release_order', { is_pond: 1, is_open_dengji: 1 }],
  // Only if the order type has the dealers' step: if not, `fpwd_node_data` is 0 or '0'.
  [
    '置顶 转派经销商 催单',
    'dispatcher',
    'zhipai',
    { network_id: 9, fpwd_node_data: { id: 'fpwd', trueId: 'fpwd', name: '' } },
  ],
  ['置顶 催单', 'dispatcher', 'zhipai', { network_id: 9, fpwd_node_data: '0' }],
  ['置顶 编辑回执', 'engineer', 'edit_order_receipt', { is_receipt: 1 }],
  ['置顶', 'engineer', 'edit_order_receipt', { is_receipt: 1, work_flow_id: 7, receipt_shenhe: 1 }],
  ['置顶 确认报价', 'engineer', 'confirm_quote_order', { at: 'fwbj', quote_order_status: 2 }],
  ['置顶 编辑 归档', 'engineer', 'edit_complete_order,guidang', { status: 4 }],
  ['置顶', 'engineer', 'edit_complete_order,guidang', { status: 4, is_rework: 1 }],
  ['置顶 归档', 'engineer', 'guidang', { status: 4, is_rework: 1, rework_is_all_complete: 1 }],
  // Completed late in the day, seven or eight days ago.
  [
    '置顶 返修',
    'engineer',
    'rework',
    { status: 4, complete_time: days(7), ...rules({ is_open_rework: 1, rework_max_days: 7 }) },
  ],
  [
    '置顶',
    'engineer',
    'rework',
    { status: 4, complete_time: days(8), ...rules({ is_open_rework: 1, rework_max_days: 7 }) },
  ],
  ['置顶', 'engineer', 'rework', { status: 4, complete_time: days(1), ...rules({}) }],
])('the menu offers "%s" to %s with "%s"', (offered, who, rights, given) => {
  as(who, rights)
  expect(menu(given)).toBe(offered)
})

test('an order type can hide tabs, except for acceptance orders', () => {
  const gdlx = {
    tabs_app_set: [
      { fieldName: 'shenpi', display: 0 },
      { fieldName: 'jilu', display: '1' },
    ],
  } as Order['gdlx']
  const names = (given: Given) => tabsOf(order(given)).map(({ name }) => name)
  // The exact count would also reveal a further tab that goes missing, such as by misreading the
  // text '1' as hidden.
  expect(names({ gdlx })).toHaveLength(9)
  expect(names({ gdlx })).not.toContain('订单审核')
  // The same settings have no effect here: acceptance orders show exactly these four tabs, in this
  // order.
  expect(names({ gdlx, is_xunjian_order: 1 })).toEqual(['验收维修项目', '订单时间轴', '订单信息', '订单流程'])
})
