/** Follow-up records of customers and machines. */
import type { SavedValue } from '@/api/fields'
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'

export interface FollowUp {
  id: number
  cus_name: string
  /** Missing when it is about the customer alone. */
  equip_name?: string
  user_name: string
  create_time: string
  content: string
  /**
   * The definitions of these fields come from `get_customer_fields` with `field_classify:
   * 'follow'`.
   */
  self_field_list?: SavedValue[]
}

interface FollowUpQuery {
  page: number
  pageSize: number
  keyword?: string
  customer_id?: Id
  equip_id?: Id
  cus_name?: string
  equip_name?: string
  user_name?: string
  create_time?: string
  self_field?: string
  self_field_val?: string
}

export const add_post = post('api/repair/repair_customer_follow_log/add_post')
/**
 * The filters go inside `data`. Just `page` and `pageSize` are required, so leave out
 * `customer_id` and `equip_id` to search without those ids.
 */
export const follow_log_index = post<{ list: FollowUp[]; total: number }, { data: FollowUpQuery }>(
  'api/repair/repair_customer_follow_log/index',
)
export const follow_log_detail = get<FollowUp, { id: Id }>('api/repair/repair_customer_follow_log/detail')
/**
 * Takes a list, so a single record goes as `{ ids: [5] }`, at the top level and not inside `data`.
 */
export const delete_log = post<unknown, { ids: Id[] }>('api/repair/repair_customer_follow_log/delete')
