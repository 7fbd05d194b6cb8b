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
  order_all_price: Money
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

/** Saved costs keep the id of their line: it is that line which is changed. */
export const priceAnswers = (order: Order): Answers & Partial<PriceAnswers> => ({
  p_list: costLines(order.order_detail).map((line, place) => ({
    ...line,
    id: order.order_detail![place]!.id,
    goods_id: line.id,
  })),
  spare_list: spareLines(order.spare_detail),
  useBy: sourceOf(order),
  staff_price: toField(order.staff_price),
  jiesuan_remark: order.jiesuan_remark,
  ...Object.fromEntries(quotesOf(order).map(saved => [quoteName(saved), readSaved(saved).answer])),
})

/** What the order comes to and what the customer pays: as long as neither is typed, both follow the lines. */
export function duePrices(order: Order, answers: Partial<PriceAnswers>) {
  const { p_list, spare_list } = priceAnswers(order)
  const total_price = totalOf(order, answers, { p_list, spare_list })
  const paid = typedFor(total_price, answers.paid)
  const isTyped = answers.order_all_price !== undefined || paid !== undefined
  const fewer = less(sumOf(p_list, spare_list), sumOf(answers.p_list, answers.spare_list))
  function due(amount?: Money) {
    const rest = isTyped || !Number(amount) ? amount : less(amount!, fewer)
    return Number(rest) < 0 ? money(0) : toField(rest)
  }
  return {
    total_price,
    order_all_price: answers.order_all_price ?? due(order.order_all_price),
    price: paid ?? due(order.price ?? 0),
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

/** A cost that was chosen just now has no line yet. */
export const costEntries = (lines: OrderAnswers['p_list'] = []) =>
  lines.map(line => {
    const { cate_id, id: goods_id, name, num, price, cost_price } = line
    return line.goods_id ? line : { cate_id, goods_id, name, num, price, cost_price }
  })

export const quoteEntries = (order: Order, answers: Answers) =>
  quotesOf(order).map(saved => {
    const { fieldName: field, name: field_name, fieldType: field_type } = readSaved(saved)
    return { field, field_name, field_val: answers[quoteName(saved)], field_type, is_array: saved.is_array ?? false }
  })
