/** Machines, their categories and QR codes. */
import type { FieldDef, SavedValue } from '@/api/fields'
import type { Id, Reference } from '@/api/id'
import { get, post } from '@/api/request'
import type { Flag } from '@/api/stored'

/** A title with its value: a parameter, or an engineer's grade with its price. */
export interface Pair {
  title: string
  content: string | number
}

/** A customer's machine in a list. */
export interface MachineRow {
  id: number
  name: string
  equipment_code: string
  imgs?: string[]
  /** 0 under warranty, 1 no longer. */
  is_daoqi?: Flag
  /** 1: awaiting repair. */
  state?: Flag
  cate_name?: string
  /** The customer's name: lists and records use different keys. */
  custom_name?: string
  custome_name?: string
  /** The address of its QR code's picture. */
  qrcode?: string
  order_count?: number
  create_time?: string
  lat?: string
  lng?: string
}

export interface Machine extends MachineRow {
  e_cate_id?: number
  custome_id?: number
  /** The customer's contact and address, for orders about the machine. */
  cus_contact?: string
  cus_mobile?: string
  cus_address?: string
  cus_detail?: string
  cus_lat?: string
  cus_lng?: string
  /** 0 without one. */
  department_id?: number
  depart_name?: string
  address?: string
  detail?: string
  /** Dates are "0000-00-00" if not set. */
  buy_time?: string
  /** The end of its warranty. */
  sanbao_time?: string
  /** The day of the expiry reminder. */
  tixing_time?: string
  batch_code?: string
  fujian?: { name?: string; url: string }[]
  param?: string
  remark?: string
  more?: Pair[]
  fee_standard?: Pair[]
  product_id?: number
  xunjian_id?: number
  xunjian_template_id?: number
  knowledge_list?: LinkedArticle[]
  /** 1 上架, 0 下架 */
  status?: number
  /** 1: its orders are public. */
  is_public?: Flag
  xj_record_count?: number
  /** 1: abnormal at its last inspection. */
  xj_status?: number
  self_field_list?: SavedValue[]
}

/** A machine to choose, with its parts. */
export interface OrderableMachine extends Machine {
  equip_part_list?: { id: number; name: string; equip_part_code: string }[]
}

/** A machine chosen for an order; with `part_code`, a part of one. */
export interface ChosenMachine {
  id: number
  name: string
  equipment_code?: string
  part_code?: string
  custome_id?: number
  custome_name?: string
  department_id?: number
  depart_name?: string
  /** The daily fees by the engineer's grade, the chosen one, and the number of days. */
  fee_standard?: Pair[]
  fee?: Pair
  days?: number | string
  place?: Place
}

/** The address of a machine, maybe with its position. */
export interface Place {
  address: string
  detail: string
  lat?: string
  lng?: string
}

export interface LinkedArticle {
  id: number
  title: string
  create_time: string
  hits: number
}

export interface MachineCategory {
  id: number
  name: string
  list_order?: number | string
  /** The number of machines in it and its subcategories. */
  equip_count?: number
  children?: MachineCategory[]
}

/** Filters for a list of machines, and for the counts of their categories. */
export interface MachineQuery {
  keyword?: string
  status?: string
  state?: string
  remark?: string
  batch_code?: string
  /** 0 past its warranty, 1 not. */
  is_expire?: number | string
  tixing_time?: string[]
  /** One of the company's own fields, and the text to find in it. */
  self_field?: string
  self_field_val?: string
}

interface MachinePage extends MachineQuery {
  page: number
  pageSize: number
  cate_id?: Id
  customer_id?: Id
  province?: string
  city?: string
  district?: string
}

export interface MachineModel {
  id: number
  name: string
  param: string
  more?: Pair[]
}

/** A code from a preprinted batch, maybe for the machines of one product. */
export interface PrintedCode {
  batch_code: string
  product_id?: number
}

/** A spare part that was used on a machine. */
export interface UsedSpare {
  img?: string[] | string
  spare_name: string
  user_name: string
  create_time: string
  order_sn: string
}

type Paged = { page: number; pageSize: number }

export const equip_list = get<MachineRow[]>('api/repair_app/equip_ment/index')
export const get_equip_list = get<{ list: MachineRow[] }>('api/government/equipment/customer_equip_list')
export const get_equip_list_nex = post<{ list: MachineRow[] }, { data: MachinePage }>('api/government/equipment/index')
export const equip_detail = get<Machine, { id: Id }>('api/government/equipment/detail')
export const equip_add = post<{ equip_id: number }, { data: object }>('api/government/equipment/add_post')
export const equip_edit = post<null, { id: Id; data: object }>('api/government/equipment/edit_post')
export const equip_del = post<null, { id: number }>('api/repair_app/equip_ment/delete')
export const get_equip_code = post<string>('api/government/equipment/get_equip_code')
export const get_equip_self_fields = get<{ list: FieldDef[] }>('api/government/equipment_field/index')
export const order_spare_by_equip = post<{ spare_list: UsedSpare[] }, Paged & { equip_id: Id }>(
  'api/repair/sparemsg/get_order_spare_by_equipid',
)
export const equip_cate_list = get<
  { list: MachineCategory[]; total?: number },
  MachineQuery & { source?: 'app'; customer_id?: Id }
>('api/government/equipment_category/index')
/** The categories of one customer's machines. */
export const equip_cate_list1 = post<MachineCategory[], { customer_id?: Id; depart_id?: Id }>(
  'api/government/equipment_category/equip_list',
)
// Categories of machines. Costs and knowledge have functions with the same names.
export const add_cate = post('api/government/equipment_category/add_post')
export const edit_cate = post('api/government/equipment_category/edit_post')
export const del_cate = post('api/government/equipment_category/delete')
export const order_cate = post<null, { id: number; list_order: string }>('api/government/equipment_category/list_order')
export const all_model_list = post<MachineModel[], { id: number }>('api/government/equip_models/equip_models_list')
export const get_qrList = get<{ list: Reference[] }>('api/government/equipment/batch_list')
export const qr_info = get<{ list: PrintedCode[] }, { batch_code?: string; batch_id: number }>(
  'api/government/equipment/search_batch_code',
)
export const get_equip_code_by_qrcode = get<
  { batch_data?: { batch_id: number; name: string; batch_code: string } },
  { qrcode_param: string }
>('api/government/equipment/get_equip_code_by_qrcode')
export const xj_template_list = get<{ list: { id: number; template_name: string }[] }, Paged>(
  'api/xunjian/template/index',
)
/** The public acceptance plans that are under way. */
export const get_xj_list = post<{ list?: Reference[] }, { data: { status: 1; jh_type: 1 } }>(
  'api/repair/xunjian/get_xunjian_list',
)
