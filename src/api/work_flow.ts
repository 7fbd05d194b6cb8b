/** Approvals by work flow, and the archive. */
import { get, post } from '@/common/request'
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

export const examine = post('api/repair_app/index/new_index')
export const get_message_list = post<{ list: ApprovalOrder[] }, { data: ApprovalQuery }>(
  'api/repair/repair_order_show/index',
)
export const order_status_count = post<{ order_count: ApprovalCounts }, { data: ApprovalQuery }>(
  'api/repair/repair_order_show/order_status_count',
)
export const get_order_detail = get('api/work_flow/work_flow_instance/get_work_flow_instance')
export const get_node_field = post('api/work_flow/work_flow_field/get_node_field')
export const order_detail = get('api/repair/repair_order_show/detail')
export const get_order_progress_flow_list = post('api/work_flow/work_flow_task/get_order_progress_flow_list')
export const get_work_flow_instance = post('api/work_flow/work_flow_instance/get_work_flow_instance')
export const add_new_work_flow_user = post('api/work_flow/work_flow_task/add_new_work_flow_user')
export const handle_order_work_flow = post('api/work_flow/work_flow_task/handle_order_work_flow')
