/*
 * Decides which action buttons an order offers and what they do when pressed. `barOf` picks a list
 * from the order's archive, pause, cancellation and sign-in flags, and each action's own `offered`
 * condition then tells whether it applies to the order. The lists are built once when the module
 * loads and shared by all orders, so conditions and runs get the order as an argument. Reviews
 * take two separate routes: `matchesWithoutFlow` admits orders with `work_flow_id` 0, while
 * `isApprovalStep` needs a work flow and leads to the examination page.
 */
import {
  order_jiedan,
  order_shouli,
  order_update,
  type Order,
  update_order_field_msg,
} from '@/api/endpoints/order_detail'
import type { StepKind } from '@/api/endpoints/order'
import { orderStates } from '@/api/endpoints/orderStates'
import { is, isMatch } from '@/api/flags'
import { stored } from '@/api/stored'
import { open } from '@/navigation/stack'
import { type Action, confirms, sends, shows } from '@/ui/records/actions'
import { showToast } from '@/ui/toast'
import { chooseDealer } from './choices'
import { openDispatch, openReceipt, openStep } from './forms'
import { hasWorkFlow, isAt, stepOf } from './order'
import RefuseSheet from './RefuseSheet.vue'
import { reviews } from './reviews'
import { atHeadOffice, hasOrderRight, isManagerOf, isMine, may } from './rights'
import {
  awaitsReceipt,
  isAcceptance,
  isCoworker,
  isOpen,
  isReviewer,
  lacksEngineer,
  matchesWithoutFlow,
  mayAssign,
  type OrderCondition,
} from './conditions'

/**
 * Conditions below also compare states with `<`, as in `order.status < cancelled`, so they depend
 * on the numeric order of these values and not just on their being distinct.
 */
const { unassigned, assigned, underWay, completed, cancelled } = orderStates

type OrderAction = Action<Order>

/** The main button of a step, with the company's label. The company's own steps have no `kind`. */
const step = (kind: StepKind | undefined, offered: OrderCondition, run: OrderAction['run']): OrderAction => ({
  // `||` also skips an empty label: with `btn` as '' and `cur_node_name` as '回执', the button reads
  // '回执'.
  text: order => String(stepOf(order)?.data?.btn || order.cur_node_name),
  // The company's own steps have no kind, so their ids tell them apart.
  name: order => kind ?? `step ${stepOf(order)?.id}`,
  look: 'main',
  // The step is checked first, so `offered` only has to state what else must hold while the order
  // is at that step.
  offered: order => isAt(order, kind) && offered(order),
  run,
})

const resubmit = sends<Order>(({ id: order_id }) => order_update({ order_id, add_shenhe: '1' }))
const pay = ({ id: order_id }: Order) => open('pages/order/order_pay', { order_id })
/**
 * The buttons that use this mirror each other: the one shown at `is_jiesuan` 1 writes 0, and the
 * one shown at 0 writes 1.
 */
const setSettled = (is_jiesuan: 0 | 1, actionName: string) =>
  confirms<Order>(
    `确定要${actionName}吗？`,
    ({ id: order_id }) => update_order_field_msg({ order_id, is_jiesuan }),
    '温馨提示',
  )

const endOrder = confirms<Order>('确定要结束此订单吗？', ({ id: order_id }) =>
  update_order_field_msg({ order_id, status: completed }),
)
/** Whether a setting of the order type's first step is on. */
const hasFirstStepSetting = ({ xzgd_node_data }: Order, name: string) => is(xzgd_node_data?.data?.[name], 1)

/** Whether a work flow approves the current step. `task_status` tells whether it has decided. */
const isApprovalStep: OrderCondition = order =>
  hasWorkFlow(order) &&
  (isAt(order, 'gdhf')
    ? isMatch(order, { status: completed, huifang_shenhe: 1 })
    : isAt(order, 'xzgd', 'gdhz', 'gdzf', undefined) && order.status < cancelled)
/**
 * Splits the approval steps in two: with this flag the user chooses reviewers, and without it the
 * review button can appear, so the two are not offered together.
 */
const lacksApprovers: OrderCondition = ({ add_appoval_btn }) => is(add_appoval_btn, 1)
const openApproval = ({ id, task_id }: Order) => open('pages/application/examine/examine_detail', { id, task_id })

const paused: OrderAction[] = [
  {
    text: '继续',
    look: 'main',
    // `barOf` tests the pause before the cancellation, so an order with both flags gets this list.
    // The first check then withholds the button, and the order offers nothing.
    offered: order =>
      order.cancel_order_status !== 1 && ((isMine(order) && hasOrderRight('jixu')) || isManagerOf(order)),
    run: sends(({ id: order_id }) => update_order_field_msg({ order_id, is_stop: 0 })),
  },
]

const toBeCancelled: OrderAction[] = [
  {
    text: '取消审核',
    look: 'main',
    run: reviews.cancelling,
    offered: order => isOpen(order) && may(order, 'cancel_order_shenhe'),
  },
]

/**
 * Used twice, as the condition of the sign-in button and in `barOf` to choose `beforeSignIn`.
 * Sharing it ensures that the other buttons lose their main look only while the sign-in button is
 * offered.
 */
const awaitsSignIn: OrderCondition = order =>
  isMatch(order, { is_sign: 2, status: underWay }) && !isAcceptance(order) && (isMine(order) || isManagerOf(order))

const signIn: OrderAction = {
  text: '签到',
  look: 'main',
  offered: awaitsSignIn,
  run: ({ id: order_id }) => open('pages/order/sign', { order_id }),
}

const usual: OrderAction[] = [
  signIn,
  step(
    'slgd',
    mayAssign,
    sends(({ id }) => order_shouli({ id })),
  ),
  step('fpwd', order => atHeadOffice() && mayAssign(order), chooseDealer),
  step('kspd', order => lacksEngineer(order) && isOpen(order) && mayAssign(order), openDispatch),
  {
    text: '指派',
    // Covers an order that lies in the pool: until an engineer takes it at this step, someone who
    // may assign can still appoint one directly.
    offered: order =>
      isAt(order, 'ljjd') &&
      isMatch(order, { status: assigned, is_pond: 1 }) &&
      lacksEngineer(order) &&
      mayAssign(order),
    run: openDispatch,
  },
  step('gzjc', () => true, openStep),
  {
    text: '拒绝',
    look: 'danger',
    run: shows(RefuseSheet),
    offered: order =>
      isAt(order, 'ljjd') && isOpen(order) && !isAcceptance(order) && isMine(order) && hasOrderRight('refuse'),
  },
  step(
    'ljjd',
    order => isOpen(order) && (isMine(order) || mayTakeFromPool(order)),
    sends(({ id: order_id }) => order_jiedan({ order_id })),
  ),
  step('yykh', order => isOpen(order) && (isMine(order) || isManagerOf(order)), openStep),
  {
    text: '结束',
    look: 'warning',
    offered: order => hasFirstStepSetting(order, 'is_open_zjjs') && isOpen(order) && may(order, 'over_order'),
    run(order, context) {
      // Managers see the button without this right, and read why they can't use it.
      if (!hasOrderRight('over_order')) return showToast('您没有结束订单的权限')
      // Without this setting the order is completed after a confirmation. With it, the receipt
      // page opens with `is_over_order` set, and nothing is sent from here.
      if (!hasFirstStepSetting(order, 'is_open_zjjs_hzgd')) return endOrder(order, context)
      return open('pages/order/order_reback', { order_id: order.id, is_over_order: 1 })
    },
  },
  step(
    'gdhz',
    order =>
      isOpen(order) &&
      !isAcceptance(order) &&
      awaitsReceipt(order) &&
      (may(order, 'receipt_work') || (hasOrderRight('huizhi') && (isCoworker(order) || isMine(order)))),
    order => openReceipt(order),
  ),
  {
    text: '新增审核',
    look: 'main',
    run: reviews.newOrder,
    // The `false` means that a step without listed reviewers leaves this review to managers. The
    // receipt and visit reviews pass `true`, so there an empty list admits whoever has the right.
    offered: order =>
      matchesWithoutFlow(order, { status: unassigned, add_shenhe: 1 }) &&
      !!stored.has_network &&
      (isManagerOf(order) || (hasOrderRight('receipt_shenhe') && isReviewer(order, 'shenhe_users', false))),
  },
  {
    text: '重新提交',
    look: 'main',
    run: resubmit,
    // With `has_network` the order must still be unassigned. Otherwise the state may be anything
    // below `cancelled`, but the order must be at its first step, 'xzgd'.
    offered: order =>
      matchesWithoutFlow(order, { add_shenhe: 3 }) &&
      (stored.has_network ? order.status === unassigned : isAt(order, 'xzgd') && order.status < cancelled),
  },
  step(
    'fwbj',
    order =>
      isOpen(order) &&
      (isManagerOf(order) || (order.status < underWay ? hasOrderRight('zhipai', 'scope_zhipai') : isMine(order))),
    openStep,
  ),
  {
    text: '回执审核',
    look: 'main',
    run: reviews.receipt,
    offered: order =>
      matchesWithoutFlow(order, { status: underWay, receipt_shenhe: 1 }) &&
      (isManagerOf(order) || (hasOrderRight('receipt_shenhe') && isReviewer(order, 'hz_check_list', true))),
  },
  step('gdzf', order => !is(order.is_pay, 1) && order.status < (hasWorkFlow(order) ? cancelled : completed), pay),
  {
    text: '支付审核',
    look: 'main',
    run: reviews.payment,
    offered: order =>
      isAt(order, 'gdzf') && isOpen(order) && matchesWithoutFlow(order, { pay_shenhe: 1 }) && may(order, 'pay_shenhe'),
  },
  {
    text: '选择抄送人',
    run: openApproval,
    // At the payment step only the user whose order it is gets this button; at other approval
    // steps anyone does once `task_status` is 3.
    offered: order => isApprovalStep(order) && order.task_status === 3 && (!isAt(order, 'gdzf') || isMine(order)),
  },
  {
    text: '选择审核人',
    run: openApproval,
    offered: order => isApprovalStep(order) && lacksApprovers(order),
  },
  {
    text: order => (isAt(order, 'gdzf') ? '支付审核' : '审核'),
    look: 'main',
    run: openApproval,
    // A missing or zero `task_id` hides the button, because `Number` gives NaN or 0, except at
    // 'gdhz' and 'gdzf', where the review is offered without a task.
    offered: order =>
      isApprovalStep(order) &&
      !lacksApprovers(order) &&
      isMatch(order, { task_status: 0, has_appoval_permission: 1 }) &&
      (!!Number(order.task_id) || isAt(order, 'gdhz', 'gdzf')),
  },
  {
    text: '回访',
    look: 'main',
    // Requires that no visit review is pending, so this button and the visit review below exclude
    // each other.
    offered: order =>
      isMatch(order, { status: completed, is_return_visit: 2 }) &&
      !is(order.huifang_shenhe, 1) &&
      may(order, 'huifang'),
    run: ({ id: order_id }) => open('pages/order/order_visit', { order_id }),
  },
  {
    text: '回访审核',
    look: 'main',
    run: reviews.visit,
    // `isReviewer` reads the list from the current step, so reviewers must be at 'gdhf' for
    // `hf_check_list` to mean anything. Managers skip the list and may review from any step.
    offered: order =>
      matchesWithoutFlow(order, { status: completed, huifang_shenhe: 1 }) &&
      (isManagerOf(order) ||
        (isAt(order, 'gdhf') && hasOrderRight('huifang_shenhe') && isReviewer(order, 'hf_check_list', true))),
  },
  {
    text: '取消结算',
    run: setSettled(0, '取消结算'),
    offered: order => isMatch(order, { status: completed, is_jiesuan: 1 }) && may(order, 'cancel_jiesuan'),
  },
  {
    text: '费用结算',
    run: setSettled(1, '费用结算'),
    offered: order => isMatch(order, { status: completed, is_jiesuan: 0 }) && may(order, 'feiyongjiesuan'),
  },
  {
    text: '重新支付',
    // Reopens payment only for orders on credit that count as paid, are not yet settled and have
    // no payment review pending.
    offered: order =>
      order.pay_type === '欠款' && isMatch(order, { is_pay: 1, is_jiesuan: 0 }) && !is(order.pay_shenhe, 1),
    run: ({ id: order_id }) => open('pages/order/order_pay', { order_id, is_again_pay: 1 }),
  },
  step(
    undefined,
    order => order.status < cancelled && (!hasWorkFlow(order) || [1, 2].some(decided => order.task_status === decided)),
    openStep,
  ),
  {
    text: '暂停审核',
    run: reviews.pausing,
    offered: order => is(order.zanting_shenhe, 1) && hasOrderRight('zanting_shenhe'),
  },
]

/**
 * Conditions in `usual` refer to this constant before its declaration, which works because they
 * read it only when called, after the module has loaded. If either `network_id` is undefined,
 * `Number` gives NaN, the comparison fails and the order can't be taken.
 */
const mayTakeFromPool: OrderCondition = order =>
  is(order.is_pond, 1) &&
  lacksEngineer(order) &&
  hasOrderRight('huizhi') &&
  Number(order.network_id) === Number(stored.user?.network_id)

/** Until the engineer has signed in, 签到 is the only main button. */
const beforeSignIn = usual.map(action =>
  action.look === 'main' && action !== signIn ? { ...action, look: undefined } : action,
)

/** The buttons of an order. The first state that applies counts. */
export function barOf(order: Order): OrderAction[] {
  if (is(order.is_archive, 1)) return []
  if (is(order.is_stop, 1)) return paused
  if (order.cancel_order_status === 1) return toBeCancelled
  // Both lists have the same actions and conditions; only the look differs. For an order under way
  // with `is_sign` 2 at 'gdhz', the receipt button may still be offered, but without the main
  // look, and `openReceipt` answers it with a request to sign in first.
  return awaitsSignIn(order) ? beforeSignIn : usual
}
