import { unit_detail } from '@/api/endpoints/equip_part'
import {
  get_xj_recorde_log,
  getDataDetail,
  getTemplateDetail,
  getXunEquipOrderList,
} from '@/api/endpoints/xunjian_record'
import type { AnsweredField } from '@/api/endpoints/xunjian_task'
import type { FieldDef } from '@/api/fields'
import { is } from '@/api/flags'
import type { Flag } from '@/api/stored'
import type { Reply } from '@/api/request'
import { isOwn } from '@/features/inspections/record'
import { askOptional } from '@/ui/ask'
import { pointOf } from '@/ui/map/places'

export interface InspectionQuery {
  equip_id?: string
  order_id?: string
  unit_id?: string
  template_id?: string
}

/** The inspection of a machine or part, with its result so far. */
export interface Inspection {
  fields: FieldDef[]
  /** Earlier answers, with the template of that time. */
  result?: AnsweredField[]
  request?: string
  /** 1: abnormal. */
  status: Flag
  /** Inspected, and now read-only. */
  done?: boolean
  /** The record is the user's. */
  isOwn?: boolean
  /** The inspector and the time. */
  inspectedBy?: string
  /** The machine's position and address. */
  place?: { lat?: number | string; lng?: number | string; address?: string }
  /** The maximum distance to the machine in metres; by default any. */
  allowed?: number
  /** The orders that the record may belong to. */
  orders: { id: number; name: string }[]
}

export const loadInspection = (query: InspectionQuery) =>
  query.equip_id ? loadMachine(query.equip_id, query.order_id) : loadPart(query)

async function loadMachine(equip_id: string, order_id = '0'): Promise<Reply<Inspection>> {
  const query = { equip_id, repair_order_id: order_id }
  const [reply, saved, orders] = await Promise.all([
    getDataDetail(query),
    get_xj_recorde_log(query),
    Number(order_id) > 0 ? [] : askOptional(getXunEquipOrderList({ equip_id }), []),
  ])
  const { data } = reply
  // If this fails to load, an empty form would suggest that there are no answers yet.
  if (!data || saved.data === undefined) return { ...(data ? saved : reply), data: undefined! }
  const { is_open_location, sign_metres } = data.xj_plan_data
  return {
    ...reply,
    data: {
      fields: saved.data?.result ?? data.operationpoint ?? [],
      result: saved.data?.result,
      request: data.request,
      status: data.status,
      done: data.record_status === 1,
      isOwn: isOwn(data),
      place: data.equipmentdata,
      inspectedBy: data.addtime && `${data.merchant_user_name ?? ''} ${data.addtime}`,
      allowed: is(is_open_location, 1) && pointOf(data.equipmentdata) ? Number(sign_metres) || 100 : undefined,
      orders: (orders ?? []).map(({ repair_order_id, plan_name }) => ({ id: repair_order_id, name: plan_name })),
    },
  }
}

async function loadPart({ unit_id = '', template_id = '' }: InspectionQuery): Promise<Reply<Inspection>> {
  const [template, part] = await Promise.all([getTemplateDetail({ id: template_id }), unit_detail({ id: unit_id })])
  if (!template.data || !part.data) return { ...(part.data ? template : part), data: undefined! }
  const { operationpoint = [], request } = template.data
  return { ...template, data: { fields: operationpoint, request, status: part.data.state ?? 0, orders: [] } }
}
