/*
 * Connects the review fields of orders with work flow approvals. Submitting a step marks its
 * review as pending and, if the step has a flow, starts an approval; when that ends, its verdict
 * is applied to the order through a callback. The reading functions go the other way and derive
 * from the latest approval what a member sees and may do. Submitting and reading both first make
 * sure that the approvals from before the demo exist, since these are created only on first use.
 */
import type { Id } from '../../src/api/id'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { addEvent, detailsOf } from './orderDetails.ts'
import { orderFlows } from '../approvals/flows.ts'
import { notify } from '../messages/messages.ts'
import { nodeOf, type StepId } from './orderTypes.ts'
import type { Order } from './orders.ts'
import type { Account } from '../people.ts'
import { FILES } from '../pictures.ts'
import { applyDecision, needsWorkFlow, type ReviewState, type Verdict } from './reviews.ts'
import { advance } from './progress.ts'
import { addMinutes, perWorld, same } from '../tools.ts'
import {
  type Approval,
  approvalsOf,
  awaitsChoiceOf,
  decide,
  isOpen,
  stageOf,
  startApproval,
  waitingFor,
} from '../approvals/workFlow.ts'
import type { Member, World } from '../world.ts'

/** The review that follows a step. */
const reviewAfter: Partial<Record<StepId, ReviewState>> = {
  xzgd: 'add_shenhe',
  gdhz: 'receipt_shenhe',
  gdzf: 'pay_shenhe',
  gdhf: 'huifang_shenhe',
}

/** The `order_type` of messages with a step's result; by default 6. */
const results: Partial<Record<StepId, number>> = { gdhz: 2, gdzf: 4 }

/**
 * Undefined if the order needs no work flow, and also if its step has no flow.
 */
const flowAt = (order: Order) => (needsWorkFlow(order) ? orderFlows[order.step as StepId] : undefined)

/** Submits the current step for review. If it needs none, the order moves on. */
export function submitStep(world: World, order: Order, initiator: Account['user'], chosen: unknown[] = []) {
  // Must run before the review field is set. It starts approvals for orders whose field is above
  // 0, and could otherwise create a second one for this submission.
  createEarlierApprovals(world)
  const state = reviewAfter[order.step as StepId]
  if (state) order[state] = 1
  const flow = flowAt(order)
  // Without a flow, a step with a review field stays where it is, with the value 1. Only a step
  // without such a field advances at once.
  if (!flow) return state || advance(world, order)
  // The callback keeps the field found at submission, so a later verdict still reaches that review
  // if the order's step has changed meanwhile.
  startFlow(world, order, initiator, { chosen, onEnd: verdict => applyResult(world, order, state, verdict) })
}

/** Applies an approval's result to the order. A step without a review of its own moves on if approved. */
function applyResult(world: World, order: Order, state: ReviewState | undefined, verdict: Verdict) {
  if (state) applyDecision(world, order, state, verdict)
  else if (verdict.agreed) advance(world, order)
}

interface Start {
  /** By default the current one. */
  step?: StepId
  chosen?: unknown[]
  time?: string
  /**
   * Suppresses messages and history entries, and lets an approval run for a step that the order
   * isn't at.
   */
  muted?: boolean
  onEnd: (verdict: Verdict) => void
}

/**
 * Starts the approval of a step. The callbacks read `muted` when they are called, not when they
 * are created, so the returned `unmute` changes how an approval behaves that is already running.
 */
function startFlow(
  world: World,
  order: Order,
  initiator: Account['user'],
  { step = order.step as StepId, chosen, time, muted = false, onEnd }: Start,
) {
  // Neither the node nor the flow is checked: callers must pass a step that has both.
  const node = nodeOf(order, step)!
  const approval = startApproval(
    world,
    {
      about: { order_id: order.id },
      flow: orderFlows[step]!,
      initiator,
      time,
      isNeeded: () => muted || order.step === step,
      more: {
        order_id: order.id,
        order_progress_node_id: node.id,
        order_progress_name: node.name,
        order_progress_true_id: node.trueId,
        order_receipt_id: detailsOf(world, order).receipts[0]?.id,
      },
      // Only results carry an `order_type`: 2 for `gdhz`, 4 for `gdzf` and 6 for other steps.
      notify: (to, what, isResult) =>
        muted || notify(world, to, order, what, isResult ? (results[step] ?? 6) : undefined),
      onEnd(agreed, last) {
        // The verdict is applied before the history entry is written, so that the entry ends up
        // above those that applying it may add. Without a last decision, the texts are empty and
        // no entry is written.
        onEnd({ agreed, by: last?.user.name ?? '', remark: last?.advice ?? '', sign: last?.sign_img ?? '' })
        if (last && !muted)
          addEvent(world, order, last, `${node.name}审核${agreed ? '通过' : '未通过'}`, { remark: last.advice })
      },
    },
    chosen,
  )
  return { approval, unmute: () => void (muted = false) }
}

/** The latest approval of an order's current step. */
export function currentApproval(world: World, order: Order): Approval | undefined {
  createEarlierApprovals(world)
  const [latest] = approvalsOf(world, { order_id: order.id })
  // An approval of an earlier step doesn't count. A completed order's `gdhz` approval, for
  // instance, is ignored once the order is at another step.
  return latest && same((latest.more as { order_progress_node_id?: Id }).order_progress_node_id, order.step)
    ? latest
    : undefined
}

/** The order's approval values for this member. */
export function approvalState(world: World, order: Order, { user }: Member) {
  if (!needsWorkFlow(order)) return { work_flow_id: 0 }
  const approval = currentApproval(world, order)
  const choosing = approval && awaitsChoiceOf(approval, user)
  // Before an approval exists, the id comes from the step's flow. The last fallback is 1, because
  // 0 is the answer for orders without a work flow.
  return {
    work_flow_id: approval?.flow.id ?? flowAt(order)?.id ?? 1,
    task_id: approval?.id ?? 0,
    task_status: approval ? stageOf(approval).status : 1,
    add_appoval_btn: choosing && stageOf(approval).step.kind === 'decide' ? 1 : 0,
    has_appoval_permission: approval && waitingFor(approval).some(({ id }) => id === user.id) ? 1 : 0,
  }
}

/** The current step of an order's approval or, before it starts, the first decision. */
export function flowStepOf(world: World, order: Order) {
  const approval = currentApproval(world, order)
  return approval && isOpen(approval)
    ? stageOf(approval).step
    : flowAt(order)?.steps.find(({ kind }) => kind === 'decide')
}

/** Creates, once, the approvals from before the demo began, open or finished. */
export const createEarlierApprovals = perWorld(world => {
  const [admin, dispatcher] = world.accounts
  // The selected orders are handled from last to first, so that the order at the front of the list
  // gets its approval last.
  const boilers = world.orders.filter(needsWorkFlow).slice(0, 100).toReversed()
  const submittedAt = (order: Order) => detailsOf(world, order).events[0].update_time
  /** Some minutes later, but before the demo began. */
  const shortlyAfter = (time: string, minutes: number) => [addMinutes(time, minutes), world.startedAt].toSorted()[0]
  // An order without an engineer has the `repair_man_id` 0 and counts as submitted by its author.
  // The person found must have an account.
  const initiatorOf = ({ repair_man_id, author_id }: Order) =>
    world.accounts.find(({ user }) => user.id === (repair_man_id || author_id))!.user
  // The time depends on the number of stages: 20 minutes after the start with one, 40 with two,
  // but no later than the start of the demo.
  const agree = (approval: Approval, member: Member) =>
    decide(
      world,
      approval,
      member,
      { status: 1, advice: '资料齐全，同意', sign_img: `${FILES}sign/${member.user.id}.svg` },
      shortlyAfter(approval.time, 20 * approval.stages.length),
    )

  for (const order of boilers.filter(({ status }) => status === orderStates.completed)) {
    const { approval } = startFlow(world, order, initiatorOf(order), {
      muted: true,
      time: detailsOf(world, order).receipts[0].receipt_time,
      step: 'gdhz',
      // These orders are already completed, so approving their receipts afterwards must not change
      // them.
      onEnd: () => {},
    })
    for (const member of [dispatcher, admin]) agree(approval, member)
  }
  // Completed orders can come up again here. This loop runs second so that the approval of their
  // current step is newer than that of the receipt.
  for (const order of boilers) {
    const state = reviewAfter[order.step as StepId]
    // A step with a review field uses its value, `own_trial` counts as 1 and other steps as 0.
    // Below, 1 is treated as pending and more as refused.
    const value = state ? Number(order[state]) : Number(order.step === 'own_trial')
    // Written as a negation so that a missing field, which becomes NaN, is skipped too.
    if (!(value > 0)) continue
    // A value above 1 already holds the outcome, so only a pending review may still change the
    // order.
    const onEnd = (verdict: Verdict) => value === 1 && applyResult(world, order, state, verdict)
    // A refusal needs an approver.
    const chosen = value > 1 ? [dispatcher.user.id] : []
    const initiator = state === 'huifang_shenhe' ? dispatcher.user : initiatorOf(order)
    const { approval, unmute } = startFlow(world, order, initiator, {
      muted: true,
      time: submittedAt(order),
      chosen,
      onEnd,
    })
    const [next] = waitingFor(approval)
    // If nobody is waited for, or somebody other than these two, the approval stays as it was
    // started.
    const decider = [admin, dispatcher].find(({ user }) => user.id === next?.id)
    // Refused orders get their refusal. Of the pending receipts, those of orders with odd ids get
    // one agreement: order 7 has it, order 8 doesn't.
    if (decider && value > 1)
      decide(
        world,
        approval,
        decider,
        { status: 2, advice: '资料不全，请补充后重新提交' },
        shortlyAfter(approval.time, 30),
      )
    else if (decider && state === 'receipt_shenhe' && order.id % 2) agree(approval, decider)
    // Comes after the decisions above, so that they leave no messages or entries, while those made
    // during the demo do.
    unmute()
  }
})
