/*
 * Works out an engineer's pay statements afresh for every request and stores none. The function
 * statements picks the member's completed orders, groups them by month, and adds rewards and the
 * sum; one handler formats the result as a list, the other finds a single statement again by the
 * id derived from its month.
 */
import type { Reward, Statement } from '../../src/api/endpoints/settlement'
import { rowOf } from '../orders/orderLists.ts'
import { type Order } from '../orders/orders.ts'
import { type Handlers, Refusal } from '../answer.ts'
import { groupBy, pageOf, same } from '../tools.ts'
import type { Member, World } from '../world.ts'

/** Engineers' monthly pay: a share of every completed order, with rewards and penalties. */
export function settlementHandlers(world: World): Handlers {
  const thisMonth = world.settings.today.slice(0, 7)

  function statements({ user }: Member) {
    // Times are compared as text. One within the current month begins with thisMonth and is
    // longer, so it isn't smaller, and the running month stays out until it is over.
    const settled = world.orders.filter(
      ({ repair_man_id, complete_time }) => repair_man_id === user.id && complete_time && complete_time < thisMonth,
    )
    // The position of a group sets is_fafang: 0 for the first, 1 for those after it.
    return [...groupBy(settled, ({ complete_time }) => complete_time!.slice(0, 7))].map(([month, orders], index) => {
      const rewards = rewardsFor(orders, user.name, month)
      // Penalties are negative amounts, so adding them reduces the pay.
      const price = [
        ...orders.map(({ staff_price }) => Number(staff_price)),
        ...rewards.map(({ money }) => Number(money)),
      ]
      return {
        id: Number(month.replace('-', '')),
        month,
        orders,
        rewards,
        price: total(price),
        is_fafang: index ? 1 : 0,
      }
    })
  }

  return {
    'api/settlement/staff_settle/staff_order_list'(query: { page: number; pageSize: number; month: string }, member) {
      const found = statements(member).filter(({ month }) => !query.month || month === query.month)
      const list = found.map(({ id, month, price, is_fafang }): Statement => ({
        id,
        price: price.toFixed(2),
        settle: { start_time: `${month}-01`, end_time: lastDay(month), is_fafang },
      }))
      // The sum covers all statements found, not just those on the page.
      return {
        list: pageOf(list, query),
        total: list.length,
        total_staff_price: total(found.map(({ price }) => price)).toFixed(2),
      }
    },
    'api/settlement/staff_settle/staff_settle_detail'(query: { id: number; page: number }, member) {
      const statement = statements(member).find(({ id }) => same(id, query.id))
      if (!statement) throw new Refusal('结算单不存在')
      const { orders, rewards } = statement
      return {
        order_list: pageOf(orders, query).map(order => rowOf(order, member)),
        total_order_count: orders.length,
        reward_list: rewards,
      }
    },
  }
}

/** Adds in cents, since sums of fractions are inexact. */
const total = (prices: number[]) => prices.reduce((sum, price) => sum + Math.round(price * 100), 0) / 100

/**
 * Months count from 1 here but from 0 in Date, so number means the following month, and its day 0
 * is the last day of the wanted one: 2 gives 28 or 29.
 */
const lastDay = (month: string) => {
  const [year, number] = month.split('-').map(Number)
  return `${month}-${new Date(year, number, 0).getDate()}`
}

const reasons: [type_name: string, reason: string, money: number][] = [
  ['奖励', '客户来电表扬，服务细致', 50],
  ['惩罚', '未按预约时间到达', -20],
]

/**
 * Pairs orders with reasons by position, so a month with a single order gets just the reward. The
 * slice keeps the index within reasons.
 */
const rewardsFor = (orders: Order[], action_user_name: string, month: string): Reward[] =>
  orders.slice(0, reasons.length).map(({ id, order_sn }, index) => {
    const [type_name, reason, money] = reasons[index]
    // Uses the last three digits of the order's id, padded: 7 becomes 007 and 1234 becomes 234.
    const number = `JC${month.replace('-', '')}${String(id % 1000).padStart(3, '0')}`
    return {
      order_sn: number,
      jc_time: `${month}-${25 + index} 17:30:00`,
      money,
      action_user_name,
      type_name,
      reason,
      repair_order_sn: order_sn,
      order_id: id,
    }
  })
