import type { Money, Order, SavedSpareLine } from '@/api/endpoints/order_detail'
import type { Answers, FieldDef, SavedValue } from '@/api/fields'
import { isEmpty, readSaved } from '@/ui/forms/answers'
import { appField } from '@/ui/forms/definition'
import { money } from '@/ui/money'
import { costLines, type SpareLine, spareLines } from './lines'
import { subtract, sumOf, totalOf, type TypedAmount, typedFor } from './money'
import type { OrderAnswers } from './record'
import { sourceOf, type StockSource } from './receipt'

export interface PriceAnswers extends Pick<OrderAnswers, 'p_list' | 'spare_list'> {
  /** The total of the order, as typed. */
  order_all_price: TypedAmount
  staff_price: Money
  jiesuan_remark: string
  useBy: StockSource
  /** The amount that the customer pays, as typed. */
  paid: TypedAmount
}

/** Adds a prefix, since the company's fields can have the same names as the order's. */
const quoteName = (saved: SavedValue) => `quote_${readSaved(saved).fieldName}`
const quotesOf = ({ quote_data }: Order) => quote_data?.more ?? []

/** Chosen options are shown as text, since the other options aren't known here. */
function quoteField(saved: SavedValue): FieldDef {
  const { name = '', fieldType = 'text' } = readSaved(saved)
  const isChosen = ['radio', 'select'].includes(fieldType)
  return appField(quoteName(saved), name, isChosen ? 'text' : fieldType, { defType: 'self' })
}

export const priceFields = (order: Order): FieldDef[] => [
  appField('p_list', '非物料成本', 'select'),
  appField('spare_list', '物料', 'select'),
  appField('order_all_price', '总价', 'decimal'),
  appField('paid', '实付金额', 'decimal'),
  appField('staff_price', '师傅结算金额', 'decimal'),
  appField('jiesuan_remark', '结算备注', 'textarea', { placeholder: '请输入备注' }),
  ...quotesOf(order).map(quoteField),
]

/** The first value of an amount's field; empty if unknown. */
export const toField = (amount?: Money) => (isEmpty(amount, true) ? amount : money(amount))

/** The amount to send; if unchanged, exactly as the server has it. */
export const amountEntry = (amount?: Money, saved?: Money) => (amount === toField(saved) ? saved : amount)

export const priceAnswers = (order: Order): Answers & Partial<PriceAnswers> => ({
  p_list: costLines(order.order_detail),
  spare_list: spareLines(order.spare_detail),
  useBy: sourceOf(order),
  staff_price: toField(order.staff_price),
  jiesuan_remark: order.jiesuan_remark,
  ...Object.fromEntries(quotesOf(order).map(saved => [quoteName(saved), readSaved(saved).answer])),
})

/** The order's total and the amount to pay. Both follow the lines, unless typed since these last changed. */
export function duePrices(order: Order, answers: Partial<PriceAnswers>) {
  const { p_list, spare_list } = priceAnswers(order)
  const total_price = totalOf(order, answers, { p_list, spare_list })
  const reduction = subtract(sumOf(p_list, spare_list), sumOf(answers.p_list, answers.spare_list))
  function reduced(amount?: Money) {
    const newAmount = Number(amount) ? subtract(amount!, reduction) : amount
    return Number(newAmount) < 0 ? money(0) : toField(newAmount)
  }
  return {
    total_price,
    order_all_price: typedFor(total_price, answers.order_all_price) ?? reduced(order.order_all_price),
    price: typedFor(total_price, answers.paid) ?? reduced(order.price ?? 0),
  }
}

/** Converts a form's line to a saved one, to show it. */
export const savedSpare = ({ serial_arr, huaijian_serial_arr, ...line }: SpareLine): SavedSpareLine => ({
  ...line,
  spare: line,
  equip_id: Number(line.equip_id),
  total_price: sumOf([line]),
  serial_nums: serial_arr,
  huaijian_serial_nums: huaijian_serial_arr,
})

/**
 * The costs to send, with the ids that the server has for them now: these may change with every save. Costs without an
 * id are added.
 */
export function costEntries({ order_detail = [] }: Order, lines: OrderAnswers['p_list'] = []) {
  const unmatched = [...order_detail]
  return lines.map(({ cate_id, id: goods_id, name, num, price, cost_price }) => {
    const index = unmatched.findIndex(saved => saved.goods_id === goods_id && Number(saved.price) === Number(price))
    const [saved] = index < 0 ? [] : unmatched.splice(index, 1)
    return { ...(saved && { id: saved.id }), cate_id, goods_id, name, num, price, cost_price }
  })
}

export const quoteEntries = (order: Order, answers: Answers) =>
  quotesOf(order).map(saved => {
    const { fieldName: field, name: field_name, fieldType: field_type } = readSaved(saved)
    return { field, field_name, field_val: answers[quoteName(saved)], field_type, is_array: saved.is_array ?? false }
  })
