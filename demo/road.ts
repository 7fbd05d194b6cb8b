import { roadOf, type StepId } from './orderTypes.ts'
import type { Order } from './orders.ts'

/** What an order is like while it stands at a step, and once the step is done. */
const steps: Partial<Record<StepId, [there: Partial<Order>, done?: Partial<Order>]>> = {
  xzgd: [{ status: 1 }, { add_shenhe: 0 }],
  slgd: [{ status: 0 }, { is_accept: 0 }],
  fpwd: [{ status: 1 }],
  kspd: [{ status: 1 }],
  ljjd: [{ status: 2, is_pond: 0 }],
  yykh: [{ status: 3, is_appointment: 2 }, { is_appointment: 0 }],
  gzjc: [{ status: 3, is_check: 2 }, { is_check: 0 }],
  fwbj: [
    { status: 3, is_offer: 2 },
    { is_offer: 0, quote_order_status: 0 },
  ],
  own_parts: [{ status: 3 }],
  own_trial: [{ status: 3 }],
  gdhz: [
    { status: 3, is_recipt: 2 },
    { is_recipt: 1, receipt_shenhe: 0 },
  ],
  gdzf: [{ status: 3, is_pay: 2 }, { is_pay: 1 }],
  gdhf: [{ status: 4, is_return_visit: 2 }],
}

/** Steps that an order passes by because they are done already. */
const needless: Partial<Record<StepId, (order: Order) => unknown>> = {
  fpwd: order => order.network_id,
  kspd: order => order.repair_man_id,
  yykh: order => order.yjsm_time,
  gdzf: order => order.has_pay_price >= order.total_price,
}

/** Brings an order to a step. Whatever was still due at another one no longer is. */
export function enter(order: Order, step: StepId) {
  if (order.step) Object.assign(order, steps[order.step]?.[1])
  Object.assign(order, { step }, steps[step]?.[0])
}

/** Brings an order to the step that follows `from`, by the steps of its type. */
export function advance(order: Order, from = order.step) {
  const road = roadOf(order)
  const next = road.slice(road.indexOf(from as StepId) + 1).find(step => !needless[step]?.(order))
  if (next) enter(order, next)
}

/** Takes an order off its road: it is cancelled or returned. */
export function leave(order: Order, status: 5 | 6) {
  Object.assign(order, { step: '', status })
}
