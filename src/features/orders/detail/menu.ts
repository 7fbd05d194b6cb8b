/*
 * Builds the action menu of an order. `menuOf` picks one of two lists, and an entry's `offered`
 * then tests the order's status, its current step and the user's rights. Its `run` sends a
 * request, asks for a reason or a confirmation first, or leads to a page or form. The entries
 * share no state, so what is offered follows from the order passed in and the stored user. When a
 * status rule changes, compare neighbouring entries, because several of them exclude each other by
 * status or by engineer.
 */
import {
  order_archive,
  order_quxiao,
  type Order,
  reback_network_order,
  release_order,
  reminder_order,
  set_cancel_top_order,
  update_order_field_msg,
} from '@/api/endpoints/order_detail'
import { orderStates } from '@/api/endpoints/orderStates'
import { is, isMatch } from '@/api/flags'
import { stored } from '@/api/stored'
import { open } from '@/navigation/stack'
import { type Action, asks, confirms, sends, shows } from '@/ui/records/actions'
import { chooseDealer, chooseTags, chooseTemplate } from './choices'
import { openDispatch, openReceipt, openRecord, showEngineers } from './forms'
import { isAt } from './order'
import { reviews } from './reviews'
import { mayBeReworked } from './rework'
import ReworkSheet from './ReworkSheet.vue'
import { atHeadOffice, hasOrderRight, isManagerOf, isMine, may } from './rights'
import { isAcceptance, isActive, isCoworker, lacksEngineer, mayAssign, type OrderCondition } from './conditions'

/**
 * Besides being compared for equality, these are used in `status < cancelled`, so the numeric
 * order matters: `completed` has to stay below `cancelled`, or completed orders would lose 编辑.
 */
const { assigned, underWay, completed, cancelled } = orderStates

type OrderAction = Action<Order>

const hasDealer: OrderCondition = ({ network_id }) => Number(network_id) > 0
const hasReworkOrders: OrderCondition = ({ is_rework }) => is(is_rework, 1)

/** Whether service records can be added after an order is completed. */
const allowsLateRecords: OrderCondition = ({ gdlx }) =>
  !!gdlx?.order_process?.some(({ trueId, data }) => trueId === 'ljjd' && is(data?.is_open_finish_order_dengji, 1))

/**
 * The two conditions are exact opposites, so an order is offered one of these entries and not
 * both. Both menus include them.
 */
const pinning: OrderAction[] = [
  {
    text: '置顶',
    offered: ({ is_top }) => !is(is_top, 1),
    run: sends(({ id: order_id }) => set_cancel_top_order({ order_id, is_top: 1 })),
  },
  {
    text: '取消置顶',
    offered: ({ is_top }) => is(is_top, 1),
    run: sends(({ id: order_id }) => set_cancel_top_order({ order_id, is_top: 0 })),
  },
]

const exportAction: OrderAction = {
  text: '导出PDF',
  run: chooseTemplate,
  // Uses `hasOrderRight` and not `may`, so managing the order's dealer isn't enough to export.
  offered: () => hasOrderRight('export'),
}

const archived: OrderAction[] = [
  ...pinning,
  {
    text: '取消归档',
    offered: () => hasOrderRight('cancel_guidang'),
    run: confirms('确认是否取消归档？', ({ id }) => order_archive({ order_ids: [id], is_archive: 0 })),
  },
  exportAction,
]

const usual: OrderAction[] = [
  ...pinning,
  { text: '选择标签', offered: order => may(order, 'select_tags'), run: chooseTags },
  {
    text: '编辑回执',
    // Under a work flow, the receipt can be edited while `receipt_shenhe` is below 1, and a
    // missing value counts as 0. With `work_flow_id` 5, a `receipt_shenhe` of 0 passes and 1 or 2
    // doesn't. Without a work flow, `receipt_shenhe` isn't looked at here.
    offered: order =>
      order.status < cancelled &&
      isMatch(order, { is_receipt: 1, is_jiesuan: 0 }) &&
      !hasReworkOrders(order) &&
      !isAcceptance(order) &&
      order.cancel_order_status !== 1 &&
      (!Number(order.work_flow_id) || Number(order.receipt_shenhe ?? 0) < 1) &&
      may(order, 'edit_order_receipt'),
    run: order => openReceipt(order, 1),
  },
  {
    text: '编辑',
    // A completed order needs the separate right `edit_complete_order`, which managing its dealer
    // doesn't replace. Before completion, `may` accepts either the right or such a manager.
    offered: order =>
      order.status < cancelled &&
      !hasReworkOrders(order) &&
      (order.status === completed ? hasOrderRight('edit_complete_order') : !isAcceptance(order) && may(order, 'edit')),
    run: ({ id: order_id, type }) => open('pages/order/edit_order', { order_id, type }),
  },
  {
    text: '暂停',
    // The engineer in charge also needs the right `zanting`; a manager of the order doesn't. A
    // `zanting_shenhe` of 1 blocks the action, so that a second request can't be made in that
    // state.
    offered: order =>
      isActive(order) &&
      !is(order.zanting_shenhe, 1) &&
      ((isMine(order) && hasOrderRight('zanting')) || isManagerOf(order)),
    run: asks(
      '暂停原因',
      ({ id: order_id }, reason) => update_order_field_msg({ order_id, is_stop: 1, reason }),
      '请输入暂停原因',
    ),
  },
  {
    text: '取消',
    look: 'danger',
    offered: order => isActive(order) && may(order, 'cancel'),
    run: asks('取消原因', ({ id: order_id }, cancel_reason) => order_quxiao({ order_id, cancel_reason })),
  },
  {
    text: '转派经销商',
    offered: order =>
      isActive(order) &&
      hasDealer(order) &&
      typeof order.fpwd_node_data === 'object' &&
      !isAt(order, 'fpwd') &&
      atHeadOffice() &&
      mayAssign(order),
    run: chooseDealer,
  },
  {
    text: '转派',
    // Covers orders in status `assigned` that have an engineer. 转单 below opens the same form for
    // `underWay`, so the two are never offered together.
    offered: order => isActive(order) && order.status === assigned && !lacksEngineer(order) && mayAssign(order),
    run: openDispatch,
  },
  {
    text: '转单',
    // Not offered while the receipt or the payment has review state 1. The engineer in charge
    // needs `transfer`, others need `turn_receipt` or must manage the order.
    offered: order =>
      isActive(order) &&
      order.status === underWay &&
      !is(order.receipt_shenhe, 1) &&
      !is(order.pay_shenhe, 1) &&
      (may(order, 'turn_receipt') || (isMine(order) && hasOrderRight('transfer'))),
    run: openDispatch,
  },
  {
    text: '释放',
    offered: order =>
      isActive(order) &&
      isMatch(order, { status: underWay, is_pond: 1 }) &&
      (isManagerOf(order) || (isMine(order) && hasOrderRight('release_order'))),
    run: asks('释放原因', ({ id: order_id }, reason) => release_order({ order_id, reason })),
  },
  {
    text: '维修记录',
    // A completed order doesn't go through `isActive`, so this branch tests `is_stop` itself and
    // asks the order type whether late records are allowed. Otherwise the order must be under way
    // with `is_open_dengji` set. Whatever the branch, the user must be the engineer, a coworker,
    // or someone whom `may` accepts.
    offered: order =>
      (order.status === completed
        ? !is(order.is_stop, 1) && allowsLateRecords(order)
        : isActive(order) && isMatch(order, { status: underWay, is_open_dengji: 1 })) &&
      (isMine(order) || isCoworker(order) || may(order, 'add_other_dengji')),
    run: openRecord,
  },
  {
    text: '确认报价',
    run: reviews.quote,
    offered: order =>
      isActive(order) && isAt(order, 'fwbj') && order.quote_order_status === 2 && may(order, 'confirm_quote_order'),
  },
  {
    text: '回退总部',
    offered: order => isActive(order) && hasDealer(order) && may(order, 'reback_order'),
    run: sends(({ id: order_id }) => reback_network_order({ order_id })),
  },
  {
    text: '指派',
    // Requires that an engineer is lacking, where 转派 requires that there is one, so an order gets
    // at most one of the two.
    offered: order =>
      isActive(order) && isAt(order, 'fpwd') && lacksEngineer(order) && atHeadOffice() && mayAssign(order),
    run: order => showEngineers(order),
  },
  {
    text: '修改价格',
    // A user whose `roler_type` is 1 doesn't need the right to edit prices. Once the order is
    // settled (`is_jiesuan`), nobody is offered this.
    offered: order =>
      order.status < cancelled &&
      isMatch(order, { delete_time: 0, is_jiesuan: 0 }) &&
      order.cancel_order_status !== 1 &&
      (hasOrderRight('edit_order_price') || is(stored.user?.roler_type, 1)),
    run: ({ id: order_id }) => open('pages/order/order_set_money', { order_id }),
  },
  {
    text: '催单',
    offered: order => (order.status === assigned || order.status === underWay) && mayAssign(order),
    run: sends(({ id }) => reminder_order({ order_ids: [id] })),
  },
  {
    text: '再次下单',
    // Has no condition on the status, so a cancelled order can be copied, too.
    offered: order => !isAcceptance(order) && may(order, 'copy'),
    // This page takes the order type as `gdlx_id`, while the one for editing takes the same value
    // as `type`.
    run: ({ id: order_id, type: gdlx_id }) => open('pages/order/add_order', { order_id, gdlx_id }),
  },
  {
    text: '归档',
    // An order with rework orders has to wait until `rework_is_all_complete` is 1, because
    // archiving it archives them as well, as the confirmation says.
    offered: order =>
      order.status === completed &&
      (!hasReworkOrders(order) || is(order.rework_is_all_complete, 1)) &&
      hasOrderRight('guidang'),
    run: confirms(
      ({ rework_order_list }) =>
        rework_order_list?.length
          ? '原订单归档后，其关联的返修订单将同步被归档。请确认原订单与返修订单均已处理完毕。'
          : '归档后无法修改订单信息，是否确认归档？',
      ({ id }) => order_archive({ order_ids: [id], is_archive: 1 }),
    ),
  },
  {
    text: '返修',
    // `mayBeReworked` gives undefined until the order type is loaded, which hides the action for
    // that time. If the type allows 3 reworks and the order already has 3, it gives false.
    offered: order =>
      order.status === completed && !isAcceptance(order) && mayBeReworked(order) && may(order, 'rework'),
    run: shows(ReworkSheet),
  },
  exportAction,
]

export const menuOf = ({ is_archive }: Order) => (is(is_archive, 1) ? archived : usual)
