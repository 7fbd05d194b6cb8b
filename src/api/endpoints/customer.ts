/** Customers with their contacts and departments. */
import type { FieldDef, SavedValue } from '@/api/fields'
import type { Id, Reference } from '@/api/id'
import { get, post } from '@/api/request'
import type { Flag } from '@/api/stored'
import type { OrderableMachine, Pair } from './equipment'
import type { OrderItem } from './order'

export interface AssignedTag {
  tags_id: number
  tags_name: string
  tags_color: string
}

/** A customer in a list. */
export interface CustomerRow {
  id: number
  name: string
  hours?: string
  tags_list?: AssignedTag[]
  /** In kilometres. */
  distance?: number | string
  repair_num: number
  /** The number of employees. */
  guimo?: string
  address?: string
  mobile?: string
  /** 1: disabled; no new orders. */
  is_stop: Flag
}

/** When to send settlement reminders: numbers joined by commas, Sunday is 0. */
export interface SettlementPeriod {
  /** 1 weekly, 2 monthly, 3 yearly. */
  type?: number
  month?: string
  day?: string
  week?: string
}

export interface Customer extends CustomerRow, SettlementPeriod {
  sn: string
  contact?: string
  default_contact?: Contact
  detail?: string
  lat?: string
  lng?: string
  des?: string
  /** 0 for the head office. */
  network_id?: number
  network_name?: string
  create_time: string
  expire_time?: string
  tixing_time?: string
  qrcode?: string
  repair_gdlx_id?: string
  repair_gdlx_list?: Reference[]
  /** How often to follow up. The unit is 1 for years, 2 for months, 3 for days. */
  follow_cycle_num?: number | string
  follow_cycle_unit?: Flag
  more?: Pair[]
  /** The users who may see this customer; with `is_all_data` 1, they see all customers. */
  user_list?: { user_id: number; user_name: string; is_all_data?: Flag }[]
  self_field_list?: SavedValue[]
  new_order_detail?: { create_time: string; author: string; order_sn: string; order_type: number }
}

export interface CustomerQuery {
  page: number
  pageSize: number
  keywords?: string
  /** 0 all, 1 due, 2 overdue, 3 followed up. */
  follow_status?: number
  /** Due within this number of days. */
  reminder_days?: number | string
  order_type?: string
  sort?: string
}

/** The contact for an order or a department. */
export type ChosenContact = Pick<Contact, 'id' | 'name'> & Partial<Pick<Contact, 'mobile'>>

export interface Contact {
  id: number
  name: string
  mobile: string
  avatar?: string
  custome_id?: number
  /** 1: the customer's default contact. */
  is_cus_def?: Flag
  /** Above 0: the default contact of its department. */
  is_dep_def?: Flag
  depart_name?: string
  depart_list?: Reference[]
  self_field_list?: SavedValue[]
}

/** A department in the tree of its customer. */
export interface Department {
  id: number
  name: string
  parent_name?: string
  /** The ids of its ancestors, joined by "-". */
  floor?: string
  children?: Department[]
}

export interface DepartmentRecord extends Omit<Department, 'floor' | 'children'> {
  floor?: Id[]
  parent_id?: Id
  parent_depart_name?: string
  customer_id?: number
  customer_name?: string
  contact?: string
  mobile?: string
  contact_list?: { id: number; name: string; mobile?: string }[]
  bind_contact_id?: Id
  address?: string
  detail?: string
  lat?: string
  lng?: string
  expire_time?: string
  qrcode?: string
  self_field_list?: SavedValue[]
}

type Paged = { page: number; pageSize?: number }

/** Filters for machines in order forms. */
interface OrderableQuery {
  customer_ids?: Id[]
  depart_id?: Id
  e_cate_id?: number
  /** 1: only machines that allow new orders. */
  check_can_create_order?: 1
  system_field?: string
  system_field_val?: string
  self_field?: string
  self_field_val?: string
}

type OfCustomer = { customer_id: Id }

export const customer_list = post<{ list: CustomerRow[]; total: number }, CustomerQuery | { data: CustomerQuery }>(
  'api/repair/repair_customer/index',
)
export const customer_assets_list = get('api/repair_app/assets/get_custome_list')
export const customer_add = post('api/repair/repair_customer/add_post')
export const customer_detail = get<Customer, { id: Id }>('api/repair/repair_customer/detail')
export const customer_edit = post('api/repair/repair_customer/edit_post')
export const update_stop = post<unknown, { id: Id; is_stop: 0 | 1 }>('api/repair/repair_customer/update_stop')
/** The company's fields for customers, contacts, contracts or follow-ups. */
export const get_customer_fields = post<{ list: FieldDef[] }, { field_classify?: 'contact' | 'contract' | 'follow' }>(
  'api/repair/repair_customer_field/index',
)
export const getCustomerParamList = get<{ list: { name: string; more: Pair[] }[] }>(
  'api/repair/repair_customer_more_tpl/get_more_tpl_list',
)
export const customer_user = get<{ user_id: number; user_name: string }[]>('api/merchant_user/user/customer_user')
export const customer_order_list = get<OrderItem[], { id: Id; page: number }>(
  'api/repair_app/repair_customer/customer_order_list',
)
export const customer_goods_list = post<
  { list: OrderableMachine[]; total?: number },
  Paged & { custome_id?: Id; id?: Id; keyword?: string } & OrderableQuery
>('api/government/equipment/customer_equip_list')
export const customer_contact_list = post<
  { list: Contact[] },
  ({ custome_id: Id } & Paged) | { data: { custome_id: Id } & Paged }
>('api/repair/repair_customer_contact/index')
export const customer_contact_detail = get('api/repair_app/repair_customer/customer_contact_detail')
export const detail_customer_contact = post<Contact, { id: Id }>('api/repair/repair_customer_contact/detail')
export const add_customer_contact = post('api/repair/repair_customer_contact/add_post')
export const edit_customer_contact = post('api/repair_app/repair_customer/edit_customer_contact')
export const setCustomer_defaultContact = post<unknown, { id: Id } & OfCustomer>(
  'api/repair/repair_customer_contact/set_default',
)
export const del_customer_contact = post<unknown, { contact_id: Id }>(
  'api/repair_app/repair_customer/del_customer_contact',
)
export const customer_depart_list = get<Department[], OfCustomer>('api/government/department/get_depart_cate')
export const field_depart = post<{ list: FieldDef[] }>('api/government/department_field/index')
export const add_depart = post('api/government/department/add_post')
export const edit_depart = post('api/government/department/edit_post')
export const delete_depart = get<unknown, { id: Id }>('api/government/department/delete', { writes: true })
export const depart_info = get<DepartmentRecord, { id: Id }>('api/government/department/detail')
