import type { FieldDef } from '@/api/fields'
import type { Money, Order } from '@/api/endpoints/order_detail'
import { orderStates } from '@/api/endpoints/orderStates'
import { is } from '@/api/flags'
import { allChildrenOf, isShown } from '@/ui/forms/definition'
import { rowsOf, type ValueRow } from '@/ui/forms/rows'
import { yuan } from '@/ui/money'
import { formatPhone, readablePhone } from '@/ui/phone'
import { serviceModes } from './order'
import { maySeePrices } from './rights'

export const row = (name: string, field_value: unknown, more?: Partial<ValueRow>): ValueRow => ({
  name,
  field_value,
  ...more,
})

/** Shows "*" for a price that the user may not see. */
export const amountRow = (name: string, amount?: Money) =>
  row(name, amount === undefined || maySeePrices() ? yuan(amount) : '*')

/** Whether the app shows a field; by default yes. */
const isInApp = ({ isAppShow }: Pick<FieldDef, 'isAppShow'>) => isAppShow === undefined || is(isAppShow, 1)

/** The company's names for all fields, even for those hidden in the app. */
export const allNamesOf = (fields: FieldDef[] = []): Record<string, string | undefined> =>
  Object.fromEntries(fields.map(({ fieldName, name }) => [fieldName, name]))

/** The company's names for the fields shown in the app, including those that options add. */
export const shownNamesOf = (fields: FieldDef[] = []): Record<string, string | undefined> =>
  Object.fromEntries(
    fields
      .filter(isInApp)
      .flatMap(field => [field, ...allChildrenOf(field)])
      .map(({ fieldName, name }) => [fieldName, name]),
  )

/** Whether the order type shows this field, which is the name or number of a person. */
const showsPersonField = ({ gdlx }: Order, fieldName: string) =>
  !gdlx?.order_app_fields?.some(field => field.fieldName === fieldName && !isShown(field))

type Person = Pick<Order, 'repair_man_name' | 'repair_man_mobile'>

/** A person's name and number, as far as the order type shows them. */
function personRow(order: Order, label: string, kind: 'repair_man' | 'xietong_man', person: Person): ValueRow {
  const name = showsPersonField(order, `${kind}_name`) ? person.repair_man_name : ''
  const call = showsPersonField(order, `${kind}_mobile`) ? formatPhone(person.repair_man_mobile) : ''
  return row(label, [name, readablePhone(call)].filter(Boolean).join(' '), { call })
}

/** The type, state and people of an order. */
export const stateRows = (order: Order) => [
  row('订单类型', order.gdlx_name),
  row('订单编号', order.order_sn),
  row('当前节点', order.cur_node_name),
  row('提交时间', order.create_time),
  row('预约时间', order.yjsm_time),
  row('订单来源', order.order_from),
  row('所属经销商', order.network_name),
  row('派单人', order.paidan_user_name),
  row('派单备注', order.order_remark),
  personRow(order, '维修人员', 'repair_man', order),
]

/**
 * One row for each coworker, or an empty one with the button for choosing them; none if the type shows neither name nor
 * number.
 */
export function coworkerRows(order: Order) {
  if (!showsPersonField(order, 'xietong_man_name') && !showsPersonField(order, 'xietong_man_mobile')) return []
  const people = order.coordination_data ?? []
  return people.length
    ? people.map((person, index) => personRow(order, index ? '' : '协同师傅', 'xietong_man', person))
    : [row('协同师傅', '')]
}

/** Why the order was returned, its reviewer's opinion, its rework orders, and the order it reworks. */
export const reworkRows = (order: Order, openerOf: (id?: number) => (() => void) | undefined) => [
  ...(order.status === orderStates.returned
    ? [row('退回时间', order.cancel_time), row('退回原因', order.tuihui_reason)]
    : []),
  row('审核意见', order.shenhe_advice),
  ...(order.rework_order_list ?? []).map(({ id, order_sn }, index) =>
    row(index ? '' : '返修订单', order_sn, { open: openerOf(id) }),
  ),
  row('原订单', order.rework_order_data?.order_sn, { open: openerOf(order.rework_order_id) }),
  row('返修原因', order.rework_reason_name),
  row('返修备注', order.rework_remark),
]

/** The texts for `is_free`, which counts from 1. */
const warranties = ['', '在保免费', '在保收费', '保外免费', '保外收费']

/** Fields whose text is under another key; '' if shown elsewhere on the page. */
const textKeys = {
  channel: 'buy_channel_name',
  gzlx_id: 'gzlx_name',
  depart_id: 'depart_name',
  select_goods_list: 'product_count',
  custome_id: '',
  equipment_id: '',
  spare_list: '',
  p_list: '',
}

/** Names that the app sets, whatever the company calls these fields. */
const fixedNames: Record<string, string> = {
  is_free: '是否收费',
  is_remote_solve: '维修方式',
  select_goods_list: '安装产品总数',
}

export const hasFixedName = ({ fieldName = '' }: ValueRow) => fieldName in fixedNames

/** Rows for the fields of the order's type, including the company's own. */
export function fieldRows(order: Order) {
  const withTexts = {
    ...order,
    tags_list: order.tags_list?.map(({ name }) => name).join('、'),
    is_free: warranties[Number(order.is_free)],
    is_remote_solve: serviceModes[Number(order.is_remote_solve ?? 0)],
    product_count: Number(order.product_count),
  }
  const fields = order.gdlx?.order_fields?.filter(isInApp)
  return rowsOf(fields, withTexts, textKeys).map(line => ({
    ...line,
    name: fixedNames[line.fieldName ?? ''] ?? line.name,
  }))
}

/** The keys (`fieldName`) of the fields that the app shows for this order type. */
export const shownKeys = ({ gdlx }: Order) =>
  (gdlx?.order_fields ?? []).filter(field => isInApp(field) && isShown(field)).map(({ fieldName }) => fieldName)
