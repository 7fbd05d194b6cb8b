/*
 * Answers the queries for lists of orders, their counts, their sums and the map, within what the
 * member may see. Lists, counts and sums share one search, so the same filters apply to them, and
 * then narrow it by tab or status. Looking up a single order goes a separate way, through
 * `findOrder`, which also admits people involved in its approval and which other actions call
 * before they change an order.
 */
import type { OrderItem, OrderPrices, OrderQuery, OrderTab } from '../../src/api/endpoints/order'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { isInvolved } from '../approvals/workFlow.ts'
import { detailsOf } from './orderDetails.ts'
import { listedOrders, ordersOf, type Order } from './orders.ts'
import { priceOf } from './progress.ts'
import { search, sorted, tabs, underReview } from './search.ts'
import { type Handlers, Refusal } from '../answer.ts'
import { kilometres, pageOf, same } from '../tools.ts'
import type { Member, World } from '../world.ts'

/** The order as this member sees it. */
export function rowOf(order: Order, member: Member): OrderItem {
  // The values below depend on who asks, so they go into a copy and never into the stored order.
  const { coworkers } = order
  return {
    ...order,
    is_xietong: coworkers.some(({ id }) => id === member.user.id) ? 1 : 0,
    xietong_man_list: coworkers.map(({ name }) => name).join('，'),
    distance: kilometres(member, order),
  }
}

/** Finds an order that the member may see, even if only as an approver or with a copy. */
export function findOrder(world: World, member: Member, id: unknown): Order {
  // An approver's order may be missing from their own list, so it is looked up among all orders.
  const orders = isInvolved(world, member, id) ? world.orders : ordersOf(world, member)
  const order = orders.find(one => same(one.id, id))
  // The same refusal covers an unknown id and an order that the member may not see.
  if (!order) throw new Refusal('订单不存在或您无权查看')
  // Creates the history from the current state, before anything changes.
  detailsOf(world, order)
  // Returns the order itself and not a copy, so callers can change it directly, as the handler for
  // `is_top` does.
  return order
}

const find = (world: World, query: OrderQuery, member: Member) =>
  search(listedOrders(world, member), query, member, world)

/** The orders that match a query, sorted as requested. */
export function listOrders(world: World, { status, ...query }: OrderQuery, member: Member) {
  // The status is a position in `tabs`, not a state of the order. Without one, the first tab
  // applies.
  const inTab = find(world, query, member).filter(tabs[Number(status || 0)][1])
  return sorted(inTab, query.order_type)
}

/** Lists of orders with their counts and sums. */
export function orderListHandlers(world: World): Handlers {
  return {
    'api/repair_app/order/order_list'(query: OrderQuery, member): { list: OrderItem[] } {
      // Cuts out the page after sorting, and builds rows for that page alone.
      return { list: pageOf(listOrders(world, query, member), query).map(order => rowOf(order, member)) }
    },
    'api/repair_app/order/get_order_count'(query: OrderQuery, member): { order_count: OrderTab[] } {
      // Searches once and tests the result against every tab, so an order counts in each tab that
      // it fits.
      const orders = find(world, query, member)
      return { order_count: tabs.map(([name, test]) => ({ name, val: orders.filter(test).length })) }
    },
    'api/repair/repair_order_show/order_price_count'(query: OrderQuery, member): OrderPrices {
      // Here the status is the order's own state, unlike in the list, except for 99, which uses
      // the test of the second tab. Without a status, all found orders count.
      const { status } = query
      // 99: the pool.
      const orders = find(world, query, member).filter(order =>
        same(status, 99) ? tabs[1][1](order) : status === undefined || same(order.status, status),
      )
      const sum = (amount: (order: Order) => number) => orders.reduce((total, order) => total + amount(order), 0)
      const [total, paid] = [sum(priceOf), sum(({ has_pay_price }) => has_pay_price)]
      // The difference is taken before formatting: 999.5 in total and 200 paid give '999.50',
      // '200.00' and '799.50'.
      return { total_price: total.toFixed(2), has_pay_price: paid.toFixed(2), cha_price: (total - paid).toFixed(2) }
    },
    'api/repair/repair_order_show/map_order_list'({ network_id }: { network_id?: number }, member) {
      // Both limits are exclusive, so unaccepted and completed orders don't appear on the map.
      const orders = ordersOf(world, member).filter(
        ({ status }) => status > orderStates.unaccepted && status < orderStates.completed,
      )
      // A missing or zero `network_id` doesn't filter by dealer.
      const list = network_id ? orders.filter(order => same(order.network_id, network_id)) : orders
      return {
        list: list.map(order => {
          const { id, lat, lng, status, cancel_order_status = 0 } = order
          // On the map, 4 means under review.
          return { id, lat, lng, status: underReview(order) ? 4 : status, cancel_order_status }
        }),
      }
    },

    'api/repair/repair_order/order_call_phone': ({ order_id }: { order_id: number }, member) =>
      void findOrder(world, member, order_id),
    'api/repair/repair_order/set_cancel_top_order'({ order_id, is_top }: { order_id: number; is_top: number }, member) {
      // `findOrder` throws if the member may not see the order, so nothing is changed then.
      findOrder(world, member, order_id).is_top = Number(is_top)
    },
  }
}
