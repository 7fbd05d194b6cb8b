import type { ChosenMachine } from '@/api/endpoints/equipment'
import type { ChosenProduct } from '@/api/endpoints/install'
import type { OrderTypeDetail } from '@/api/endpoints/order'
import type { Order } from '@/api/endpoints/order_detail'
import type { FieldDef } from '@/api/fields'
import { is } from '@/api/flags'
import type { Reference } from '@/api/id'
import { stockRules } from '@/features/stock/stockRules'
import { savedAnswers } from '@/ui/forms/answers'
import type { Shape } from '@/ui/forms/build'
import { formatPhone } from '@/ui/phone'
import type { OrderFormAnswers } from './formAnswers'
import {
  type ChosenCost,
  costLines,
  machineEntries,
  machineLines,
  productEntries,
  productLines,
  type SpareLine,
  spareEntries,
  spareLines,
  type SpareRule,
} from './lines'

/** The answers to an order's fields that aren't plain texts. */
export interface OrderAnswers {
  gzlx_id: Reference[]
  tags_list: Reference[]
  channel: Reference
  spare_list: SpareLine[]
  p_list: ChosenCost[]
  /** Installed products, whatever the name says. */
  select_goods_list: ChosenProduct[]
  /** Machines and their parts. */
  equipment_id: ChosenMachine[]
}

/** Converts the number of a choice to a text, as the form's options have. The number 0 would count as no answer. */
const toText = (value: unknown) => (value === undefined ? undefined : String(value))

function faultTypesOf({ gzlx_id, gzlx_name }: Order): Reference[] {
  const ids = [gzlx_id].flat().filter(id => Number(id))
  const names = (gzlx_name ?? '').split('，')
  return ids.map((id, index) => ({ id: Number(id), name: names[index] ?? '' }))
}

/** Converts an order to answers for its forms. The order's other values stay, as forms read and send some of them. */
export function orderAnswers(order: Order): OrderFormAnswers {
  const { buy_channel_id, buy_channel_name = '', address, detail, lat, lng } = order
  const hasDepartment = !!Number(order.depart_id)
  return {
    ...order,
    ...savedAnswers(order.more),
    is_free: toText(order.is_free),
    is_remote_solve: toText(order.is_remote_solve),
    mobile: formatPhone(order.mobile),
    contactSources: hasDepartment ? { contact: 'department', mobile: 'department' } : undefined,
    [hasDepartment ? 'departmentPlace' : 'customerPlace']: { address, detail, lat, lng },
    gzlx_id: faultTypesOf(order),
    tags_list: order.tags_list?.map(({ id, name }) => ({ id, name })) ?? [],
    channel: Number(buy_channel_id) ? { id: Number(buy_channel_id), name: buy_channel_name } : undefined,
    spare_list: spareLines(order.spare_detail),
    p_list: costLines(order.order_detail),
    select_goods_list: productLines(order.product_list),
    equipment_id: machineLines(order.equip_list, order.custome_id),
  }
}

const idsOf = (rows: Reference[] = []) => rows.map(({ id }) => id)

/** Sends 0 for no channel, since the server keeps the old one if none is sent. */
export const encodeChannel = (channel?: Reference) => ({ channel: channel?.id ?? 0, buy_channel_id: channel?.id ?? 0 })

/** Converts those answers of an order's form that aren't sent as they are. */
export const encodeOrder = (rule: SpareRule) =>
  ({
    gzlx_id: types => ({ gzlx_id: idsOf(types) }),
    tags_list: tags => ({ tags_list: idsOf(tags).map(String) }),
    channel: encodeChannel,
    spare_list: lines => ({ spare_list: spareEntries(lines, rule, stockRules()) }),
    p_list: (lines = []) => ({ p_list: lines }),
    select_goods_list: lines => ({ product_list: productEntries(lines) }),
    equipment_id: machineEntries,
  }) satisfies Shape<OrderAnswers>['encode']

/** An order's own form sends the service mode as a number, a step as a text ('1'). */
export const encodeServiceMode = (mode?: string) => ({ is_remote_solve: mode ? Number(mode) : undefined })

/** Dates on orders include the time of day. */
export const withTime = (field: FieldDef): FieldDef => ({ ...field, timed: field.fieldType === 'date' })

/** Whether orders of this type are paid on creation. */
export const isPrepaid = ({ order_process }: Pick<OrderTypeDetail, 'order_process'>) =>
  !!order_process?.some(({ id, data }) => id === 'xzgd' && is(data?.is_open_yfPay, 1))
