import type { FieldDef } from '@/api/fields'
import type { Order } from '@/api/endpoints/order_detail'
import { orderStates } from '@/api/endpoints/orderStates'
import { is } from '@/api/flags'
import { allChildrenOf, isShown } from '@/ui/forms/definition'
import { rowsOf, type ValueRow } from '@/ui/forms/rows'
import { formatPhone, readablePhone } from '@/ui/phone'
import { serviceModes } from './order'

export const row = (name: string, field_value: unknown, more?: Partial<ValueRow>): ValueRow => ({
  name,
  field_value,
  ...more,
})

/** Fields that the app leaves out say so. */
const isInApp = ({ isAppShow }: Pick<FieldDef, 'isAppShow'>) => isAppShow === undefined || is(isAppShow, 1)

/** What the company calls its fields, also those that the app leaves out. */
export const namesOf = (fields: FieldDef[] = []): Record<string, string | undefined> =>
  Object.fromEntries(fields.map(({ fieldName, name }) => [fieldName, name]))

/** The names of the fields that the app shows, with those that an option brings in. */
export const labelsOf = (fields: FieldDef[] = []): Record<string, string | undefined> =>
  Object.fromEntries(
    fields
      .filter(isInApp)
      .flatMap(field => [field, ...allChildrenOf(field)])
      .map(({ fieldName, name }) => [fieldName, name]),
  )

/** Whether the type shows the names or numbers of people in the app. */
const shows = ({ gdlx }: Order, fieldName: string) =>
  !gdlx?.order_app_fields?.some(field => field.fieldName === fieldName && !isShown(field))

type Person = Pick<Order, 'repair_man_name' | 'repair_man_mobile'>

/** A person with a number to call, as far as the type shows them. */
function personRow(order: Order, label: string, kind: 'repair_man' | 'xietong_man', who: Person): ValueRow {
  const name = shows(order, `${kind}_name`) ? who.repair_man_name : ''
  const call = shows(order, `${kind}_mobile`) ? formatPhone(who.repair_man_mobile) : ''
  return row(label, [name, readablePhone(call)].filter(Boolean).join(' '), { call })
}

/** Who it is, where it stands and who has to do with it. */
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

/** At least an empty row, since co-workers can be chosen there; none where the type shows neither name nor number. */
export function coworkersOf(order: Order) {
  if (!shows(order, 'xietong_man_name') && !shows(order, 'xietong_man_mobile')) return []
  const people = order.coordination_data ?? []
  return people.length
    ? people.map((who, index) => personRow(order, index ? '' : '协同师傅', 'xietong_man', who))
    : [row('协同师傅', '')]
}

/** Why it came back, and the orders that repair it again or that it repairs again. */
export const reworkRows = (order: Order, goTo: (id?: number) => (() => void) | undefined) => [
  ...(is(order.status, orderStates.returned)
    ? [row('退回时间', order.cancel_time), row('退回原因', order.tuihui_reason)]
    : []),
  row('审核意见', order.shenhe_advice),
  ...(order.rework_order_list ?? []).map(({ id, order_sn }, index) =>
    row(index ? '' : '返修订单', order_sn, { open: goTo(id) }),
  ),
  row('原订单', order.rework_order_data?.order_sn, { open: goTo(order.rework_order_id) }),
  row('返修原因', order.rework_reason_name),
  row('返修备注', order.rework_remark),
]

const fees = ['', '在保免费', '在保收费', '保外免费', '保外收费']

/** What the record says of its type's fields in other words; lines and customer stand by themselves. */
const elsewhere = {
  channel: 'buy_channel_name',
  gzlx_id: 'gzlx_name',
  depart_id: 'depart_name',
  select_goods_list: 'product_count',
  custome_id: '',
  equipment_id: '',
  spare_list: '',
  p_list: '',
}

/** Rows with a name of their own, whatever the company calls their fields. */
const named: Record<string, string> = {
  is_free: '是否收费',
  is_remote_solve: '维修方式',
  select_goods_list: '安装产品总数',
}

export const isNamed = ({ fieldName = '' }: ValueRow) => fieldName in named

/** The fields of the order's type, and the answers to the company's own. */
export function fieldRows(order: Order) {
  const worded = {
    ...order,
    tags_list: order.tags_list?.map(({ name }) => name).join('、'),
    is_free: fees[Number(order.is_free)],
    is_remote_solve: serviceModes[Number(order.is_remote_solve ?? 0)],
    product_count: Number(order.product_count),
  }
  const fields = order.gdlx?.order_fields?.filter(isInApp)
  return rowsOf(fields, worded, elsewhere).map(line => ({ ...line, name: named[line.fieldName ?? ''] ?? line.name }))
}

/** The kinds of lines that the type shows in the app, in its order. */
export const lineFields = ({ gdlx }: Order) =>
  (gdlx?.order_fields ?? []).filter(field => isInApp(field) && isShown(field)).map(({ fieldName }) => fieldName)
