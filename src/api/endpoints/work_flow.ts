/** Approvals by work flow, and the archive. */
import type { FieldDef, SavedValue } from '@/api/fields'
import { get, post } from '@/api/request'
import type { Flag } from '@/api/stored'
import type { OrderItem, OrderQuery } from './order'

/** Archived orders and those under approval name their tags and co-workers in a way of their own. */
export type ApprovalOrder = Omit<OrderItem, 'tags_list' | 'xietong_man_list'> & {
  tags_list?: { id: number; tags_name: string; tags_color?: string }[]
  xietong_man_list?: { id: number; name: string }[]
}

interface ApprovalQuery extends OrderQuery {
  is_archive?: 1
  select_type?: 'shenpi'
  /** 10 waits for the user, 20 decided by the user. */
  task_state?: 10 | 20
  is_my_create?: 1
  is_copy?: 1
}

/** Orders whose approval waits for the user, was given, was started by the user, or copied to the user. */
interface ApprovalCounts {
  total_dcl_count: number
  total_ycl_count: number
  total_creater_count: number
  total_copy_me_count: number
}

/** What one approver did with an approval. The answers to system fields stand beside these, under their field names. */
export interface ApproverEntry {
  /** All three are 0 where the step found nobody to ask. */
  operator: number
  action_customer_id: number
  action_wx_user_id: number
  operatoruser?: { avatar?: string } | null
  wx_user_avatar?: string
  wx_user_name?: string
  opertaor_avatar?: string
  opertaor_name?: string
  create_time: string
  /** 0 waits, 1 agreed, 2 refused, 3 got a copy. */
  status: number
  advice?: string
  sign_img?: string
  field_list_data?: SavedValue[]
  [fieldName: string]: unknown
}

/** A step in the progress of an approval. */
export interface ApprovalStep {
  approval_node_id: number
  approval_node_name: string
  work_flow_id: number
  /** 0 and 3 started it, 1 approves, 2 gets a copy. */
  task_type: number
  /** 0 waits, 1 agreed, 2 refused, 3 has yet to be copied. */
  task_status: number
  /** 1 one after the other, 2 all must agree, 3 one decides. */
  approval_method?: Flag
  create_time: string
  creater_name?: string
  creater_avatar?: string
  copy_user_list?: { name: string; avatar?: string }[]
  approval_user_list?: ApproverEntry[]
  /** Names of those who have yet to decide. */
  need_approval_list?: string[]
  /** Of the work flow's definition. */
  version?: number
}

export const examine = post('api/repair_app/index/new_index')
export const get_message_list = post<{ list: ApprovalOrder[] }, { data: ApprovalQuery }>(
  'api/repair/repair_order_show/index',
)
export const order_status_count = post<{ order_count: ApprovalCounts }, { data: ApprovalQuery }>(
  'api/repair/repair_order_show/order_status_count',
)
export const get_order_detail = get('api/work_flow/work_flow_instance/get_work_flow_instance')
export const get_node_field = post<FieldDef[]>('api/work_flow/work_flow_field/get_node_field')
export const order_detail = get('api/repair/repair_order_show/detail')
export const get_order_progress_flow_list = post<{ list: ApprovalStep[] }, { task_id: number | string }>(
  'api/work_flow/work_flow_task/get_order_progress_flow_list',
)
export const get_work_flow_instance = post('api/work_flow/work_flow_instance/get_work_flow_instance')
export const add_new_work_flow_user = post('api/work_flow/work_flow_task/add_new_work_flow_user')
export const handle_order_work_flow = post('api/work_flow/work_flow_task/handle_order_work_flow')
