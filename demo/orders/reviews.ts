/*
 * Decides the reviews of orders, such as those of receipts, payments and cancellations. A table
 * describes each kind: the request's parameters, the right it needs and the effects of a decision.
 * Handlers are generated from that table; they check the request and pass a verdict on, and one
 * shared function then changes the order and its records. A state of 1 means pending, and a
 * decision replaces it, which is why a second one is turned away.
 */
import type { Id } from '../../src/api/id'
import { detailsOf, type OrderDetails } from './orderDetails.ts'
import { actionHandlers, granted, type OrderAction, requireValue } from './orderActions.ts'
import type { Order } from './orders.ts'
import { advance, cancelOrder } from './progress.ts'
import { type Handlers, Refusal } from '../answer.ts'
import { roundToCents } from '../tools.ts'
import type { World } from '../world.ts'

interface Sent {
  order_id: Id
  [field: string]: unknown
}

/** A decision, its author and the reason. */
export interface Verdict {
  agreed: boolean
  by: string
  remark: string
  sign: string
}

/** A kind of review. Its key in `reviews` is also the order's field for its state; 1: pending. */
interface Review {
  name: string
  right: string
  path: string
  /** The names of the parameters for the decision, the opinion and the signature. */
  sent?: string
  opinion: string
  sign?: string
  /**
   * The number that means refused, both in the request and as the order's new state; 3 if not
   * given.
   */
  refusedAs?: number
  /** A refusal needs a reason. */
  reason?: true
  /** Decided without a work flow, even for boilers. */
  always?: true
  ignores?: OrderAction['ignores']
  /** The `order_type` of the message with its result. */
  result?: number
  /**
   * Called after the order's state was set to 2, so it may overwrite that state.
   */
  agreed: (order: Order, world: World) => void
  refused?: (order: Order, details: OrderDetails) => void
  /** Saves the decision. */
  record?: (details: OrderDetails, verdict: Verdict, time: string) => void
}

/** Adds values to the first record, if there is one. */
const updateFirst = <Paper>([paper]: Paper[], answer: Partial<Paper>) => paper && Object.assign(paper, answer)

/**
 * To add a kind, use the order's state field as the key. Unless `sent` names another parameter,
 * the decision is read from the parameter with that same name.
 */
const reviews = {
  add_shenhe: {
    name: '新增审核',
    right: 'receipt_shenhe',
    path: 'api/repair/repair_order/add_order_shenhe',
    opinion: 'shenhe_advice',
    // Names the step to continue from, rather than using the order's current one.
    agreed: (order, world) => advance(world, order, 'slgd'),
    record: (details, { remark }) => void (details.shenhe_advice = remark),
  },
  receipt_shenhe: {
    name: '回执审核',
    right: 'receipt_shenhe',
    path: 'api/repair/repair_order/repair_order_receipt',
    sent: 'receipt',
    refusedAs: 2,
    opinion: 'refund_content',
    sign: 'examine_user_sign',
    result: 2,
    // Leaving `gdhz` also applies that step's final values, so `receipt_shenhe` goes from 1 to 2
    // and ends at 0, with `is_recipt` 1.
    agreed: (order, world) => advance(world, order),
    record: ({ receipts }, { by, remark, sign }, time) =>
      updateFirst(receipts, {
        receipt_shenhe_user_name: by,
        refund_content: remark,
        receipt_shenhe_time: time,
        examine_user_sign: sign,
      }),
  },
  pay_shenhe: {
    name: '支付审核',
    right: 'pay_shenhe',
    path: 'api/pay/pay/order_pay_shenhe',
    opinion: 'pay_shenhe_advice',
    reason: true,
    result: 4,
    agreed: (order, world) => advance(world, order),
    // A refused payment doesn't count as paid.
    refused(order, { payments }) {
      // Removes the first payment and takes its price off the paid amount: 300 paid with a first
      // payment of 100 leaves 200. If the order is marked as owed, the paid amount stays. Without
      // payments the price is 0. `is_pay` 2 makes the payment due again.
      const price = Number(payments.shift()?.pay_price ?? 0)
      Object.assign(order, {
        is_pay: 2,
        is_owed: false,
        has_pay_price: order.is_owed ? order.has_pay_price : roundToCents(order.has_pay_price - price),
      })
    },
    record: (details, { remark }) => void (details.pay_shenhe_advice = remark),
  },
  huifang_shenhe: {
    name: '回访审核',
    right: 'huifang_shenhe',
    opinion: 'shenhe_advice',
    sign: 'shenhe_sign',
    path: 'api/repair/repair_order_visit/update_huifang_shenhe',
    agreed: order => void (order.is_return_visit = 1),
    // The visit keeps its own result, 2 or 3, beside the state of the order.
    record: ({ visits }, { by, remark, sign, agreed }, time) =>
      updateFirst(visits, {
        shenhe_user_name: by,
        shenhe_advice: remark,
        shenhe_time: time,
        shenhe_sign: sign,
        huifang_shenhe: agreed ? 2 : 3,
      }),
  },
  cancel_order_status: {
    name: '取消审核',
    right: 'cancel_order_shenhe',
    path: 'api/repair/repair_order/update_cancel_order',
    opinion: 'refund_content',
    reason: true,
    always: true,
    ignores: ['cancelling'],
    result: 1,
    agreed: cancelOrder,
    record: ({ cancels }, { by, remark }, time) =>
      updateFirst(cancels, { cancel_shenhe_user_name: by, examine_cancel_content: remark, cancel_shenhe_time: time }),
  },
  zanting_shenhe: {
    name: '暂停审核',
    right: 'zanting_shenhe',
    path: 'api/repair/repair_order/confirm_order_zanting',
    opinion: 'zanting_shenhe_advice',
    reason: true,
    always: true,
    // Builds a new list of tags instead of adding to the one in place.
    agreed: order => void Object.assign(order, { is_stop: 1, tags: [...order.tags, '曾暂停'] }),
  },
} satisfies Record<string, Review>

/**
 * `satisfies` checks the entries but keeps their exact keys, so this is a union of those names.
 * With a `Record<string, Review>` annotation it would accept any string.
 */
export type ReviewState = keyof typeof reviews

/** Boilers are dangerous, so their reviews need work flows. */
export const needsWorkFlow = ({ type }: Order) => type === 3

/**
 * Checks neither rights nor whether the review is pending, so callers must do that first.
 */
export function applyDecision(world: World, order: Order, state: ReviewState, verdict: Verdict) {
  // The wider type allows reading optional members, such as `refused`, which some kinds don't
  // have.
  const review: Review = reviews[state]
  const details = detailsOf(world, order)
  // This comes before the effects on purpose: `advance` may reset the same field, and setting it
  // afterwards would undo that.
  order[state] = verdict.agreed ? 2 : (review.refusedAs ?? 3)
  if (verdict.agreed) review.agreed(order, world)
  else review.refused?.(order, details)
  review.record?.(details, verdict, world.now())
}

/** Reviews that staff decide without a work flow, each only once. */
export const reviewHandlers = (world: World): Handlers =>
  actionHandlers(
    world,
    Object.fromEntries(
      Object.entries(reviews).map(([state, review]) => [review.path, actionOf(world, state as ReviewState, review)]),
    ),
  )

function actionOf(world: World, state: ReviewState, review: Review): OrderAction<Sent> {
  const { name, right, opinion, sign = '', ignores, reason, always, refusedAs = 3 } = review
  // A receipt is refused by 2 in `receipt`, the other kinds by 3 in the parameter named like their
  // state.
  const agrees = (sent: Sent) => Number(sent[review.sent ?? state]) !== refusedAs
  return {
    name,
    ignores,
    may: granted(right),
    isPossible: order => order[state] === 1,
    notifies: 'all',
    result: review.result,
    check(sent, order) {
      // Orders of type 3 are turned away here, except for the kinds marked `always`: cancelling
      // and pausing.
      if (needsWorkFlow(order) && !always) throw new Refusal('该订单按审批流程审核，请到审核详情中处理')
      if (reason && !agrees(sent)) requireValue(sent[opinion], '请输入审核意见')
    },
    run(order, sent, { user }) {
      const [agreed, remark] = [agrees(sent), String(sent[opinion] ?? '')]
      applyDecision(world, order, state, { agreed, remark, by: user.name, sign: String(sent[sign] ?? '') })
      // Joins the decision and the remark, as in "拒绝，价格不符"; without a remark only the decision is
      // left, with no comma.
      return [agreed ? '通过' : '拒绝', remark].filter(Boolean).join('，')
    },
  }
}
