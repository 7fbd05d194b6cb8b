/** Approvals by work flow, and the archive. */
import { get, post } from '@/common/request'

export const examine = post('api/repair_app/index/new_index')
export const get_message_list = post('api/repair/repair_order_show/index')
export const order_status_count = post('api/repair/repair_order_show/order_status_count')
export const get_order_detail = get('api/work_flow/work_flow_instance/get_work_flow_instance')
export const get_node_field = post('api/work_flow/work_flow_field/get_node_field')
export const order_detail = get('api/repair/repair_order_show/detail')
export const get_order_progress_flow_list = post('api/work_flow/work_flow_task/get_order_progress_flow_list')
export const get_work_flow_instance = post('api/work_flow/work_flow_instance/get_work_flow_instance')
export const add_new_work_flow_user = post('api/work_flow/work_flow_task/add_new_work_flow_user')
export const handle_order_work_flow = post('api/work_flow/work_flow_task/handle_order_work_flow')
