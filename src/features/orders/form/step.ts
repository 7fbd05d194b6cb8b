import { get_node_field } from '@/api/endpoints/order'
import { get_order_node_data_list, type NodeRecord, type Order } from '@/api/endpoints/order_detail'
import type { Answers, FieldDef } from '@/api/fields'
import type { Id } from '@/api/id'
import { askRequired } from '@/ui/ask'
import { savedAnswers } from '@/ui/forms/answers'
import { appField, isCustom } from '@/ui/forms/definition'
import { isAt, stepOf } from '../detail/order'
import { discountOf, subtract, sumOf, type TypedAmount, typedFor, validDiscount } from './money'
import { type OrderAnswers, orderAnswers, withTime } from './record'

export interface StepAnswers extends OrderAnswers {
  /** The amount that the customer pays, as typed. */
  paid: TypedAmount
}

/**
 * The first answers of a step's form, taken from the order. The step's own fields begin empty, unless a saved `record`
 * is edited.
 */
export function stepAnswers(order: Order, fields: FieldDef[], record?: NodeRecord): Answers & Partial<StepAnswers> {
  if (record) {
    const { more, ...recorded } = record.ext_data_list ?? {}
    const saved = orderAnswers({ ...order, more: undefined })
    // The quoted price stays until a line changes.
    const paid = { amount: order.order_all_price ?? 0, total: sumOf(saved.p_list, saved.spare_list) }
    return { ...recorded, ...saved, ...(isQuote(order, record) && { paid }), ...savedAnswers(more) }
  }
  const customNames = new Set(fields.filter(isCustom).map(({ fieldName }) => fieldName))
  return Object.fromEntries(Object.entries(orderAnswers(order)).filter(([name]) => !customNames.has(name)))
}

/** Whether the form asks what the customer pays: only at the quote step, and not when an earlier step is edited. */
export const isQuote = (order: Order, record?: Pick<NodeRecord, 'node_name'>) =>
  isAt(order, 'fwbj') && (!record || record.node_name === order.cur_node_name)

/**
 * Returns the prices to send. At the quote step, the customer pays for the lines, less the order's discount; at other
 * steps, what was agreed.
 */
export function stepPrices(order: Order, { p_list, spare_list, paid }: Partial<StepAnswers>, isQuoteStep: boolean) {
  const { p_list: costs, spare_list: spares } = orderAnswers(order)
  const total_price = sumOf(p_list, spare_list)
  const cost_price = discountOf(order, sumOf(costs, spares))
  const isQuoted = isQuoteStep && !!(p_list?.length || spare_list?.length)
  const price = isQuoted ? subtract(total_price, validDiscount(total_price, cost_price)) : order.order_all_price
  return { total_price, cost_price, price: typedFor(total_price, paid) ?? price ?? 0 }
}

/** The field for the amount that the customer pays. */
export const quoteField = appField('paid', '实付金额', 'decimal')

/** Shows the company's note on its charges at once, not only after a tap. */
const stepField = (field: FieldDef) =>
  withTime(field.fieldName === 'standard' ? { ...field, is_show_inform: 1 } : field)

interface Step {
  name: string
  fields: FieldDef[]
  record?: NodeRecord
}

/** Loads an order's current step, or the record `id` of an earlier one; undefined if there is none. */
export async function loadStep(order: Order, id?: Id): Promise<Step | undefined> {
  if (id) {
    const records = await askRequired(get_order_node_data_list({ order_id: order.id }))
    const record = records.find(saved => String(saved.id) === String(id))
    return record && { name: record.node_name, fields: (record.ext_form_list ?? []).map(stepField), record }
  }
  const { id: node_id, trueId: true_id, data } = stepOf(order) ?? {}
  if (!node_id) return undefined
  const fields = await askRequired(get_node_field({ node_id, true_id: true_id ?? '', gdlx_id: order.type }), [])
  return { name: String(data?.btn || order.cur_node_name), fields: fields.map(stepField) }
}
