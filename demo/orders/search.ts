/*
 * Finds and sorts orders for the lists. Each filter in a query becomes a test, and an order must
 * pass every one of them. Filters are prepared once per search, so lookups of customers or fault
 * types don't repeat for each order. The status tabs are separate tests with the same signature,
 * and sorting is a step of its own.
 */
import type { OrderQuery } from '../../src/api/endpoints/order'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { inPool, type Order } from './orders.ts'
import { customers, tagNames } from '../customers/customers.ts'
import { isAboutPart } from '../machines/parts.ts'
import { dictionaries, withDescendants } from '../products/dictionaries.ts'
import type { Member, World } from '../world.ts'

/**
 * The second stage of a filter: `Condition` takes the wanted value once and returns this, which
 * then runs for each order.
 */
type Test = (order: Order) => boolean
/** Creates the test for the value of a filter. */
type Condition = (wanted: never, member: Member, world: World) => Test

/** Compares as text, since queries send texts and bodies numbers. Missing values count as 0. */
const is =
  (field: keyof Order): Condition =>
  wanted => {
    // With this, 0 and "0" both find orders whose field is 0 or missing.
    const text = String(wanted)
    return order => String(order[field] ?? 0) === text
  }

const includes =
  (...fields: (keyof Order)[]): Condition =>
  wanted =>
  order =>
    fields.some(field => String(order[field] ?? '').includes(wanted))

const oneOf =
  (value: (order: Order) => unknown): Condition =>
  wanted => {
    // Accepts one value or a list: 3 gives the set "3", and [1, "2"] gives "1" and "2". Missing
    // values of the order count as 0, as in `is`.
    const texts = new Set([wanted].flat().map(String))
    return order => texts.has(String(value(order) ?? 0))
  }

const inPeriod =
  (field: keyof Order): Condition =>
  ([from, to]: string[]) =>
  order => {
    // Keeps only the day, so both ends are included: "2026-01-02 15:30" is still within a period
    // that ends on "2026-01-02". Comparing as text works because such dates run from year to day
    // with leading zeros. A missing time gives an empty text, which sorts before any real start
    // and is left out.
    const day = String(order[field] ?? '').slice(0, 10)
    return day >= from && day <= to
  }

const hasCoworker = (order: Order, id: unknown) => order.coworkers.some(coworker => String(coworker.id) === String(id))

/**
 * Filters that have the same name as the order's field and need an exact match.
 */
const plain = [
  'repair_man_id',
  'depart_id',
  'equip_id',
  'is_fuwu_order',
  'is_xunjian_order',
  'is_comments',
  'is_return_visit',
  'is_offer',
  'is_appointment',
  'is_check',
  'is_pay',
  'is_jiesuan',
  'jiesuan_status',
  'is_staff_settle',
  'cancel_order_status',
  'receipt_shenhe',
  'zanting_shenhe',
  'huifang_shenhe',
  'is_jiaji',
  'is_stop',
  'is_overrun',
] as (keyof Order)[]

/**
 * Filter names that have no entry here are ignored by `search`.
 */
const conditions: { [Name in keyof OrderQuery]?: Condition } = {
  ...Object.fromEntries(plain.map(field => [field, is(field)])),
  keyword: includes('order_sn', 'trouble_des', 'contact', 'mobile', 'address', 'detail', 'custome_name'),
  customer_name: includes('custome_name'),
  depart_name: includes('depart_name'),
  equip_part_id: (wanted, _, world) => order => isAboutPart(world, order, wanted),
  equip_code: includes('equip_code'),
  equip_name: includes('equip_name'),
  product_name: includes('product_name'),
  // Orders don't hold the customer's tags, so the matching customers are collected first and
  // orders are then compared by customer id. Part of a tag's name is enough.
  cus_tags_name(wanted, _, world) {
    const tagged = customers(world).filter(one => tagNames(world, one).some(name => name.includes(wanted)))
    const ids = new Set(tagged.map(({ id }) => id))
    return ({ custome_id }) => ids.has(custome_id)
  },
  author: includes('author'),
  // `tags_list` may be missing; `!!` turns that into a plain false.
  bqlx_name: wanted => order => !!order.tags_list?.some(({ name }) => name.includes(wanted)),
  leave_msg:
    (wanted, _, { leaveMessages }) =>
    order =>
      leaveMessages.some(({ order_id, leave_message }) => order_id === order.id && leave_message.includes(wanted)),
  // The query counts from 1 while the list counts from 0, so 2 finds "中".
  priority: wanted => order => order.priority === ['低', '中', '高'][Number(wanted) - 1],
  type: oneOf(({ type }) => type),
  cur_node_ids: oneOf(({ step }) => step),
  // Works in two passes over the tree of fault types. The first finds the chosen types at any
  // level, the second adds everything beneath them, so choosing a group also finds orders that
  // have only one of its subtypes.
  gzlx_id: (wanted, _, world) => {
    const chosen = [wanted].flat().map(String)
    const { faults } = dictionaries(world)
    const types = faults.flatMap(withDescendants).filter(({ id }) => chosen.includes(String(id)))
    const ids = new Set(types.flatMap(withDescendants).map(({ id }) => id))
    return ({ gzlx_id }) => gzlx_id.some(id => ids.has(id))
  },
  is_remote_solve: oneOf(({ is_remote_solve }) => is_remote_solve),
  // Despite its name, this filter is an id.
  paidan_user_name: is('paidan_user_id'),
  // Looks for the chosen person, while `is_xietong` looks for the member who asks and ignores the
  // value sent.
  xietong_man_id: wanted => order => hasCoworker(order, wanted),
  is_xietong:
    (_, { user }) =>
    order =>
      hasCoworker(order, user.id),
  // The member's own orders: as engineer, as author or as coworker. The value sent isn't used.
  my_order:
    (_, { user: { id } }) =>
    order =>
      order.repair_man_id === id || order.author_id === id || hasCoworker(order, id),
  create_time: inPeriod('create_time'),
  lastest_dengji_time: inPeriod('lastest_dengji_time'),
  complete_time: inPeriod('complete_time'),
  yjsm_time: inPeriod('yjsm_time'),
  fuwu_time: inPeriod('fuwu_time'),
  // The order must have every tag in the comma-separated list, each with its exact name.
  tags: (wanted: string) => order => wanted.split(',').every(name => order.tags.includes(name)),
  // `underReview` is a constant declared further down. The function delays reading it until a
  // search runs; using it directly here would fail while the module loads.
  is_daishenhe: () => underReview,
}

/** Searches in one field, either the system's or the company's own. */
function fieldTest({ self_field, self_field_val, system_field, system_field_val }: OrderQuery): Test | undefined {
  // The list limits which fields a query can name. A listed system field wins over the company's
  // own field if both are sent, and without a value to look for it matches every order.
  if (system_field && searchable.includes(system_field))
    return order => String(order[system_field as keyof Order] ?? '').includes(system_field_val ?? '')
  if (self_field && self_field_val)
    return ({ more }) =>
      more.some(({ field_name, field_val }) => field_name === self_field && field_val.includes(self_field_val))
}

const searchable = ['channel', 'remark', 'repair_content', 'visit_content', 'suggest', 'comment_content']

/**
 * These match the keys of `reviews` in `reviews.ts`. A new kind of review must be added here too,
 * or its pending orders won't be found.
 */
const reviews = [
  'add_shenhe',
  'receipt_shenhe',
  'cancel_order_status',
  'zanting_shenhe',
  'pay_shenhe',
  'huifang_shenhe',
] as (keyof Order)[]

export const underReview: Test = order => reviews.some(review => order[review] === 1)

const status =
  (wanted: number): Test =>
  order =>
    order.status === wanted

/** The status tabs, in their order. */
export const tabs: [name: string, test: Test][] = [
  ['全部', () => true],
  ['订单池', inPool],
  ['待指派', order => order.status === orderStates.unassigned || inPool(order)],
  ['待接单', order => order.status === orderStates.assigned && !inPool(order)],
  ['进行中', status(orderStates.underWay)],
  ['待审核', underReview],
  ['已完成', status(orderStates.completed)],
  ['已取消', status(orderStates.cancelled)],
  ['已退回', status(orderStates.returned)],
]

/** Returns the orders that match a query, in all status tabs. */
export function search(orders: Order[], query: OrderQuery, member: Member, world: World): Order[] {
  // Drops filters left blank but keeps 0 and false, since 0 is a real value for fields such as
  // `is_pay`.
  const asked = Object.entries(query).filter(([, wanted]) => wanted !== '' && wanted !== undefined && wanted !== null)
  const tests = asked.flatMap(
    ([name, wanted]) => conditions[name as keyof OrderQuery]?.(wanted as never, member, world) ?? [],
  )
  const inField = fieldTest(query)
  if (inField) tests.push(inField)
  // Without tests the given array itself is returned, not a copy, so callers shouldn't change the
  // result in place.
  return tests.length ? orders.filter(order => tests.every(test => test(order))) : orders
}

const sortable = ['create_time', 'lastest_dengji_time', 'complete_time', 'yjsm_time', 'fuwu_time']

/** Sorts by a time, with missing ones last; by default pinned orders come first. */
export function sorted(orders: Order[], order_type = ''): Order[] {
  // Expects a column and a direction, as in "create_time asc". Any direction other than "asc"
  // sorts descending.
  const [column, direction] = order_type.split(' ')
  if (!sortable.includes(column)) {
    // Both groups keep the order they came in. With nothing pinned, the given array is returned as
    // it is.
    const pinned = orders.filter(({ is_top }) => is_top)
    return pinned.length ? [...pinned, ...orders.filter(({ is_top }) => !is_top)] : orders
  }
  const time = (order: Order) => String(order[column as keyof Order] ?? '')
  const sign = direction === 'asc' ? 1 : -1
  return orders.toSorted((one, other) => {
    const [a, b] = [time(one), time(other)]
    // Doesn't use `sign`, so orders without a time come last in both directions. Two missing times
    // count as equal.
    if (!a || !b) return Number(!a) - Number(!b)
    // Descending, `sign` is -1: for "2026-01-01" against "2026-01-02" the result is 1, which puts
    // the later day first.
    return a === b ? 0 : a < b ? -sign : sign
  })
}
