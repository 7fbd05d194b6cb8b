/*
 * Builds the demo world's orders from templates and decides which of them a member may see.
 * `makeOrders` takes one template per index from `open` or `closed`, adds a random customer,
 * machine, fault and engineer, and lets the template's fields win. Ids and order numbers follow
 * only after sorting, because they depend on the place in time. `ordersOf` then narrows the
 * world's list by company, role and dealer, using `inPool` for orders that still wait for a taker.
 */
import type { OrderItem } from '../src/api/order'
import { customers, orderTags, trades } from './company.ts'
import { type Account, isEngineer } from './people.ts'
import type { Member, World } from './world.ts'

/** An order as the server keeps it: what lists show of it, and what it is searched by. */
export interface Order extends OrderItem {
  /**
   * The templates use 0 to 6. `makeOrders` gives an engineer to 2 up to 5 and treats 4 as
   * completed.
   */
  status: number
  custome_id: number
  /**
   * Compared as text when sorting, and its first ten characters go into the order number, so the
   * date has to come first, from year to day.
   */
  create_time: string
  /**
   * Comes from the template and grows when an order changes hands. `tags_list` is filled
   * separately.
   */
  tags: string[]
  /** The dealer that handles it; 0 for the head office. */
  network_id: number
  /** Its work-order type. */
  type: number
  /**
   * In orders made here, the type times 100 plus the place of the fault type within its trade.
   */
  gzlx_id: number
  equip_id: number
  equip_name: string
  equip_code: string
  cus_tags: string
  coworkers: { id: number; name: string }[]
  is_remote_solve: number
  author_id: number
  author: string
  paidan_user_id?: number
  /** When it was handed to its engineer. */
  paidan_time?: string
  order_remark?: string
  other_price?: number | string
  product_name?: string
  is_archive?: number
  is_fuwu_order?: number
  is_staff_settle?: number
  lastest_dengji_time?: string
  fuwu_time?: string
  total_price: number
  has_pay_price: number
  star?: number
  more: { field: string; field_name: string; field_type: string; field_val: string; is_array: boolean }[]
  [system: `${'channel' | 'remark' | 'repair_content' | 'visit_content' | 'suggest' | 'comment_content'}`]: string
}

/**
 * Spread last into a made order, so whatever a template names replaces the generated value.
 */
type State = Partial<Order>

/** Every way in which an open order can stand in a list. */
const open: State[] = [
  { status: 1, is_top: 1, is_jiaji: 1, priority: '高' },
  { status: 3, is_sign: 2, is_overrun: 1, tags: ['已超时'] },
  { status: 2 },
  { status: 3 },
  { status: 1, is_pond: 1 },
  { status: 0 },
  { status: 3, receipt_shenhe: 1 },
  { status: 1, is_accept: 2 },
  { status: 3, is_offer: 2, priority: '中' },
  { status: 1, add_shenhe: 1 },
  { status: 3, is_check: 2 },
  { status: 2, tags: ['曾转单'] },
  { status: 1 },
  { status: 3, is_appointment: 2 },
  { status: 3, is_stop: 1, tags: ['曾暂停'] },
  { status: 1, add_shenhe: 3 },
  { status: 3, is_recipt: 2, tags: ['返修订单'] },
  { status: 3, is_pay: 2 },
  { status: 2, priority: '低' },
  { status: 3, zanting_shenhe: 1 },
  { status: 3, receipt_shenhe: 2 },
  { status: 1, is_pond: 1, is_jiaji: 1 },
  { status: 2, cancel_order_status: 1 },
  { status: 3, cancel_order_status: 3 },
  { status: 3, quote_order_status: 2 },
  { status: 3, pay_shenhe: 1 },
  { status: 3, pay_shenhe: 3 },
  { status: 1, tags: ['重'], chong_abnormal_tags: '联系方式、上门地址' },
  { status: 3, is_pond: 1 },
  { status: 3, tags: ['曾超时'], is_remote_solve: 1 },
  {
    ...{ status: 3, is_xunjian_order: 1, percentage: 40, equipment_xjcount: 2, equipment_count: 5 },
    description: '逐台检查运行声音、温度和安全装置，异常处拍照。',
  },
  { status: 3, is_fuwu_order: 1 },
]

/**
 * With `is_pay` 1, `paidPart` counts the whole price as paid.
 */
const paid = { is_pay: 1, is_recipt: 1 }

/**
 * Picked by the overall index, not counted anew from the first closed order: with 64 open orders
 * the first closed one has index 64 and takes entry 64 % 15 = 4, the half-paid one.
 */
const closed: State[] = [
  { status: 4, ...paid, is_comments: 1, star: 5, comment_content: '师傅很准时，修得很快' },
  { status: 4, ...paid, is_return_visit: 2 },
  { status: 4, ...paid, is_comments: 2 },
  { status: 4, ...paid, is_return_visit: 1, visit_content: '设备运行正常，客户满意' },
  { status: 4, is_pay: 3, jiesuan_status: 1 },
  { status: 4, ...paid, is_jiesuan: 1, jiesuan_status: 4, jiesuan_user_name: '林嘉仪', is_staff_settle: 1 },
  { status: 4, ...paid, huifang_shenhe: 1 },
  { status: 4, ...paid, tags: ['未签字'], is_staff_settle: 2 },
  { status: 4, ...paid, is_comments: 1, star: 4, is_jiesuan: 1, jiesuan_status: 4, is_archive: 1 },
  { status: 5 },
  { status: 4, ...paid, huifang_shenhe: 3 },
  { status: 4, is_pay: 2, jiesuan_status: 3, tags: ['已返修'] },
  { status: 4, ...paid, jiesuan_status: 2, star: 3, is_comments: 1, suggest: '希望周末也能上门' },
  { status: 6 },
  { status: 4, ...paid, is_jiesuan: 1, jiesuan_status: 4, is_archive: 1, is_staff_settle: 1 },
]

/**
 * The order of the keys matters: a trade's place plus one becomes the order's `type`.
 */
const tradeNames = Object.keys(trades) as (keyof typeof trades)[]

/** The recent orders are open, the others go back for a year. */
export function makeOrders({ settings, random, pick, at, accounts }: World): Order[] {
  const { orders: count } = settings
  // At least 64 open orders go twice through the 32 templates of `open`. A count of 2000 gives 100
  // open orders, 500 gives 64, and 40 makes them all open.
  const recent = Math.min(count, Math.max(64, count / 20))
  // Engineers by dealer, in the order of the accounts; that order decides who gets the most work
  // below.
  const teams = new Map<number, Account[]>()
  for (const account of accounts.filter(isEngineer))
    teams.set(account.user.network_id, [...(teams.get(account.user.network_id) ?? []), account])
  // Taken by position: the first two accounts have to be the administrator and the dispatcher.
  const [admin, dispatcher] = accounts.map(({ user }) => user)

  function order(index: number): Order {
    const isOpen = index < recent
    const state = isOpen ? open[index % open.length] : closed[index % closed.length]
    // Open orders spread over days 0 to 8, closed ones over 9 to 388. With 100 open of 2000, index
    // 50 is 4 days old and index 1050 is 9 + 950 / 1900 * 380 = 199. If all are open, the division
    // by zero is never reached.
    const day = Math.floor(isOpen ? (index / recent) * 9 : 9 + ((index - recent) / (count - recent)) * 380)
    // Orders of today get an hour between 7 and 8:30, older ones between 8 and 18.
    const create_time = at(-day, day ? 8 + random() * 10 : 7 + random() * 1.5)
    const customer = pick(customers)
    const machine = pick(customer.machines)
    const [trouble_des, gzlx_name] = pick(trades[machine.trade].faults)
    const type = tradeNames.indexOf(machine.trade) + 1
    // Needs at least one engineer for each customer's dealer, the head office's 0 included;
    // otherwise there is no team to choose from.
    const team = teams.get(customer.network_id)!
    // Those first in the team have the most to do.
    const engineer = team[Math.floor(random() ** 2 * team.length)].user
    // May turn out to be the engineer himself, which is why `coworkers` compares the two before
    // adding him.
    const helper = pick(team).user
    const assigned = state.status! > 1 && state.status! < 6
    const done = state.status === 4
    // From 80 to 860 in steps of 20.
    const total_price = 80 + Math.floor(random() * 40) * 20
    const author = random() < 0.3 ? admin : dispatcher
    // Later spreads win, so `...state` has to stay last to replace defaults such as the empty
    // `tags`. A condition that fails spreads `false`, which adds no fields. The id and number are
    // placeholders until the list is sorted.
    return {
      ...{ id: 0, order_sn: '', create_time, network_id: customer.network_id, type, gdlx_name: `${machine.trade}维修` },
      ...{ trouble_des, gzlx_name, gzlx_id: type * 100 + gzlxPlace(machine.trade, gzlx_name) },
      ...{ equip_id: machine.id, equip_name: machine.name, equip_code: machine.code, cus_tags: customer.tags },
      ...{ custome_id: customer.id, custome_name: customer.name, contact: customer.contact, mobile: customer.mobile },
      ...{ depart_name: customer.departments.length ? pick(customer.departments).name : '' },
      ...{ address: customer.address, detail: customer.detail, lat: customer.lat, lng: customer.lng },
      ...{ repair_man_id: assigned ? engineer.id : 0, repair_man_name: assigned ? engineer.name : '' },
      coworkers: assigned && helper !== engineer && random() < 0.25 ? [{ id: helper.id, name: helper.name }] : [],
      ...(assigned && { paidan_user_id: dispatcher.id, paidan_time: create_time }),
      ...{ author_id: author.id, author: author.name, is_remote_solve: 0, is_free: 1 + Math.floor(random() * 4) },
      ...(assigned && !state.is_appointment && { yjsm_time: appointment(isOpen ? 0 : -day) }),
      ...(done && { complete_time: at(-day + 1, 10 + random() * 9), lastest_dengji_time: at(-day + 1, 9.5) }),
      ...(done && { repair_content: '更换损坏配件，试运行半小时正常', staff_price: total_price * 0.3 }),
      ...{ fuwu_time: at(1 - day, 9), channel: pick(['厂家直销', '招标采购', '其他']), remark: '' },
      ...{ total_price, has_pay_price: done ? paidPart(state, total_price) : 0 },
      tags_list: random() < 0.3 ? [pick(orderTags)] : [],
      more: [{ field: 'louceng', field_name: '楼层', field_type: 'text', field_val: pick(floors), is_array: false }],
      tags: [],
      ...(state.is_xunjian_order && {
        xj_data: { plan_name: `${customer.name}${machine.trade}季度验收`, xunjian_time: at(2, 9) },
      }),
      ...state,
    }
  }

  /** Most are due within the next days, some every day. */
  const appointment = (day: number) => at(day + pick([0, 0, 0, 1, 1, 2, 4, 7]), 9 + Math.floor(random() * 17) / 2)

  // Has to come after `appointment` is assigned, since `order` calls it.
  const orders = Array.from({ length: count }, (_, index) => order(index))
  orders.sort((one, other) => (one.create_time < other.create_time ? 1 : -1))
  // The newest order gets the highest id, `count`, and the oldest gets 1. The number is built from
  // the id, so it comes second.
  orders.forEach((made, index) => {
    made.id = count - index
    made.order_sn = orderNumber(made.create_time, made.id)
  })
  return orders
}

const floors = ['B1', '1楼', '2楼', '3楼', '天面']

/**
 * Counts the distinct fault types of a trade from 0, in order of first appearance. The second one
 * of type 2 gives 2 * 100 + 1 = 201.
 */
const gzlxPlace = (trade: keyof typeof trades, name: string) =>
  [...new Set(trades[trade].faults.map(([, type]) => type))].indexOf(name)

/**
 * 1 means paid in full and 3 half paid: of 500, that is 500 or 250. Other values count as nothing
 * paid.
 */
const paidPart = ({ is_pay }: State, price: number) => (is_pay === 1 ? price : is_pay === 3 ? price / 2 : 0)

/**
 * Only the last three digits of the id are used, padded with zeros: 7 becomes 007 and 1207 becomes
 * 207.
 */
export const orderNumber = (time: string, id: number) =>
  `WX${time.slice(0, 10).replaceAll('-', '')}${String(id % 1000).padStart(3, '0')}`

/** The orders that a member may see: all, the dealer's, or the engineer's own with those that wait for a taker. */
export function ordersOf({ orders }: World, { role, user }: Member): Order[] {
  const { id, network_id, merchant_id } = user
  // A company that has just registered has none.
  if (merchant_id !== 1) return []
  // Has to come before the dealer's rule, which would show an engineer the orders of his
  // colleagues too.
  if (role.endsWith('工程师'))
    return orders.filter(
      order =>
        order.repair_man_id === id ||
        order.coworkers.some(coworker => coworker.id === id) ||
        (inPool(order) && order.network_id === network_id),
    )
  // The head office has `network_id` 0, which is falsy, so its members get the whole list.
  return network_id ? orders.filter(order => order.network_id === network_id) : orders
}

/**
 * Both are needed: an order under way can still carry `is_pond` 1, but nobody can take it any
 * more.
 */
export const inPool = (order: Order) => order.status === 1 && order.is_pond === 1
