/*
 * Lists orders by the state of their receipt's review, and counts them for the app's tabs. There
 * is no separate record of approvals here: each way is a test on the order itself and on the
 * member's rights. Both endpoints first search the orders that the member may see, then apply the
 * tests.
 */
import type { OrderQuery } from '../src/api/endpoints/order'
import type { ApprovalOrder } from '../src/api/endpoints/work_flow'
import { type Order, ordersOf } from './orders.ts'
import { may } from './people.ts'
import { decided, search, underReview } from './search.ts'
import type { Handlers } from './server.ts'
import { pageOf, same } from './tools.ts'
import type { Member, World } from './world.ts'

type ApprovalQuery = OrderQuery & Partial<Record<'is_archive' | 'task_state' | 'is_my_create' | 'is_copy', number>>

/** How an order's approval can concern a member. */
const ways = {
  waiting: (order: Order, member: Member) => underReview(order) && may(member, 'repair_order', 'receipt_shenhe'),
  handled: (order: Order, member: Member) => decided(order) && may(member, 'repair_order', 'receipt_shenhe'),
  started: (order: Order, { user }: Member) => order.author_id === user.id && (underReview(order) || decided(order)),
  copied: (order: Order, { user }: Member) => order.paidan_user_id === user.id && decided(order),
}

/**
 * The first match wins: is_my_create, then is_copy, then task_state. A query with none of them
 * means waiting.
 */
function wayAsked({ task_state, is_my_create, is_copy }: ApprovalQuery): keyof typeof ways {
  if (is_my_create) return 'started'
  if (is_copy) return 'copied'
  return same(task_state, 20) ? 'handled' : 'waiting'
}

/** Orders under approval, and the archive. */
export function approvalHandlers(world: World): Handlers {
  const find = (query: ApprovalQuery, member: Member) => search(ordersOf(world, member), query, member, world)

  return {
    'api/repair/repair_order_show/index'(query: ApprovalQuery, member): { list: ApprovalOrder[] } {
      const inWay = ways[wayAsked(query)]
      // For the archive, is_archive replaces the test of the way, so task_state and the like have
      // no effect there.
      const found = find(query, member).filter(order => (query.is_archive ? order.is_archive : inWay(order, member)))
      // Paging comes after filtering, or pages would have gaps. The spread makes a new object, so
      // the renamed tags don't reach the stored order.
      const list = pageOf(found, query).map(order => ({
        ...order,
        tags_list: order.tags_list?.map(({ id, name, color }) => ({ id, tags_name: name, tags_color: color })),
        xietong_man_list: order.coworkers,
      }))
      return { list }
    },
    'api/repair/repair_order_show/order_status_count'(query: ApprovalQuery, member) {
      const found = find(query, member)
      // The ways can overlap: an author who may also review receipts has his order under review
      // counted as both waiting and started.
      const count = (way: keyof typeof ways) => found.filter(order => ways[way](order, member)).length
      return {
        order_count: {
          ...{ total_dcl_count: count('waiting'), total_ycl_count: count('handled') },
          ...{ total_creater_count: count('started'), total_copy_me_count: count('copied') },
        },
      }
    },
  }
}
