/** Parts of a machine. */
import type { FieldDef, SavedValue } from '@/api/fields'
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'
import type { Flag } from '@/api/stored'
import type { Pair } from './equipment'

/** A part is stored, scanned, ordered for and inspected like a small machine of its own. */
export interface MachinePart {
  id: number
  name: string
  equip_part_code: string
  equip_id: number
  equip_name: string
  /** The part that it belongs to. */
  parent_id?: number
  custome_id: number
  custome_name: string
  cus_contact?: string
  cus_mobile?: string
  /** Where its machine stands. */
  equip?: { lat: string; lng: string; address: string }
  /** 1: it waits for a repair. */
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
  /** 1: who scans its code sees what it is. */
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
