/*
 * Turns a table of review rules into request handlers, one for each path. For each entry moveOf
 * builds a move: it reads the decision and opinion under the entry's field names, sets the order's
 * state, runs the entry's effect if the answer is yes, and lastly writes the decision on the
 * order's first matching paper. The effects use the road functions, so agreeing can bring an order
 * to its next step or take it off its road.
 */
import type { Id } from '../src/api/endpoints/order_detail'
import { type Dossier, dossierOf } from './dossiers.ts'
import { granted, type Move, moveHandlers, need } from './moves.ts'
import type { Order } from './orders.ts'
import { advance, leave } from './road.ts'
import type { Handlers } from './server.ts'
import type { World } from './world.ts'

/**
 * Only the order's id has a fixed name, because each review names its decision and opinion fields
 * itself.
 */
interface Decision {
  order_id: Id
  [field: string]: unknown
}

interface Review {
  name: string
  right: string
  /** Where the order keeps its state. It waits with 1. */
  state: 'add_shenhe' | 'receipt_shenhe' | 'pay_shenhe' | 'huifang_shenhe' | 'cancel_order_status' | 'zanting_shenhe'
  /** Under which name the decision and the opinion are sent. */
  sent?: string
  /**
   * The name of the request field with the opinion, not its text.
   */
  opinion: string
  /**
   * The number that means refusal, both in the request and in the order's state. It is 3 unless
   * given.
   */
  refused?: number
  /** Whether a refusal must say why. */
  reason?: true
  despite?: Move['despite']
  /**
   * Runs only after a yes, when the state is already 2 and before `record`.
   */
  agreed: (order: Order) => void
  /** Where the decision is written down. */
  record?: (dossier: Dossier, by: string, opinion: string, time: string, sent: Decision, agreed: boolean) => void
}

/** Gives the answer to the first of some papers, if there is one. */
const onto = <Paper>([paper]: Paper[], answer: Partial<Paper>) => paper && Object.assign(paper, answer)

const reviews: Record<string, Review> = {
  'api/repair/repair_order/add_order_shenhe': {
    ...{ name: '新增审核', right: 'receipt_shenhe', state: 'add_shenhe', opinion: 'shenhe_advice' },
    // Starts from `slgd` whatever step the order is at. With a `network_id`, for example, `fpwd`
    // is passed by.
    agreed: order => advance(order, 'slgd'),
  },
  'api/repair/repair_order/repair_order_receipt': {
    ...{ name: '回执审核', right: 'receipt_shenhe', state: 'receipt_shenhe', sent: 'receipt', refused: 2 },
    ...{ opinion: 'refund_content', agreed: order => advance(order) },
    record: ({ receipts }, receipt_shenhe_user_name, refund_content, receipt_shenhe_time, sent) =>
      onto(receipts, {
        ...{ receipt_shenhe_user_name, refund_content, receipt_shenhe_time },
        examine_user_sign: String(sent.examine_user_sign ?? ''),
      }),
  },
  'api/pay/pay/order_pay_shenhe': {
    ...{ name: '支付审核', right: 'pay_shenhe', state: 'pay_shenhe', opinion: 'pay_shenhe_advice', reason: true },
    agreed: order => advance(order),
  },
  'api/repair/repair_order_visit/update_huifang_shenhe': {
    ...{ name: '回访审核', right: 'huifang_shenhe', state: 'huifang_shenhe', opinion: 'shenhe_advice' },
    // Agreeing only marks the order; its step stays the same.
    agreed: order => void (order.is_return_visit = 1),
    record: ({ visits }, shenhe_user_name, shenhe_advice, shenhe_time, sent, agreed) =>
      onto(visits, {
        ...{ shenhe_user_name, shenhe_advice, shenhe_time, huifang_shenhe: agreed ? 2 : 3 },
        shenhe_sign: String(sent.shenhe_sign ?? ''),
      }),
  },
  'api/repair/repair_order/update_cancel_order': {
    ...{ name: '取消审核', right: 'cancel_order_shenhe', state: 'cancel_order_status', opinion: 'refund_content' },
    ...{ reason: true, despite: ['cancelling'], agreed: order => leave(order, 5) },
    // The opinion arrives as `refund_content` but is kept as `examine_cancel_content`.
    record: ({ cancels }, cancel_shenhe_user_name, examine_cancel_content, cancel_shenhe_time) =>
      onto(cancels, { cancel_shenhe_user_name, examine_cancel_content, cancel_shenhe_time }),
  },
  'api/repair/repair_order/confirm_order_zanting': {
    ...{ name: '暂停审核', right: 'zanting_shenhe', state: 'zanting_shenhe', opinion: 'zanting_shenhe_advice' },
    ...{ reason: true, agreed: order => void Object.assign(order, { is_stop: 1, tags: [...order.tags, '曾暂停'] }) },
  },
}

/** Decisions that the company's own staff take without a work flow. What a colleague has decided stays so. */
export const reviewHandlers = (world: World): Handlers =>
  moveHandlers(
    world,
    Object.fromEntries(Object.entries(reviews).map(([path, review]) => [path, moveOf(world, review)])),
  )

function moveOf(world: World, review: Review): Move<Decision> {
  const { name, right, state, opinion, despite, refused = 3 } = review
  const agrees = (sent: Decision) => Number(sent[review.sent ?? state]) !== refused
  // `fits` holds only while the state is 1. `run` replaces that, so a second decision no longer
  // fits.
  return {
    ...{ name, despite, may: granted(right), fits: order => order[state] === 1, tells: 'all' },
    check: sent => review.reason && !agrees(sent) && need(sent[opinion], '请输入审核意见'),
    run(order, sent, { user }) {
      const [agreed, said] = [agrees(sent), String(sent[opinion] ?? '')]
      // Must come before `agreed`, which may change the same field: advancing from `gdhz` puts
      // `receipt_shenhe` back to 0.
      order[state] = agreed ? 2 : refused
      if (agreed) review.agreed(order)
      review.record?.(dossierOf(world, order), user.name, said, world.now(), sent, agreed)
      // Agreeing with the opinion "好" gives "通过，好". An empty opinion is dropped, so no comma is
      // left at the end.
      return [agreed ? '通过' : '拒绝', said].filter(Boolean).join('，')
    },
  }
}
