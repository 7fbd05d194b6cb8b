/*
 * Makes the starting messages of every account from its orders, stock levels and expiry dates,
 * then lists them and marks them as read. `received` collects drafts for one member, and
 * makeMessages adds recipient, time, read state and id. Later events go through `notify`, which
 * puts a message at the front of world.messages, the array that the handlers read and change. Both
 * ways keep the newest first, and notice_type decides which counter a message belongs to.
 */
import type { Message, Messages } from '../../src/api/endpoints/home'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { customerOf, customers } from '../customers/customers.ts'
import { contracts } from '../customers/contracts.ts'
import { departments } from '../customers/departments.ts'
import { machines } from '../machines/machines.ts'
import { inPool, type Order, ordersOf } from '../orders/orders.ts'
import { isEngineer } from '../people.ts'
import { type Handlers, Refusal, Success } from '../answer.ts'
import { firstStock, spares } from '../stock/spares.ts'
import { addWorkingMinutes, nextId, pageOf, same } from '../tools.ts'
import type { Member, World } from '../world.ts'

/** A message and its recipient. */
export type StoredMessage = Message & { to: number }

type Draft = Partial<Message> & Pick<Message, 'type' | 'type_id' | 'notice_type'>

const draft = (type: number, type_id: number, notice_type: number, more: Partial<Message> = {}): Draft => ({
  type,
  type_id,
  notice_type,
  ...more,
})

/** Sends a message about an order. `result`: the type of the review, if the message tells its result. */
export function notify({ messages, now }: World, to: number, order: Order, what: string, result?: number) {
  const content = `${what}：${order.order_sn} ${order.custome_name}，${order.trouble_des}`
  // Added at the front to keep the list newest first. A `result` moves the message from
  // order_count (type 1) to order_sh_count (type 3).
  messages.unshift({
    to,
    id: nextId(messages),
    is_read: 0,
    create_time: now(),
    type: 1,
    type_id: order.id,
    notice_type: result ? 3 : 1,
    order_type: result,
    content,
  })
}

const { unaccepted, unassigned, assigned, underWay, completed, cancelled, returned } = orderStates

/** The message for each status of an order. */
const statusTexts: Record<number, string> = {
  [unaccepted]: '等待受理',
  [unassigned]: '等待指派',
  [assigned]: '已指派，等待接单',
  [underWay]: '已接单',
  [completed]: '已完成',
  [cancelled]: '已取消',
  [returned]: '已退回',
}

/** The message about an order, and its time. The office needs some minutes for each status. */
function orderMessage(order: Order): [what: string, since?: string] {
  const { status, is_overrun, yjsm_time, complete_time, create_time } = order
  // Being overdue takes precedence over the status, for both text and time.
  if (is_overrun) return ['已超过预约时间，请尽快处理', yjsm_time]
  // Without a completion time, the time is estimated from the status number: status 2 falls 30
  // working minutes after creation.
  const since = complete_time || addWorkingMinutes(create_time, 15 * status)
  // The pool is tested first because a pooled order also has a status with its own text. A new
  // status needs an entry in statusTexts, as the `!` hides a gap from the compiler.
  return [inPool(order) ? '已放入订单池，等待接单' : statusTexts[status]!, since]
}

/** Results of reviews, each with a test that finds an order for it. Some have no text. */
const results: [order_type: number, had: (order: Order) => unknown, what: string][] = [
  [1, ({ cancel_order_status }) => cancel_order_status === 3, ''],
  [2, ({ receipt_shenhe }) => receipt_shenhe === 2, ''],
  [3, ({ step }) => step === 'own_parts', '报价已通过审核'],
  [4, ({ pay_shenhe }) => pay_shenhe === 3, '支付审核未通过'],
  [6, ({ step, type, status }) => step === 'gdhz' && type === 3 && status === underWay, '“试运行”审核已通过'],
]

/** Whether a spare part's first stock was below its warning level. */
const ranLow = (spare: (typeof spares)[0]) =>
  firstStock(spare).reduce((sum, { good }) => sum + good, 0) < Number(spare.yujing)

/** The messages a member has received. */
function received(world: World, member: Member): Draft[] {
  const orders = ordersOf(world, member)
  const about = ({ order_sn }: Order, what: string) => what && `订单 ${order_sn} ${what}`
  const drafts = [
    ...results.flatMap(([order_type, had, what], index) => {
      // Takes the first order that fits, so a member gets at most one message per result, and none
      // if no order fits.
      const order = orders.find(had)
      // Results come after all other events.
      const create_time = addWorkingMinutes(world.startedAt, -index - 1)
      // `index` is the position in `results`, even if earlier entries found no order: the first is
      // dated one working minute before the start, the fifth five.
      return order ? draft(1, order.id, 3, { order_type, content: about(order, what), create_time }) : []
    }),
    draft(6, 1, 2, { notice: { notice_title: '冬季锅炉安全检查安排' }, create_time: world.at(-1, 9) }),
    draft(6, 2, 2, { notice: { notice_title: '元旦值班表已发布' }, create_time: world.at(-4, 9) }),
    draft(5, 1, 5, { knowledge: { knowledge_title: '变频空调 E4 故障排查' } }),
    ...(member.user.network_id ? [] : [draft(9, 5, 8, { content: '“学校寒假前检查”将于三天后开始' })]),
    ...orders.slice(0, 23).map(order => {
      const [what, create_time] = orderMessage(order)
      return draft(1, order.id, 1, { content: about(order, what), create_time })
    }),
  ]
  if (isEngineer(member) || member.user.network_id) return drafts

  // Only members who are neither engineers nor tied to a network_id get these. They carry no time,
  // so their position sets it in makeMessages, and a new entry placed in front moves the later
  // ones back by half an hour.
  return [
    draft(7, 1, 4, { content: '王海波提交了领料申请，待您审核' }),
    draft(7, 2, 4, { content: '刘志强提交了调拨申请，待您审核' }),
    ...spares
      .filter(ranLow)
      .slice(0, 2)
      .map(({ id, spare_name }) => draft(7, id, 6, { spare: { spare_name } })),
    ...expiries(world),
    ...drafts,
  ]
}

/** The latest or next expiry of each kind of record. */
function expiries(world: World): Draft[] {
  // Milliseconds from today, negative for past days. A missing day gives NaN, which fails the test
  // in `nearest` and drops the row.
  const until = (day = '') => Date.parse(day) - Date.parse(world.settings.today)
  // Keeps the row with the smallest distance that is not negative. Passing `until` finds the next
  // expiry, `-until` the latest past one; today counts for both. `filter` makes a new array, so
  // sorting leaves the stored rows in their order.
  const nearest = <Row>(rows: Row[], distance: (row: Row) => number) =>
    rows
      .filter(row => distance(row) >= 0)
      .sort((one, other) => distance(one) - distance(other))
      .slice(0, 1)

  return [
    ...nearest(customers(world), ({ expire_time }) => -until(expire_time)).map(({ id, name: customer_name }) =>
      draft(2, id, 7, { customer_name, customer: { customer_name } }),
    ),
    ...nearest(departments(world), one => until(customerOf(world, one.customer_id)?.expire_time)).map(one =>
      draft(3, one.customer_id, 7, { depart_name: one.name, des: customerOf(world, one.customer_id)?.name }),
    ),
    ...nearest(machines(world), ({ sanbao_time }) => -until(sanbao_time)).map(
      ({ id, name: equip_name, custome_name: des }) => draft(4, id, 7, { equip_name, equip: { equip_name }, des }),
    ),
    ...nearest(contracts(world), ({ expire_time }) => until(expire_time)).map(({ id, contract_name }) =>
      draft(8, id, 7, { contract: { contract_name } }),
    ),
  ]
}

/**
 * Compares times as text, which needs one fixed format with the year first. Equal times keep their
 * order.
 */
const newestFirst = (one: { create_time: string }, other: { create_time: string }) =>
  Number(one.create_time < other.create_time) - Number(one.create_time > other.create_time)

/** Messages without a time are half a working hour apart. Only the newest of each type are unread. */
export function makeMessages(world: World): StoredMessage[] {
  // Ids are given after all accounts are merged and sorted: of 50 messages the newest gets 50 and
  // the oldest 1.
  return world.accounts
    .flatMap(account => {
      // The index is the place in `received`, so the times must be set before sorting. The third
      // draft, if it has no time, is dated 65 working minutes before the start; a draft's own time
      // overrides this.
      const arrived = received(world, account)
        .map((message, index) => ({ create_time: addWorkingMinutes(world.startedAt, -30 * index - 5), ...message }))
        .sort(newestFirst)
      return arrived.map(message => {
        const kind = arrived.filter(({ notice_type }) => notice_type === message.notice_type)
        // At most four of a type stay unread, and about half of a smaller group: 4 of 10, 2 of 3,
        // 1 of 1.
        const is_read = kind.indexOf(message) < Math.min(4, kind.length / 2) ? 0 : 1
        return { id: 0, to: account.user.id, is_read, content: '', ...message }
      })
    })
    .sort(newestFirst)
    .map((note, index, { length }) => ({ ...note, id: length - index }))
}

/**
 * The array is new but the messages in it are the stored objects, so setting is_read on them
 * changes the world.
 */
export const messagesOf = ({ messages }: World, { user }: Member) => messages.filter(({ to }) => to === user.id)
export const unread = (messages: StoredMessage[]) => messages.filter(({ is_read }) => !is_read)

export function messageHandlers(world: World): Handlers {
  return {
    'api/repair/index/notice_list'(query: { page: number; pageSize: number; notice_type?: number }, member): Messages {
      const all = messagesOf(world, member)
      const found = query.notice_type ? all.filter(({ notice_type }) => same(notice_type, query.notice_type)) : all
      // Counts come from all messages, not from `found`, so choosing a type leaves the counters
      // unchanged.
      const waiting = unread(all)
      const count = (type: number) => waiting.filter(({ notice_type }) => notice_type === type).length
      return {
        list: pageOf(found, query),
        total: found.length,
        order_count: count(1),
        notice_count: count(2),
        order_sh_count: count(3),
        spare_sh_count: count(4),
        knowledge_sh_count: count(5),
        spare_stock_yj_count: count(6),
        daoqi_count: count(7),
        xunjian_count: count(8),
      }
    },
    'api/repair/index/update_notice_read'({ id, all_read }: { id?: number; all_read?: 1 }, member) {
      // Searches only the member's own messages, so the id of someone else's is refused as not
      // found. `all_read` overrides `id` and succeeds even with no messages.
      const read = messagesOf(world, member).filter(message => all_read || same(message.id, id))
      if (!read.length && !all_read) throw new Refusal('消息不存在')
      for (const message of read) message.is_read = 1
      return new Success('已标记为已读')
    },
  }
}
