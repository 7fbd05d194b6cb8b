import type { Money, Order, SavedSpareLine } from '@/api/endpoints/order_detail'
import type { Answers, FieldDef, SavedValue } from '@/api/fields'
import { isEmpty, readSaved } from '@/ui/forms/answers'
import { ownField } from '@/ui/forms/definition'
import { money } from '@/ui/money'
import { costLines, type SpareLine, spareLines } from './lines'
import { less, sumOf, totalOf, type TypedAmount, typedFor } from './money'
import type { OrderAnswers } from './record'
import { sourceOf, type StockSource } from './receipt'

export interface PriceAnswers extends Pick<OrderAnswers, 'p_list' | 'spare_list'> {
  /** What the order comes to, as it was typed. */
  order_all_price: TypedAmount
  staff_price: Money
  jiesuan_remark: string
  useBy: StockSource
  /** What the customer pays, as it was typed. */
  paid: TypedAmount
}

/** The company names these; they must not stand for the order's own. */
const quoteName = (saved: SavedValue) => `quote_${readSaved(saved).fieldName}`
const quotesOf = ({ quote_data }: Order) => quote_data?.more ?? []

/** What was chosen from a list is shown as text: what else there was to choose is not known here. */
function quoteField(saved: SavedValue): FieldDef {
  const { name = '', fieldType = 'text' } = readSaved(saved)
  const isChosen = ['radio', 'select'].includes(fieldType)
  return ownField(quoteName(saved), name, isChosen ? 'text' : fieldType, { defType: 'self' })
}

export const priceFields = (order: Order): FieldDef[] => [
  ownField('p_list', '非物料成本', 'select'),
  ownField('spare_list', '物料', 'select'),
  ownField('order_all_price', '总价', 'decimal'),
  ownField('paid', '实付金额', 'decimal'),
  ownField('staff_price', '师傅结算金额', 'decimal'),
  ownField('jiesuan_remark', '结算备注', 'textarea', { placeholder: '请输入备注' }),
  ...quotesOf(order).map(quoteField),
]

/** An amount as its field begins; one that is not known leaves it empty. */
export const toField = (amount?: Money) => (isEmpty(amount, true) ? amount : money(amount))

/** An amount as it is sent: who left it as it was leaves the server its own. */
export const amountEntry = (amount?: Money, saved?: Money) => (amount === toField(saved) ? saved : amount)

export const priceAnswers = (order: Order): Answers & Partial<PriceAnswers> => ({
  p_list: costLines(order.order_detail),
  spare_list: spareLines(order.spare_detail),
  useBy: sourceOf(order),
  staff_price: toField(order.staff_price),
  jiesuan_remark: order.jiesuan_remark,
  ...Object.fromEntries(quotesOf(order).map(saved => [quoteName(saved), readSaved(saved).answer])),
})

/** What the order comes to and what the customer pays: each follows the lines unless it was typed for them. */
export function duePrices(order: Order, answers: Partial<PriceAnswers>) {
  const { p_list, spare_list } = priceAnswers(order)
  const total_price = totalOf(order, answers, { p_list, spare_list })
  const fewer = less(sumOf(p_list, spare_list), sumOf(answers.p_list, answers.spare_list))
  function due(amount?: Money) {
    const rest = Number(amount) ? less(amount!, fewer) : amount
    return Number(rest) < 0 ? money(0) : toField(rest)
  }
  return {
    total_price,
    order_all_price: typedFor(total_price, answers.order_all_price) ?? due(order.order_all_price),
    price: typedFor(total_price, answers.paid) ?? due(order.price ?? 0),
  }
}

/** A line of a form as the server would save it, to be read. */
export const savedSpare = ({ serial_arr, huaijian_serial_arr, ...line }: SpareLine): SavedSpareLine => ({
  ...line,
  spare: line,
  equip_id: Number(line.equip_id),
  total_price: sumOf([line]),
  serial_nums: serial_arr,
  huaijian_serial_nums: huaijian_serial_arr,
})

/** Saved costs are changed by the ids of their lines, which every save may give anew; the others are added. */
export function costEntries({ order_detail = [] }: Order, lines: OrderAnswers['p_list'] = []) {
  const left = [...order_detail]
  return lines.map(({ cate_id, id: goods_id, name, num, price, cost_price }) => {
    const place = left.findIndex(saved => saved.goods_id === goods_id && Number(saved.price) === Number(price))
    const [saved] = place < 0 ? [] : left.splice(place, 1)
    return { ...(saved && { id: saved.id }), cate_id, goods_id, name, num, price, cost_price }
  })
}

export const quoteEntries = (order: Order, answers: Answers) =>
  quotesOf(order).map(saved => {
    const { fieldName: field, name: field_name, fieldType: field_type } = readSaved(saved)
    return { field, field_name, field_val: answers[quoteName(saved)], field_type, is_array: saved.is_array ?? false }
  })
