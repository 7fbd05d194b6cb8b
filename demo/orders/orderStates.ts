/*
 * Holds sample states for orders as plain data: one list for open orders, and one for completed,
 * cancelled and returned ones. Each entry is a partial order whose `status` is required, and its
 * other values put the order into one situation, such as a pending approval or a missing payment.
 * An entry that names a `step` also needs a `type` that has this step: `own_parts` exists only in
 * type 3.
 */
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import type { Order } from './orders.ts'

/** With a `type`, only orders of that type have this state. */
export type State = Partial<Order> & Pick<Order, 'status'>

/**
 * The numbers behind these names have an order that other code compares, for example `status >=
 * completed` for finished reworks and `status < cancelled` for price changes.
 */
const { unaccepted, unassigned, assigned, underWay, completed, cancelled, returned } = orderStates

/**
 * Open orders get these states in turn, so that lists show all of them. A change of this list changes orders that tests
 * open by their ids.
 */
export const openStates: State[] = [
  { status: unassigned, is_top: 1, is_jiaji: 1, priority: '高' },
  { status: underWay, is_sign: 2, is_check: 2, is_overrun: 1, tags: ['已超时'] },
  { status: assigned },
  { status: underWay },
  { status: assigned, is_pond: 1 },
  { status: unaccepted },
  { status: underWay, receipt_shenhe: 1 },
  { status: unassigned, is_accept: 2 },
  { status: underWay, is_offer: 2, priority: '中' },
  { status: unassigned, add_shenhe: 1 },
  { status: underWay, is_check: 2 },
  { status: assigned, tags: ['曾转单'] },
  { status: unassigned },
  { status: underWay, is_appointment: 2 },
  { status: underWay, is_stop: 1, tags: ['曾暂停'] },
  { status: unassigned, add_shenhe: 3 },
  { status: underWay, is_recipt: 2, tags: ['返修订单'] },
  { status: underWay, is_pay: 2 },
  { status: assigned, priority: '低' },
  { status: underWay, zanting_shenhe: 1 },
  { status: underWay, receipt_shenhe: 2 },
  { status: assigned, is_pond: 1, is_jiaji: 1 },
  { status: assigned, cancel_order_status: 1 },
  { status: underWay, cancel_order_status: 3 },
  { status: underWay, quote_order_status: 2 },
  { status: underWay, pay_shenhe: 1, is_pay: 1 },
  { status: underWay, pay_shenhe: 3, is_pay: 2 },
  { status: unassigned, tags: ['重'], chong_abnormal_tags: '联系方式、上门地址' },
  { status: underWay, is_pond: 1 },
  { status: underWay, is_check: 2, tags: ['曾超时'], is_remote_solve: 1 },
  {
    status: underWay,
    is_xunjian_order: 1,
    description: '逐台检查运行声音、温度和安全装置，异常处拍照。',
  },
  { status: underWay, is_fuwu_order: 1 },
  { status: underWay, receipt_shenhe: 1, type: 3 },
  { status: unassigned, add_shenhe: 1, type: 3 },
  { status: underWay, pay_shenhe: 1, is_pay: 1, type: 3 },
  { status: underWay, step: 'own_trial', type: 3 },
  { status: underWay, step: 'own_parts', type: 3 },
]

/**
 * Shared by the completed entries except the two for type 2, which set their own `is_pay` and
 * leave `is_recipt` out.
 */
const paid = { is_pay: 1, is_recipt: 1 }

/**
 * The entries cover the ways in which an order can end, and the follow-ups after it: comments,
 * visits, settlement and archiving. Tests search for some of these combinations, such as a type 2
 * order with `huifang_shenhe` 3 or a completed order that isn't archived, so removing an entry can
 * leave them without an order.
 */
export const closedStates: State[] = [
  { status: completed, ...paid, is_comments: 1, star: 5, comment_content: '师傅很准时，修得很快' },
  { status: completed, ...paid, is_return_visit: 2 },
  { status: completed, ...paid, is_comments: 2 },
  { status: completed, ...paid, is_return_visit: 1, visit_content: '设备运行正常，客户满意' },
  // Lift repairs are paid monthly.
  { status: completed, is_pay: 3, jiesuan_status: 1, type: 2 },
  { status: completed, ...paid, is_jiesuan: 1, jiesuan_status: 4, jiesuan_user_name: '林嘉仪' },
  { status: completed, ...paid, is_return_visit: 2, huifang_shenhe: 1 },
  { status: completed, ...paid, tags: ['未签字'] },
  { status: completed, ...paid, is_comments: 1, star: 4, is_jiesuan: 1, jiesuan_status: 4, is_archive: 1 },
  { status: cancelled },
  { status: completed, ...paid, is_return_visit: 2, huifang_shenhe: 3 },
  { status: completed, is_pay: 2, jiesuan_status: 3, tags: ['已返修'], type: 2 },
  { status: completed, ...paid, jiesuan_status: 2, star: 3, is_comments: 1, suggest: '希望周末也能上门' },
  { status: returned },
  { status: completed, ...paid, is_jiesuan: 1, jiesuan_status: 4, is_archive: 1 },
]
