/** Parts of a machine. */
import type { FieldDef, SavedValue } from '@/api/fields'
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'
import type { Flag } from '@/api/stored'
import type { Pair } from './equipment'

/** Parts have codes, orders and inspections of their own, like machines. */
export interface MachinePart {
  id: number
  name: string
  equip_part_code: string
  equip_id: number
  equip_name: string
  /** The parent part. */
  parent_id?: number
  custome_id: number
  custome_name: string
  cus_contact?: string
  cus_mobile?: string
  /** The position of its machine. */
  equip?: { lat: string; lng: string; address: string }
  /** 1: awaiting repair. */
  state?: Flag
  buy_time?: string
  sanbao_time?: string
  tixing_time?: string
  remark?: string
  param?: string
  imgs?: string[]
  fujian?: { name?: string; url: string }[]
  more?: Pair[]
  qrcode?: string
  batch_code?: string
  xunjian_id?: number
  xunjian_template_id?: number
  /** 1: scanning its code shows its details. */
  is_show_part_msg?: Flag
  self_field_list?: SavedValue[]
  create_time: string
}

interface PartQuery {
  equip_id: Id
  page?: number
  pageSize?: number
  select_type?: 'only_name'
}

export const unit_list = post<{ list: MachinePart[] }, { data: PartQuery }>('api/government/equippart/index')
export const unit_detail = get<MachinePart, { id: Id }>('api/government/equippart/detail')
export const unit_field = get<{ list: FieldDef[] }>('api/government/equip_part_field/index')
export const unit_add = post<null, { data: object }>('api/government/equippart/add_post')
export const getCode = post<string>('api/government/equippart/get_equip_part_code')
