import type { Order, UsedEntitlement } from '@/api/endpoints/order_detail'
import type { Answers, FieldDef, StoredFile } from '@/api/fields'
import { is } from '@/api/flags'
import { savedAnswers } from '@/ui/forms/answers'
import { isMine } from '../detail/rights'
import { countUnits, discountOf, paidByEntitlements, subtract, sumOf } from './money'
import { type OrderAnswers, orderAnswers } from './record'

/** The stock that spare parts are taken from: 1 the order's engineer's, 2 the user's. */
export type StockSource = '1' | '2'

/** The stock that an order's spare parts came from so far. For the order's engineer, both are the same. */
export const sourceOf = (order: Order): StockSource => (is(order.useBy, 2) && !isMine(order) ? '2' : '1')

export interface ReceiptAnswers extends OrderAnswers {
  useBy: StockSource
  complete_pic: StoredFile[]
  /** The entitlements that the customer pays with. */
  use_quanyi_list: UsedEntitlement[]
}

/** The first answers of a receipt: from the order, and from the last receipt, which may be a draft. */
export function receiptAnswers(order: Order): Answers & Partial<ReceiptAnswers> {
  const { repair_content, sign_img, complete_pic, receipt_more } = order.latest_receipt ?? {}
  const { gzlx_id, spare_list, p_list, select_goods_list, equipment_id } = orderAnswers(order)
  return {
    ...savedAnswers(receipt_more),
    repair_content,
    sign_img,
    complete_pic,
    gzlx_id,
    spare_list,
    p_list,
    select_goods_list,
    equipment_id,
    custome_id: order.custome_id,
    custome_name: order.custome_name,
    depart_id: order.depart_id,
    use_quanyi_list: order.use_quanyi_list ?? [],
    useBy: sourceOf(order),
  }
}

/** Corrects the types of the report and the signature, which the company may define as plain texts. */
export const receiptField = (field: FieldDef): FieldDef => {
  if (field.fieldName === 'repair_content') return { ...field, fieldType: 'textarea', byte_limit: 800 }
  return field.fieldName === 'sign_img' ? { ...field, fieldType: 'sign' } : field
}

/** The entitlements that a receipt uses: no more whole units than their cost still has. */
const entitlementsFor = ({ p_list = [], use_quanyi_list = [] }: Partial<ReceiptAnswers>) =>
  use_quanyi_list
    .map((entitlement, index) => {
      const { goods_id, num } = entitlement
      const earlier = use_quanyi_list.slice(0, index).filter(other => other.goods_id === goods_id)
      const left = countUnits(p_list.filter(({ id }) => id === goods_id)) - countUnits(earlier)
      return { ...entitlement, num: num > left ? Math.floor(left) : num }
    })
    .filter(({ num }) => num > 0)

/**
 * Returns the prices to send: the total of the lines, less entitlements. The amount that the customer pays stays that
 * of the order.
 */
export function receiptPrices(order: Order, answers: Partial<ReceiptAnswers>) {
  const { p_list, spare_list } = answers
  const entitlements = entitlementsFor(answers)
  const paid = paidByEntitlements(p_list, entitlements)
  return {
    price: order.order_all_price,
    total_price: subtract(sumOf(p_list, spare_list), paid),
    cost_price: discountOf(order, order.total_price ?? 0),
    ...(entitlements.length && {
      use_quanyi_list: entitlements.map(({ malls_goods_id, malls_order_id, num }) => ({
        malls_goods_id,
        malls_order_id,
        num,
      })),
      deduction_price: Number(paid),
    }),
  }
}
