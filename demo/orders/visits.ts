/*
 * Records the calls made to customers after an order is finished, and lists completed orders by
 * whether that was done. A visit can be saved as a draft first and submitted later. Submitting
 * either starts a review or, for type 1, closes the matter at once.
 */
import type { OrderItem } from '../../src/api/endpoints/order'
import type { Visit } from '../../src/api/endpoints/order_detail'
import type { SelfFieldEntry } from '../../src/api/fields'
import type { Id } from '../../src/api/id'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { detailsOf, newRecordId } from './orderDetails.ts'
import { actionHandlers, finished, granted, type OrderAction } from './orderActions.ts'
import { submitStep } from './orderApprovals.ts'
import { answersFrom } from './orderExtras.ts'
import { rowOf } from './orderLists.ts'
import { fieldsOf } from './orderTypes.ts'
import { ordersOf } from './orders.ts'
import type { Handlers } from '../answer.ts'
import { requireAnswers } from '../tables.ts'
import { pageOf, same } from '../tools.ts'
import type { World } from '../world.ts'

interface SentVisit extends Partial<Omit<Visit, 'more'>> {
  order_id: Id
  record_id?: Id
  more?: SelfFieldEntry[]
}

/** Visits, which ask customers afterwards whether all is well. */
export function visitHandlers(world: World): Handlers {
  const visit: OrderAction<SentVisit> = {
    name: '回访客户',
    may: granted('huifang'),
    // No further visit can be added while one waits for its review.
    isPossible: order => finished(order) && order.huifang_shenhe !== 1,
    // Drafts skip the required answers.
    check: sent => Number(sent.is_edit) || requireAnswers(fieldsOf.gdhf, sent),
    run(order, { record_id, more, ...sent }, { user }) {
      const { visits } = detailsOf(world, order)
      // Only a draft is continued. If the id belongs to a submitted visit, or none is sent, a new
      // record is made, so submitted visits aren't overwritten.
      let record = visits.find(({ id, is_edit }) => same(id, record_id) && is_edit === 1)
      if (!record) {
        record = { id: newRecordId(order, visits) } as Visit
        visits.unshift(record)
      }
      const is_edit = Number(sent.is_edit ?? 0)
      // The order of the parts matters: the sent values replace the default `star_type`, and the
      // server's time replaces a sent one.
      Object.assign(record, { star_type: 0, ...sent, more: answersFrom(more), is_edit, visit_time: world.now() })
      // All visits are reviewed, except those for air conditioners.
      const needsReview = !is_edit && order.type > 1
      // Set after the sent values, so a request can't choose the visitor's name or the review's
      // state.
      Object.assign(record, { visiter_name: user.name, huifang_shenhe: needsReview ? 1 : 0 })
      // A draft ends here and leaves the order unchanged.
      if (is_edit) return '保存'
      // With a review, `is_return_visit` becomes 1 only once it is agreed; type 1 gets it now.
      if (needsReview) submitStep(world, order, user)
      else Object.assign(order, { is_return_visit: 1, huifang_shenhe: 0 })
    },
  }

  return {
    ...actionHandlers(world, { 'api/repair/repair_order_visit/add_visit_record': visit }),
    'api/repair_app/order/order_visit_log'(
      { is_return_visit, keyword = '', page }: { is_return_visit: number; keyword?: string; page: number },
      member,
    ): { list: OrderItem[] } {
      // The keyword may be in the customer's name, the engineer's name or the creation time; a
      // missing name simply doesn't match.
      const found = ordersOf(world, member).filter(
        order =>
          order.status === orderStates.completed &&
          same(order.is_return_visit, is_return_visit) &&
          [order.custome_name, order.repair_man_name, order.create_time].some(text => text?.includes(keyword)),
      )
      return { list: pageOf(found, { page }).map(order => rowOf(order, member)) }
    },
  }
}
