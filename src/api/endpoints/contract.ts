/** Customer contracts. */
import type { SavedValue } from '@/api/fields'
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'
import type { Flag } from '@/api/stored'

export interface Contract {
  id: number
  customer_id: number
  cus_name: string
  contract_no?: string
  contract_name: string
  /**
   * Typed as text, so convert it before adding amounts: '100' + '50' gives '10050'.
   */
  contract_money?: string
  create_time: string
  expire_time?: string
  /** The day of its expiry reminder. */
  tixing_time?: string
  /** The attached document. */
  fujian_link?: string
  remark?: string
  /**
   * Values of the company's own fields; `get_customer_fields` with `field_classify: 'contract'`
   * loads their definitions.
   */
  self_field_list?: SavedValue[]
}

interface ContractQuery {
  page: number
  pageSize: number
  keyword?: string
  customer_id?: Id
  contract_no?: string
  create_time?: string
  expire_time?: string
  self_field?: string
  self_field_val?: string
}

interface CustomerSearch {
  page: number
  pageSize: number
  name?: string
  keyword?: string
  province?: string
  city?: string
  district?: string
}

/** A customer in a picker. */
interface CustomerOption {
  id: number
  name: string
  /** 1: disabled; no new orders. */
  is_stop?: Flag
  equipment_num?: number
  repair_num?: number
  lat?: string
  lng?: string
}

/**
 * The query goes inside `data`, as in `{ data: { page: 1, pageSize: 20 } }`, while
 * `contract_detail` and `contract_delete` take `id` at the top level.
 */
export const contract_index = post<{ list: Contract[]; total: number }, { data: ContractQuery }>(
  'api/repair/repair_customer_contract/index',
)
/**
 * Calls the same endpoint as `customer_list` in `customer.ts`, typed with the keys for a picker,
 * so a new path must be set in both.
 */
export const contract_client = post<{ list: CustomerOption[]; total: number }, { data: CustomerSearch }>(
  'api/repair/repair_customer/index',
)
export const contract_add_post = post('api/repair/repair_customer_contract/add_post')
export const contract_detail = get<Contract, { id: Id }>('api/repair/repair_customer_contract/detail')
export const contract_edit_post = post('api/repair/repair_customer_contract/edit_post')
export const contract_delete = post<unknown, { id: Id }>('api/repair/repair_customer_contract/delete')
