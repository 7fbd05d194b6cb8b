/*
 * Describes the reviews that are decided on an order's page: what the reviewer is asked and which
 * request carries the answer. `decides` turns a question into an action's `run`, and `send`
 * translates the decision into the fields of its endpoint. Reviews that involve lines or amounts
 * go through `decidesIfUnchanged`, which loads the order again just before sending and stops if
 * these differ from what the user saw. The endpoints name and code their answers differently, so a
 * new review needs its own mapping.
 */
import {
  add_order_shenhe,
  apply_cancel_order,
  confirm_order_zanting,
  type Order,
  order_baojia_confirm,
  order_huifang_shenhe,
  order_shenhe,
  pay_shenhe,
} from '@/api/endpoints/order_detail'
import { is } from '@/api/flags'
import { decides, type Need, type Question, stripQuery } from '@/features/approvals/decision'
import type { Action } from '@/ui/records/actions'
import { refuseChanged } from '@/ui/records/refuseChanged'
import { isOn, loadOrder, stepOf } from './order'

/** Whether reviewers of the current step give an opinion and a signature; by default optional. */
function needsOf(order: Order): { advice?: Need; sign?: Need } {
  // Undefined leaves the input out, 'always' makes it mandatory, and 'never' shows it without
  // requiring it. With `is_open_shenhe_yj` at 1, the result is 'always' if
  // `is_open_shenhe_yjRequire` is 1, too, and 'never' if not.
  const need = (name: string): Need | undefined =>
    is(stepOf(order)?.data?.[name], 0) ? undefined : isOn(order, `${name}Require`) ? 'always' : 'never'
  return { advice: need('is_open_shenhe_yj'), sign: need('is_open_shenhe_sign') }
}

/** The lines and amounts that a review decides on. */
const reviewedValues = ({ order_all_price, price, spare_detail, order_detail }: Order) => [
  order_all_price,
  price,
  spare_detail?.map(({ spare_id, num, price }) => [spare_id, num, price]),
  order_detail?.map(({ goods_id, num, price }) => [goods_id, num, price]),
]

/** Refuses a decision if somebody has changed the order's lines or amounts since the user saw them. */
export const refuseChangedOrder = (shownOrder: Order) =>
  refuseChanged(shownOrder, () => loadOrder(shownOrder.id), reviewedValues, '物料或费用')

/**
 * The comparison uses the order as it was shown when the action started, not the one loaded later,
 * since the user judged the shown amounts.
 */
const decidesIfUnchanged =
  (ask: (order: Order) => Question): Action<Order>['run'] =>
  (shownOrder, context) =>
    decides<Order>(order => {
      const question = ask(order)
      // The check runs when the decision is sent, so it also covers changes made while the dialog
      // was open. If it returns a refusal, that becomes the result and nothing is sent; `??` goes
      // on to the real request only for null or undefined. The new `send` must stay after the
      // spread, which would otherwise overwrite it.
      return { ...question, send: async decision => (await refuseChangedOrder(shownOrder)) ?? question.send(decision) }
    })(shownOrder, context)

/** The state of a decided review: 2 approved, 3 refused. */
const reviewState = (agreed: boolean) => (agreed ? 2 : 3)

/** The reviews of an order that need no work flow. */
export const reviews = {
  newOrder: decidesIfUnchanged(({ id: order_id }) => ({
    title: '新增审核',
    send: ({ agreed }) => add_order_shenhe({ order_id, add_shenhe: reviewState(agreed) }),
  })),
  receipt: decidesIfUnchanged(order => ({
    title: '审核回执',
    ...needsOf(order),
    fee: Number(order.is_open_waixie) ? (order.other_price ?? '') : undefined,
    // This endpoint has its own codes, 0 to approve and 2 to refuse, so `reviewState` must not be
    // used here: its 2 means approved. If the decision carries no fee, the order's present one is
    // sent back.
    send: ({ agreed, advice, sign_url = '', fee = order.other_price }) =>
      order_shenhe({
        order_id: order.id,
        receipt: agreed ? 0 : 2,
        refund_content: advice,
        examine_user_sign: sign_url,
        other_price: fee,
      }),
  })),
  visit: decides<Order>(order => ({
    title: '回访审核',
    ...needsOf(order),
    // An empty opinion is sent as undefined and not as an empty text.
    send: ({ agreed, advice, sign_url }) =>
      order_huifang_shenhe({
        order_id: order.id,
        huifang_shenhe: reviewState(agreed),
        shenhe_advice: advice || undefined,
        shenhe_sign: stripQuery(sign_url),
      }),
  })),
  payment: decidesIfUnchanged(({ id: order_id }) => ({
    title: '支付审核',
    advice: 'to refuse',
    send: ({ agreed, advice }) => pay_shenhe({ order_id, pay_shenhe: reviewState(agreed), pay_shenhe_advice: advice }),
  })),
  cancelling: decides<Order>(({ id: order_id }) => ({
    title: '取消订单审核',
    advice: 'to refuse',
    // Uses plain `decides`, so a change of lines or amounts in the meantime doesn't stop this
    // decision.
    send: ({ agreed, advice }) =>
      apply_cancel_order({ order_id, cancel_order_status: reviewState(agreed), refund_content: advice }),
  })),
  pausing: decides<Order>(({ id: order_id }) => ({
    title: '暂停审核',
    advice: 'to refuse',
    answers: ['不通过', '通过'],
    missing: { advice: '请输入不通过原因' },
    send: ({ agreed, advice }) =>
      confirm_order_zanting({
        order_id,
        zanting_shenhe: reviewState(agreed),
        zanting_shenhe_advice: advice || undefined,
      }),
  })),
  /** The customer's confirmation of a quote. */
  quote: decidesIfUnchanged(order => ({
    title: '确认报价',
    agreed: true,
    signer: '客户签名',
    byCustomer: true,
    sign: isOn(order, 'is_open_customer_confirm_sign') ? 'always' : undefined,
    // The request has no field for a refusal, which is why the question presets `agreed` and
    // `send` reads nothing but the signature.
    send: ({ sign_url }) => order_baojia_confirm({ order_id: order.id, sign_url: stripQuery(sign_url) }),
  })),
}
