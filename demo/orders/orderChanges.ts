/*
 * Defines the changes to orders that can be made apart from the regular steps, and assigns them to
 * endpoints. `runAction` checks an action's rights and conditions for all selected orders before
 * it calls `run` for the first, and uses the returned text as the remark in the history. Where
 * several actions share a path, the values sent decide between them. Pausing and cancelling take
 * effect at once for members who may review them; for others they only leave a request on the
 * order.
 */
import type { Id } from '../../src/api/id'
import { addEvent, createDetails, detailsOf } from './orderDetails.ts'
import {
  actionHandlers,
  anybody,
  both,
  either,
  finished,
  granted,
  isCoworker,
  interruptions,
  mine,
  type OrderAction,
  requireValue,
  unfinished,
} from './orderActions.ts'
import { reworkReasons } from './orderChoices.ts'
import { typeOf } from './orderTypes.ts'
import { orderNumber } from './orders.ts'
import { tagsOf } from '../products/dictionaries.ts'
import { cancelOrder, enterStep } from './progress.ts'
import { type Handlers, Refusal } from '../answer.ts'
import { nextId, same } from '../tools.ts'
import type { World } from '../world.ts'

/**
 * Returns a new list without duplicates: an order that is paused twice has the tag once.
 */
const withTag = (tags: string[], tag: string) => [...new Set([...tags, tag])]

/** Changes to an order that aren't one of its steps. */
export function orderChangeHandlers(world: World): Handlers {
  const path = 'api/repair/repair_order'

  // Engineers with the right `zanting` can pause only their own orders, reviewers also those of
  // others.
  const pause: OrderAction<{ reason?: string }> = {
    name: '暂停订单',
    may: either(both(mine, granted('zanting')), granted('zanting_shenhe')),
    isPossible: unfinished,
    check: ({ reason }) => requireValue(reason, '请输入暂停原因'),
    // A request leaves `is_stop` as it is, so the order doesn't count as paused yet.
    run(order, { reason }, member) {
      // These members review pauses themselves.
      if (granted('zanting_shenhe')(order, member))
        Object.assign(order, { is_stop: 1, tags: withTag(order.tags, '曾暂停') })
      else order.zanting_shenhe = 1
      return reason
    },
    notifies: 'all',
  }
  // Must ignore the pause, or `checkAllowed` would refuse exactly the orders that can be resumed.
  const resume: OrderAction = {
    name: '继续订单',
    may: either(both(mine, granted('jixu')), granted('zanting_shenhe')),
    isPossible: o => o.is_stop,
    ignores: ['paused'],
    // `void` drops the assigned 0, which isn't a valid history entry.
    run: order => void (order.is_stop = 0),
    notifies: 'all',
  }
  const end: OrderAction = {
    name: '结束订单',
    may: granted('over_order'),
    isPossible: unfinished,
    notifies: 'all',
    run(order) {
      // Goes directly to `gdhf`, whichever step the order is at.
      enterStep(world, order, 'gdhf')
    },
  }
  const settle = (is_jiesuan: 0 | 1): OrderAction => ({
    ...(is_jiesuan
      ? { name: '费用结算', may: granted('feiyongjiesuan') }
      : { name: '取消结算', may: granted('cancel_jiesuan') }),
    // Refuses a change to the state that the order already has: with `is_jiesuan` 1, only
    // cancelling the settlement is possible.
    isPossible: order => finished(order) && Number(order.is_jiesuan) !== is_jiesuan,
    run: (order, _, { user }) =>
      void Object.assign(order, { is_jiesuan, jiesuan_user_name: is_jiesuan ? user.name : '' }),
  })
  const cancel: OrderAction<{ cancel_reason?: string }> = {
    name: '取消订单',
    may: granted('cancel'),
    isPossible: unfinished,
    run(order, { cancel_reason = '' }, member) {
      const { cancels } = detailsOf(world, order)
      // The reason is recorded for requests too, before it is decided whether the order is
      // cancelled now.
      cancels.unshift({ cancel_user_name: member.user.name, cancel_reason, cancel_time: world.now() })
      if (granted('cancel_order_shenhe')(order, member)) cancelOrder(order)
      else order.cancel_order_status = 1
      return cancel_reason
    },
    notifies: 'all',
  }
  // Both directions ignore `archived`, as an archived order could otherwise not be brought back.
  const archive = (is_archive: 0 | 1): OrderAction => ({
    ...(is_archive ? { name: '归档', may: granted('guidang') } : { name: '取消归档', may: granted('cancel_guidang') }),
    isPossible: finished,
    ignores: ['archived'],
    run(order) {
      // Reworks are archived with their original.
      const together = world.orders.filter(({ id, rework_of }) => id === order.id || rework_of === order.id)
      // Only the selected order gets a history entry; its reworks change without one.
      for (const one of together) one.is_archive = is_archive
    },
  })
  const rework: OrderAction<{ rework_reason_id?: Id; rework_remark?: string }> = {
    name: '返修',
    may: granted('rework'),
    // A rework can't be reworked, so `rework_of` points to an original. Counting and archiving
    // rely on this, as they look only one level deep.
    isPossible: order => finished(order) && !order.rework_of,
    check({ rework_reason_id }, order) {
      requireValue(rework_reason_id, '请选择返修原因')
      const most = typeOf(order).order_basics_set.rework_max_num
      // With a maximum of 2, the third rework is refused.
      if (world.orders.filter(({ rework_of }) => rework_of === order.id).length >= most)
        throw new Refusal(`同一订单最多返修${most}次`)
    },
    run(order, { rework_reason_id, rework_remark = '' }, member) {
      const { user } = member
      const [id, create_time] = [nextId(world.orders), world.now()]
      // Whatever isn't overridden here carries over from the original. An order field that belongs
      // to a single course of work therefore needs a reset in this list.
      const reworkOrder = {
        ...order,
        id,
        create_time,
        order_sn: orderNumber(create_time, id),
        rework_of: order.id,
        author_id: user.id,
        author: user.name,
        tags: ['返修订单'],
        coworkers: [],
        repair_man_id: 0,
        repair_man_name: '',
        yjsm_time: '',
        complete_time: '',
        useBy: 1,
        // A rework order is free until somebody sets a price.
        total_price: 0,
        price: undefined,
        order_all_price: undefined,
        pre_pay_price: undefined,
        has_pay_price: 0,
        is_owed: false,
        is_recipt: 0,
        is_pay: 0,
        is_jiesuan: 0,
        is_comments: 0,
        star: 0,
        is_return_visit: 0,
        huifang_shenhe: 0,
        is_top: 0,
      }
      enterStep(world, reworkOrder, 'slgd')
      world.orders.unshift(reworkOrder)
      // An unknown id isn't refused, but leaves the reason empty.
      const reason = reworkReasons.find(one => same(one.id, rework_reason_id))?.name ?? ''
      // Must come before `addEvent`, which would otherwise make `detailsOf` build lines and a
      // history for the new order as if it were an old one.
      createDetails(world, reworkOrder, {
        equip_list: detailsOf(world, order).equip_list,
        rework: { of: order.id, reason, remark: rework_remark },
      })
      addEvent(world, reworkOrder, member, '提交订单')
      order.tags = withTag(order.tags, '已返修')
      // Becomes the remark in the original's history, which thus names the rework. The new order
      // has its own entry from above.
      return reworkOrder.order_sn
    },
    notifies: 'all',
  }
  const appointment: OrderAction<{ yjsm_time?: string; change_yjsm_time_reason?: string }> = {
    name: '预约上门时间',
    may: either(mine, isCoworker, granted('edit_yjsm', 'zhipai')),
    isPossible: unfinished,
    check: ({ yjsm_time }) => requireValue(yjsm_time, '请选择预约时间'),
    run(order, { yjsm_time, change_yjsm_time_reason }) {
      order.yjsm_time = yjsm_time
      // Without a reason for the change, only the time remains, with no comma after it.
      return [yjsm_time, change_yjsm_time_reason].filter(Boolean).join('，')
    },
    notifies: 'all',
  }
  const mode: OrderAction<{ is_remote_solve: number }> = {
    name: '切换维修方式',
    may: granted('update_service_type'),
    isPossible: unfinished,
    run(order, { is_remote_solve }) {
      // Converted first, because the text "0" would count as true in the lines below.
      order.is_remote_solve = Number(is_remote_solve)
      // Switching to remote work resets an `is_sign` of 2; other values stay, and switching back
      // doesn't restore it.
      if (order.is_remote_solve && order.is_sign === 2) order.is_sign = 0
      return order.is_remote_solve ? '远程维修' : '上门维修'
    },
  }
  // Possible at any step, even during a pause or a pending cancellation, but not once the order is
  // archived.
  const tag: OrderAction<{ tags_list: Id[] }> = {
    name: '选择标签',
    may: granted('select_tags'),
    isPossible: anybody,
    ignores: interruptions,
    run(order, { tags_list }) {
      order.tags_list = tagsOf(world, tags_list)
    },
  }

  return actionHandlers(world, {
    // The first value present decides, in this order: `is_stop`, then `is_jiesuan`. Anything else
    // ends the order, whatever `status` says. An `is_stop` of "0" is present and therefore
    // resumes.
    [`${path}/update_order_field_msg`]: (sent: { is_stop?: number; is_jiesuan?: number; status?: number }) => {
      if (sent.is_stop !== undefined) return Number(sent.is_stop) ? pause : resume
      return sent.is_jiesuan === undefined ? end : settle(Number(sent.is_jiesuan) ? 1 : 0)
    },
    [`${path}/cancel_order`]: cancel,
    [`${path}/archive_order`]: (sent: { is_archive: number }) => archive(Number(sent.is_archive) ? 1 : 0),
    [`${path}/add_rework_order`]: rework,
    [`${path}/appointment_customer`]: appointment,
    [`${path}/change_order_service`]: mode,
    'api/repair/repair_bqlx/tag_choice': tag,
  })
}
