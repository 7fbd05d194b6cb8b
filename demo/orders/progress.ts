import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { type StepId, stepsOf } from './orderTypes.ts'
import type { Order } from './orders.ts'
import { roundToCents } from '../tools.ts'
import type { World } from '../world.ts'

const { unaccepted, unassigned, assigned, underWay, completed } = orderStates

/**
 * The values that an order gets when it enters a step, and when it completes the step. `StepKind` explains the steps'
 * codes. In `is_pay` and the like, 2 means due.
 */
const steps: Record<StepId, [there: Partial<Order>, done?: Partial<Order>]> = {
  xzgd: [{ status: unassigned }, { add_shenhe: 0 }],
  slgd: [{ status: unaccepted }, { is_accept: 0 }],
  fpwd: [{ status: unassigned }],
  kspd: [{ status: unassigned }],
  ljjd: [{ status: assigned, is_sign: 0 }],
  yykh: [{ status: underWay, is_appointment: 2 }],
  gzjc: [{ status: underWay, is_check: 2 }],
  fwbj: [{ status: underWay, is_offer: 2 }, { quote_order_status: 0 }],
  own_parts: [{ status: underWay }],
  own_trial: [{ status: underWay }],
  gdhz: [
    { status: underWay, is_recipt: 2, receipt_shenhe: -1 },
    { is_recipt: 1, receipt_shenhe: 0 },
  ],
  gdzf: [{ status: underWay, is_pay: 2 }, { is_pay: 1 }],
  gdhf: [{ status: completed, is_return_visit: 2 }, { is_return_visit: 1 }],
}

/** The price for the customer, and the amount still due. */
export const priceOf = ({ price, total_price }: Order) => price ?? total_price
export const dueOf = (order: Order) => roundToCents(priceOf(order) - order.has_pay_price)

/** Whether a step's work is already done, so that the order skips it. */
const isDone: Partial<Record<StepId, (order: Order) => unknown>> = {
  fpwd: order => order.network_id,
  kspd: order => order.repair_man_id,
  yykh: order => order.yjsm_time,
  gdzf: order => dueOf(order) <= 0,
}

const nothingDue = { is_offer: 0, is_check: 0, is_appointment: 0 }

/** Moves an order to a step, and clears what was due at other steps. */
export function enterStep({ now }: World, order: Order, step: StepId) {
  if (order.is_recipt === 2) order.is_recipt = 0
  if (order.is_pay === 2) order.is_pay = 0
  Object.assign(order, nothingDue, { step }, steps[step][0])
  if (order.status === completed) order.complete_time ||= now()
}

/** Moves an order to the next step of its type after `from`. */
export function advance(world: World, order: Order, from = order.step as StepId) {
  const stepIds = stepsOf(order)
  const next = stepIds.slice(stepIds.indexOf(from) + 1).find(step => !isDone[step]?.(order))
  if (next) enterStep(world, order, next)
  Object.assign(order, steps[from][1])
}

export function cancelOrder(order: Order) {
  Object.assign(order, { step: '', status: orderStates.cancelled })
}
