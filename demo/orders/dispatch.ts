/*
 * Puts orders into the hands of an engineer, either several at once by dispatching or a single one
 * by transfer. Both handlers look up the engineer and check the orders before they change
 * anything, then leave the change to `assign`. That moves the order back to the accepting step,
 * records who assigned it, writes the event and notifies the new engineer. Remarks, prices and
 * coworkers are set by the handlers afterwards.
 */
import type { Dispatch, Transfer } from '../../src/api/endpoints/order'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { addEvent } from './orderDetails.ts'
import { notify } from '../messages/messages.ts'
import { atStep, both, checkAllowed, either, granted, mine, type OrderAction } from './orderActions.ts'
import { findOrder } from './orderLists.ts'
import type { Order } from './orders.ts'
import type { Account } from '../people.ts'
import { enterStep } from './progress.ts'
import { underReview } from './search.ts'
import { type Handlers, Refusal, Success } from '../answer.ts'
import { engineersOf } from '../team/team.ts'
import { same } from '../tools.ts'
import type { Member, World } from '../world.ts'

/**
 * The place in the list is the number the app sends: 2 stands for 中.
 */
const priorities = ['', '低', '中', '高']

/**
 * Serves only as a rule for `checkAllowed`; the handlers do the work themselves, so `run` is
 * empty.
 */
const dispatching: OrderAction = {
  name: '指派订单',
  may: either(granted('zhipai', 'scope_zhipai'), both(mine, granted('transfer')), granted('turn_receipt')),
  // Both limits are exclusive: an unaccepted or completed order cannot be assigned, nor one under
  // review or still at one of the two named steps.
  isPossible: order =>
    order.status > orderStates.unaccepted &&
    order.status < orderStates.completed &&
    !underReview(order) &&
    !atStep('xzgd', 'slgd')(order),
  run: () => {},
}

/** Assigning orders to engineers. */
export function dispatchHandlers(world: World): Handlers {
  /** Finds an order that the member may assign now. */
  function findDispatchable(id: unknown, member: Member) {
    const order = findOrder(world, member, id)
    checkAllowed(dispatching, order, member)
    return order
  }

  // Searches only the engineers that `engineersOf` gives for this member; another id is refused as
  // unknown.
  function findEngineer(id: unknown, member: Member) {
    if (!id) throw new Refusal('请选择维修人员')
    const found = engineersOf(world, member).find(({ user }) => same(user.id, id))
    if (!found) throw new Refusal('维修人员不存在')
    return found
  }

  function assign(order: Order, { user }: Account, member: Member) {
    // Assigning to the same engineer again leaves no event, tag or notice, and he need not accept
    // again.
    if (order.repair_man_id === user.id) return
    // Has to run while the old engineer's id is still there. The set keeps the tag from appearing
    // twice.
    if (order.repair_man_id) order.tags = [...new Set([...order.tags, '曾转单'])]
    // The new engineer has to accept the order first.
    enterStep(world, order, 'ljjd')
    // Takes the order out of the pool and drops the new engineer from the coworkers, as he cannot
    // be both.
    Object.assign(order, {
      is_pond: 0,
      repair_man_id: user.id,
      repair_man_name: user.name,
      paidan_user_id: member.user.id,
      paidan_time: world.now(),
      coworkers: order.coworkers.filter(({ id }) => id !== user.id),
    })
    addEvent(world, order, member, '指派订单', { remark: user.name })
    notify(world, user.id, order, '您有新的订单，请及时接单')
  }

  return {
    'api/repair/repair_order/zhuanpai'(sent: Dispatch, member) {
      const chosen = findEngineer(sent.repair_man_id, member)
      // Stays undefined if no list was sent, which keeps the present coworkers; an empty list
      // removes them.
      const coworkers = sent.xietong_man_ids?.map(id => findEngineer(id, member).user)
      // Accepts one id or a list. Every order is checked before the first is changed, so one
      // refusal leaves them all as they were.
      const orders = [sent.id].flat().map(id => findDispatchable(id, member))
      for (const order of orders) {
        assign(order, chosen, member)
        if (coworkers)
          order.coworkers = coworkers.filter(({ id }) => id !== chosen.user.id).map(({ id, name }) => ({ id, name }))
        // Only a missing value keeps the old one; 0 or an empty text replaces it.
        order.other_price = sent.other_price ?? order.other_price
        order.order_remark = sent.order_remark ?? order.order_remark
        if (sent.priority) order.priority = priorities[Number(sent.priority)]
      }
      return new Success('指派成功')
    },
    'api/repair_app/order/transfer_order'(sent: Transfer, member) {
      const chosen = findEngineer(sent.repair_man_id, member)
      const order = findDispatchable(sent.order_id, member)
      // Refused here because `assign` would silently do nothing.
      if (order.repair_man_id === chosen.user.id) throw new Refusal('该订单已在此维修人员名下')
      if (!sent.content) throw new Refusal('请输入转单原因')
      assign(order, chosen, member)
      order.order_remark = sent.content
      return new Success('转单成功')
    },
  }
}
