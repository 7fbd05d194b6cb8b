/*
 * Takes in the receipts that engineers send, and lists the customers' prepaid uses. One path
 * serves four actions: the flags in the request and the order's state decide whether it saves a
 * draft, submits, edits or ends the order. They share one builder, which first writes the sent
 * values and lines to the order and then copies the result into the receipt. Receipts are kept
 * newest first, and the other steps rely on that.
 */
import type { OfferedEntitlement, Receipt } from '../../src/api/endpoints/order_detail'
import type { SelfFieldEntry } from '../../src/api/fields'
import type { Id } from '../../src/api/id'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { costCategories, costs } from '../products/costs.ts'
import { detailsOf, newRecordId } from './orderDetails.ts'
import {
  actionHandlers,
  atStep,
  either,
  granted,
  isCoworker,
  mine,
  type OrderAction,
  unfinished,
} from './orderActions.ts'
import { submitStep } from './orderApprovals.ts'
import { saveOrderValues } from './orderForms.ts'
import { answersFrom, filesFrom, saveLines, type SentExtras } from './orderExtras.ts'
import { fieldsOf } from './orderTypes.ts'
import type { Order } from './orders.ts'
import { bookOldParts } from '../stock/recovery.ts'
import { enterStep } from './progress.ts'
import { type Handlers, Refusal } from '../answer.ts'
import { requireAnswers } from '../tables.ts'
import { listOf, pageOf, same } from '../tools.ts'
import { branchOf } from '../trees.ts'
import { bookUsedSpares } from '../stock/usedSpares.ts'
import type { World } from '../world.ts'

interface SentReceipt extends SentExtras {
  repair_content?: string
  complete_pic?: string[]
  sign_img?: string
  receipt_more?: SelfFieldEntry[]
  order_id?: Id
  /** 1: a draft. */
  is_edit?: number
  /** 1: ends the order. */
  is_over_order?: number
  /** The stock that spare parts are taken from: 1 the engineer's, 2 the user's. */
  useBy?: number
  /** People chosen for the work flow. */
  approval_users?: Id[]
  copy_users?: Id[]
}

const mayWork = either(mine, isCoworker, granted('receipt_work'))

/** Receipts, which engineers submit when the work is done. All are reviewed. */
export function receiptHandlers(world: World): Handlers {
  // Changes the order as well as building the receipt, even for a draft. The saving must come
  // before `detailsOf` is read for `ext_data_list`, or the receipt would show the lines from
  // before this request. The author is only a placeholder here: `submit` and `edit` put the real
  // one over it.
  function receiptFrom(order: Order, sent: SentReceipt): Omit<Receipt, 'id' | 'receipt_time'> {
    saveOrderValues(world, order, sent)
    saveLines(world, order, sent)
    order.useBy = sent.useBy ?? order.useBy
    const { spare_detail, order_detail, product_list, equip_list } = detailsOf(world, order)
    return {
      repair_content: sent.repair_content,
      complete_pic: filesFrom(sent.complete_pic),
      sign_img: sent.sign_img,
      receipt_more: answersFrom(sent.receipt_more),
      receipt_user_id: 0,
      receipt_user_name: '',
      ext_data_list: { gzlx_name: order.gzlx_name, spare_detail, order_detail, product_list, equip_list },
    }
  }

  // A draft may leave required answers empty, but the sign-in and, for type 2, at least one repair
  // record are needed even then. The answers arrive as `receipt_more` and are passed on as `more`.
  function check(sent: SentReceipt, order: Order) {
    if (order.is_sign === 2) throw new Refusal('请先签到')
    if (order.type === 2 && !detailsOf(world, order).records.length) throw new Refusal('请先填写维修记录')
    if (!Number(sent.is_edit)) requireAnswers(fieldsOf.gdhz, { ...sent, more: sent.receipt_more })
  }

  const submit: OrderAction<SentReceipt> = {
    name: '提交回执',
    may: mayWork,
    // Blocked only while a review is pending. After a refusal `receipt_shenhe` is 2, so the
    // engineer can submit again.
    isPossible: order => atStep('gdhz')(order) && order.receipt_shenhe !== 1,
    check,
    run(order, sent, member) {
      const { user } = member
      bookUsedSpares(world, order, sent, member)
      const details = detailsOf(world, order)
      // The id is made before the new receipt joins the list.
      const [id, receipt_time] = [newRecordId(order, details.receipts), world.now()]
      // The id, time and author follow the spread so that they replace the builder's placeholders.
      // Adding at the front matters, since `edit` and the review both work on the first receipt.
      details.receipts.unshift({
        ...receiptFrom(order, sent),
        id,
        receipt_time,
        receipt_user_id: user.id,
        receipt_user_name: user.name,
      })
      // The submitted receipt replaces the draft.
      details.draft = undefined
      bookOldParts(world, order)
      Object.assign(order, { is_recipt: 0, repair_content: sent.repair_content })
      // `copy_users` counts only if `approval_users` is null or missing; an empty list of
      // approvers is still used.
      submitStep(world, order, user, listOf(sent.approval_users ?? sent.copy_users))
    },
    notifies: 'dispatcher',
  }
  const draft: OrderAction<SentReceipt> = {
    ...submit,
    name: '存档回执',
    notifies: undefined,
    // Replaces any earlier draft. No spare parts are booked and no review starts, but
    // `receiptFrom` still saves the sent values to the order. `void` keeps the draft from becoming
    // the action's return value.
    run: (order, sent) =>
      void (detailsOf(world, order).draft = { ...receiptFrom(order, sent), id: 0, receipt_time: '' }),
  }
  const edit: OrderAction<SentReceipt> = {
    name: '编辑回执',
    may: granted('edit_order_receipt'),
    // Relies on the order of the state numbers: any state numbered below cancelled allows editing.
    isPossible: ({ status }) => status < orderStates.cancelled,
    check,
    run(order, sent, member) {
      const [latest] = detailsOf(world, order).receipts
      if (!latest) throw new Refusal('订单还没有回执')
      bookUsedSpares(world, order, sent, member)
      const { receipt_user_id, receipt_user_name } = latest
      // `receiptFrom` returns no id or time, so those stay as they were, and the first author is
      // put back over the placeholder. The editor's name isn't stored.
      Object.assign(latest, receiptFrom(order, sent), { receipt_user_id, receipt_user_name })
      order.repair_content = sent.repair_content
      bookOldParts(world, order)
    },
  }
  const end: OrderAction<SentReceipt> = {
    ...submit,
    name: '结束订单',
    may: granted('over_order'),
    isPossible: unfinished,
    run(order, ...rest) {
      // Moves the order to `gdhz` from whatever step it is at, then submits as usual. `submit.run`
      // is called directly, so the `isPossible` of `submit` isn't asked; `unfinished` applies
      // instead.
      enterStep(world, order, 'gdhz')
      submit.run(order, ...rest)
    },
  }

  /** Whether a receipt was submitted before, so that sending it again edits it. */
  function isSubmitted({ order_id }: SentReceipt) {
    // An existing receipt alone isn't enough. With `receipt_shenhe` 1 or at a later step, sending
    // again edits the receipt; at `gdhz` with 2, after a refusal, it submits a new one. An unknown
    // order also leads to `submit`.
    const order = world.orders.find(({ id }) => same(id, order_id))
    return (
      order && detailsOf(world, order).receipts.length > 0 && (!atStep('gdhz')(order) || order.receipt_shenhe === 1)
    )
  }

  /** Every customer has some prepaid uses of each cost. */
  const entitlements = (): OfferedEntitlement[] =>
    costs(world).map(({ id, name, cate_id }, index) => ({
      id,
      goods_id: id,
      goods_name: name,
      malls_goods_id: 500 + id,
      malls_order_id: 900 + id,
      cate_name: branchOf(costCategories(world), Number(cate_id))?.name ?? '',
      num: 2,
      remaining_use_num: 2 + index,
    }))

  const actions = actionHandlers(world, {
    'api/repair/repair_order/add_receipt_order': (sent: SentReceipt) => {
      // The draft flag is tested first, so a request with both flags saves a draft and doesn't end
      // the order. `Number` lets the text "0" count as not set.
      if (Number(sent.is_edit)) return draft
      if (Number(sent.is_over_order)) return end
      return isSubmitted(sent) ? edit : submit
    },
  })
  return {
    ...actions,
    'api/malls/malls_goods_order/get_order_quanyi_list'(sent: { keyword?: string; page?: number; pageSize?: number }) {
      // Without a keyword each entry matches. The total counts the matches before they are cut to
      // a page.
      const found = entitlements().filter(({ goods_name }) => goods_name.includes(sent.keyword ?? ''))
      return { list: pageOf(found, sent), total: found.length }
    },
  }
}
