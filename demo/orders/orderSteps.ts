/*
 * Describes what members can do with an order's current step as action objects, and hands them to
 * `actionHandlers` under their endpoints. Handling a step checks the answers, stores them on the
 * order, logs them as a record, and then passes the order to `submitStep`. A quote is the
 * exception: the order stays at `fwbj` until the confirmation calls `advance`. Editing a record
 * and changing prices save values without moving the order on.
 */
import type { NodeRecord } from '../../src/api/endpoints/order_detail'
import type { Id } from '../../src/api/id'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { detailsOf, newRecordId } from './orderDetails.ts'
import {
  actionHandlers,
  anybody,
  either,
  granted,
  isCoworker,
  interruptions,
  mine,
  type OrderAction,
  requireValue,
  unfinished,
} from './orderActions.ts'
import { currentApproval, submitStep } from './orderApprovals.ts'
import { saveOrderValues } from './orderForms.ts'
import {
  answersFrom,
  chargeOf,
  linesFrom,
  saveCharge,
  saveLines,
  saveQuotedPrice,
  type SentExtras,
} from './orderExtras.ts'
import { fieldsOf, nodeOf, type StepId } from './orderTypes.ts'
import type { Order } from './orders.ts'
import { advance } from './progress.ts'
import { type Handlers, type Params, Refusal } from '../answer.ts'
import { requireAnswers } from '../tables.ts'
import { listOf, same } from '../tools.ts'
import { isOpen } from '../approvals/workFlow.ts'
import { bookUsedSpares } from '../stock/usedSpares.ts'
import type { World } from '../world.ts'

type SentStep = Omit<SentExtras, 'equip_list'> & Params & { node_id?: Id; yjsm_time?: string; node_record_id?: Id }

/** Steps that other endpoints handle. */
const handledElsewhere = ['xzgd', 'slgd', 'fpwd', 'kspd', 'ljjd', 'gdhz', 'gdzf', 'gdhf']

/** Steps with a form or a single tap, the confirmation of a quote, and changes of prices. */
export function orderStepHandlers(world: World): Handlers {
  const mayWork = either(mine, isCoworker, granted('zhipai'))

  // Reads `gzlx_name` from the order, so call it after `saveOrderValues` has stored a newly sent
  // fault type. The converted lines and answers come after the spread to replace the raw ones.
  const recordData = (sent: SentStep, { gzlx_name }: Order): NodeRecord['ext_data_list'] => ({
    ...sent,
    gzlx_name,
    ...linesFrom(world, sent),
    more: answersFrom(sent.more),
  })

  const step: OrderAction<SentStep> = {
    name: '办理步骤',
    may: mayWork,
    isPossible: unfinished,
    notifies: 'dispatcher',
    check(sent, order) {
      // A quote without `node_id` is for the current step.
      if (!same(order.step, sent.node_id ?? order.step) || handledElsewhere.includes(order.step))
        throw new Refusal('该步骤已由同事办理，请查看订单进度')
      // While an approval is open the order stays at its step, so the check above would let the
      // same step be submitted twice.
      const approval = currentApproval(world, order)
      if (approval && isOpen(approval)) throw new Refusal('该步骤已提交，正在审核')
      // Steps without fields, such as `own_parts`, need no answers: a single tap completes them.
      requireAnswers(fieldsOf[order.step] ?? [], sent)
    },
    run(order, sent, { user }) {
      const node = nodeOf(order, order.step as StepId)!
      const { nodes } = detailsOf(world, order)
      saveOrderValues(world, order, sent)
      saveLines(world, order, sent)
      // Only steps with fields leave a record. New ones go to the front, so the list has the
      // newest first.
      if (fieldsOf[node.id])
        nodes.unshift({
          id: newRecordId(order, nodes),
          node_id: node.id,
          node_name: node.name,
          user_name: user.name,
          create_time: world.now(),
          sign_url: sent.sign_url as string | undefined,
          ext_form_list: fieldsOf[node.id],
          ext_data_list: recordData(sent, order),
        })
      if (sent.yjsm_time) order.yjsm_time = sent.yjsm_time
      // The order moves on once the customer has agreed to the quote.
      if (node.id === 'fwbj') {
        saveQuotedPrice(order, sent)
        // As the step stays the same, a quote can be sent again before the customer agrees, and
        // the later price replaces the earlier one.
        Object.assign(order, { is_offer: 0, quote_order_status: 2 })
      } else submitStep(world, order, user, listOf(sent.approval_users ?? sent.copy_users))
      return node.name
    },
  }

  const edit: OrderAction<SentStep> = {
    name: '编辑步骤记录',
    may: granted('edit_node_data'),
    isPossible: unfinished,
    run(order, sent) {
      const record = detailsOf(world, order).nodes.find(({ id }) => same(id, sent.node_record_id))
      if (!record) throw new Refusal('该记录不存在')
      // Checks against the form stored with the record, not the current fields of the step.
      requireAnswers(record.ext_form_list ?? [], sent)
      saveOrderValues(world, order, sent)
      saveLines(world, order, sent)
      // Once the order has left `fwbj`, an edit of the old quote changes the record but no longer
      // the quoted price.
      if (record.node_id === 'fwbj' && order.step === 'fwbj') saveQuotedPrice(order, sent)
      record.ext_data_list = recordData(sent, order)
      return record.node_name
    },
  }

  const agree: OrderAction<{ sign_url?: string }> = {
    name: '确认报价',
    may: granted('confirm_quote_order'),
    isPossible: order => order.quote_order_status === 2,
    check: ({ sign_url }) => requireValue(sign_url, '请客户签名后再确认报价'),
    notifies: 'all',
    run: order => advance(world, order, 'fwbj'),
  }

  const resubmit: OrderAction = {
    name: '重新提交',
    may: anybody,
    isPossible: ({ add_shenhe }) => add_shenhe === 3,
    // `void` drops the result of `submitStep`, so this action returns nothing.
    run: (order, _, { user }) => void submitStep(world, order, user),
  }
  const price: OrderAction<
    SentExtras & { other_price?: string; staff_price?: string; jiesuan_remark?: string; useBy?: number }
  > = {
    name: '修改价格',
    ignores: interruptions,
    may: granted('edit_order_price'),
    // Completed orders can still get new prices, until they are settled.
    isPossible: ({ status, is_jiesuan }) => status < orderStates.cancelled && !is_jiesuan,
    run(order, sent, member) {
      // Has to be read before `saveLines` changes the order, because `saveCharge` needs the
      // earlier charge.
      const before = chargeOf(order)
      // Runs while the order still has its earlier lines; `saveLines` replaces them next.
      bookUsedSpares(world, order, sent, member)
      saveLines(world, order, sent)
      saveCharge(order, sent, before)
      // Here and below, a value that wasn't sent keeps the old one, while an empty string replaces
      // it. An empty `staff_price` then counts as 0 in the costs.
      order.useBy = sent.useBy ?? order.useBy
      order.other_price = sent.other_price ?? order.other_price
      order.staff_price = sent.staff_price ?? order.staff_price
      order.jiesuan_remark = sent.jiesuan_remark ?? order.jiesuan_remark
      // `??` keeps an agreed price of 0, which `||` would replace with the total.
      return `${order.price ?? order.total_price} 元`
    },
  }

  // `update_order` serves two actions: a request with a non-empty `add_shenhe` submits the order
  // again, any other changes its prices.
  return actionHandlers(world, {
    'api/repair/repair_order_node/handle_order_node_data': step,
    'api/repair/repair_order_node/edit_order_node_data': edit,
    'api/repair/repair_order/confirm_service_quote': agree,
    'api/repair/repair_order/update_order': ({ add_shenhe }: { add_shenhe?: string }) =>
      add_shenhe ? resubmit : price,
  })
}
