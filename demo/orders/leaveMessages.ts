/*
 * Creates the demo's messages on orders and answers the requests to list, add and delete them. The
 * listing, adding and deleting endpoints all pass the order and the member through `findOrder`, so
 * an error thrown there ends the request before anything changes. They share
 * `world.leaveMessages`, which keeps the highest id first: the initial messages are numbered
 * downwards, and a new one goes to the front with the next number.
 */
import type { SelfFieldEntry } from '../../src/api/fields'
import { messageFields } from '../fields.ts'
import { findOrder } from './orderLists.ts'
import { may } from '../people.ts'
import { type Handlers, Refusal, Success } from '../answer.ts'
import { requireAnswers } from '../tables.ts'
import { addWorkingMinutes, same } from '../tools.ts'
import type { World } from '../world.ts'

export interface LeaveMessage {
  id: number
  order_id: number
  user_id: number
  user_name: string
  create_time: string
  leave_message: string
  /** 可见 or 不可见. */
  is_customer_visible: string
  self_fields: (SelfFieldEntry & { name: string })[]
}

interface SentMessage {
  order_id: number
  leave_message?: string
  is_customer_visible?: number
  more?: SelfFieldEntry[]
}

const samples = ['客户下午三点后才有人在家', '电话里说备件已经到货', '地下车库限高 2.1 米，请开小车']

/** Only some of the newest orders have one. */
export const makeLeaveMessages = ({ orders, accounts }: World): LeaveMessage[] =>
  orders
    .filter(({ id }) => id % 4 === 0)
    .slice(0, 12)
    .map(({ id: order_id, create_time, repair_man_id }, index, { length }) => {
      // At even indexes the test is 0 for each account, so nothing is found and `accounts[1]`
      // becomes the author. At odd indexes it is the order's engineer, with the same fallback if
      // no account has his id.
      const author = accounts.find(({ user }) => index % 2 && user.id === repair_man_id) ?? accounts[1]
      const { id: user_id, name: user_name } = author.user
      // `length` counts the filtered and shortened list: 12 messages get the ids 12 down to 1.
      return {
        id: length - index,
        order_id,
        user_id,
        user_name,
        create_time: addWorkingMinutes(create_time, 50),
        leave_message: samples[index % samples.length],
        is_customer_visible: index % 2 ? '可见' : '不可见',
        self_fields: [],
      }
    })

/** Messages that staff leave on an order. */
export function leaveMessageHandlers(world: World): Handlers {
  return {
    'api/repair/repair_order_leave_message/get_leave_message_field': () => messageFields,
    'api/repair/repair_order_leave_message/add_leave_message'(sent: SentMessage, member) {
      const order = findOrder(world, member, sent.order_id)
      const { leave_message = '', is_customer_visible, more = [] } = sent
      // Comes before the insertion, so that a refusal leaves the list unchanged.
      requireAnswers(messageFields, sent)
      // The next id is read from the first entry, so new messages must go to the front. After 12
      // comes 13; an empty list starts at 1.
      world.leaveMessages.unshift({
        id: (world.leaveMessages[0]?.id ?? 0) + 1,
        order_id: order.id,
        user_id: member.user.id,
        user_name: member.user.name,
        create_time: world.now(),
        leave_message,
        is_customer_visible: same(is_customer_visible, 1) ? '可见' : '不可见',
        self_fields: more.map(entry => ({ ...entry, name: entry.field_name })),
      })
      return new Success('留言成功')
    },
    'api/repair/repair_order_leave_message/repair_order_leave_message'({ order_id }: { order_id: number }, member) {
      // The filter compares strictly, so it uses the stored order's id: an id sent as text would
      // match nothing.
      const { id } = findOrder(world, member, order_id)
      return { list: world.leaveMessages.filter(message => message.order_id === id) }
    },
    'api/repair/repair_order_leave_message/delete_order_leave_message'({ id }: { id: number }, member) {
      const index = world.leaveMessages.findIndex(message => same(message.id, id))
      if (index < 0) throw new Refusal('留言不存在')
      const { order_id, user_id } = world.leaveMessages[index]
      // The request names only the message. Its order is looked up for this member as in the other
      // endpoints, and only an error matters here, not the result.
      findOrder(world, member, order_id)
      if (user_id !== member.user.id && !may(member, 'repair_order', 'delete_ordermsg'))
        throw new Refusal('您没有删除留言的权限')
      world.leaveMessages.splice(index, 1)
      return new Success('删除成功')
    },
  }
}
