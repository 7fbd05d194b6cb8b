import type { FieldDef } from '@/api/fields'
import type { Order } from '@/api/endpoints/order_detail'
import { is } from '@/api/flags'
import { isShown, listOf } from '@/ui/forms/definition'
import { rowsOf, type ValueRow } from '@/ui/forms/rows'
import { formatPhone } from '@/ui/phone'
import { serviceModes } from './order'

export const row = (name: string, field_value: unknown, more?: Partial<ValueRow>): ValueRow => ({
  ...{ name, field_value },
  ...more,
})

/** Fields that the app leaves out say so. */
export const isInApp = ({ isAppShow }: Pick<FieldDef, 'isAppShow'>) => isAppShow === undefined || is(isAppShow, 1)

/** The names of the fields that the app shows, with those that an option brings in. */
export const labelsOf = (fields: FieldDef[] = []): Record<string, string | undefined> =>
  Object.fromEntries(
    fields
      .filter(isInApp)
      .flatMap(field => [field, ...Object.values(field.rules ?? []).flatMap(rule => listOf<FieldDef>(rule))])
      .map(({ fieldName, name }) => [fieldName, name]),
  )

/** Whether the type shows the names or numbers of people in the app. */
const shows = ({ gdlx }: Order, fieldName: string) =>
  !gdlx?.order_app_fields?.some(field => field.fieldName === fieldName && !isShown(field))

type Person = Pick<Order, 'repair_man_name' | 'repair_man_mobile'>

/** A person with a number to call, as far as the type shows them. */
function person(order: Order, label: string, kind: 'repair_man' | 'xietong_man', who: Person): ValueRow {
  const name = shows(order, `${kind}_name`) ? who.repair_man_name : ''
  const call = shows(order, `${kind}_mobile`) ? formatPhone(who.repair_man_mobile) : ''
  return row(label, [name, call].filter(Boolean).join(' '), { call })
}

export const engineerOf = (order: Order) =>
  order.repair_man_name ? person(order, '维修人员', 'repair_man', order) : row('', '')

export const coworkersOf = (order: Order) =>
  (order.coordination_data ?? []).map((who, index) => person(order, index ? '' : '协同师傅', 'xietong_man', who))

const fees = ['', '在保免费', '在保收费', '保外免费', '保外收费']

/** What the record says of its type's fields in other words; lines and customer stand by themselves. */
const elsewhere = {
  ...{ channel: 'buy_channel_name', gzlx_id: 'gzlx_name' },
  ...{ custome_id: '', equipment_id: '', select_goods_list: '', spare_list: '', p_list: '' },
}

/** The fields of the order's type, and the answers to the company's own. */
export function fieldRows(order: Order) {
  const worded = {
    ...order,
    tags_list: order.tags_list?.map(({ name }) => name).join('、'),
    is_free: fees[Number(order.is_free)],
    is_remote_solve: serviceModes[Number(order.is_remote_solve ?? 0)],
  }
  const fields = order.gdlx?.order_fields?.filter(isInApp)
  return rowsOf(fields, worded, elsewhere).map(line =>
    line.fieldName === 'is_remote_solve' ? { ...line, name: '维修方式' } : line,
  )
}

/** The kinds of lines that the type shows in the app, in its order. */
export const lineFields = ({ gdlx }: Order) =>
  (gdlx?.order_fields ?? []).filter(field => isInApp(field) && isShown(field)).map(({ fieldName }) => fieldName)
