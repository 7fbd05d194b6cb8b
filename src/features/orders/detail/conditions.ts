import type { Order } from '@/api/endpoints/order_detail'
import { orderStates } from '@/api/endpoints/orderStates'
import { is, isMatch } from '@/api/flags'
import { stored } from '@/api/stored'
import { isAt, stepOf } from './order'
import { may } from './rights'

/** A condition for a button or menu item. */
export type OrderCondition = (order: Order) => boolean

export const isOpen: OrderCondition = ({ status }) => status < orderStates.completed
export const isAcceptance: OrderCondition = ({ is_xunjian_order }) => is(is_xunjian_order, 1)
export const isCoworker: OrderCondition = ({ is_xietong }) => is(is_xietong, 1)
export const lacksEngineer: OrderCondition = ({ repair_man_id }) => !Number(repair_man_id)
/** Whether a receipt is due: the first one (-1), or another one after a refusal (2). */
export const awaitsReceipt: OrderCondition = order =>
  isAt(order, 'gdhz') && [2, -1].some(state => is(order.receipt_shenhe, state))
export const mayAssign: OrderCondition = order => may(order, 'zhipai', 'scope_zhipai')

/** Whether an order is neither completed, nor paused, nor waiting to be cancelled. */
export const isActive: OrderCondition = order =>
  isOpen(order) && !is(order.is_stop, 1) && order.cancel_order_status !== 1

/** Whether the current step lists the user as a reviewer; `otherwise` if it lists nobody. */
export function isReviewer(order: Order, list: string, otherwise: boolean) {
  const reviewers = stepOf(order)?.data?.[list] as unknown[] | undefined
  return reviewers?.length ? reviewers.some(id => Number(id) === stored.user?.id) : otherwise
}

/** Whether an order has these flags and its reviews need no work flow. */
export const matchesWithoutFlow = (order: Order, flags: Parameters<typeof isMatch<Order>>[1]) =>
  isMatch(order, { ...flags, work_flow_id: 0 })
