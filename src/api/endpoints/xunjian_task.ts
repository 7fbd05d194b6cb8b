/** Acceptance tasks. */
import { get, post } from '@/api/request'

export const xunjian_task_list = post('api/xunjian/task/index')
export const xunjian_task_detail = get('api/xunjian/task/detail')
export const add_xunjian_record = post('api/xunjian/record/add_xj_record')
export const task_zhiding = post('api/xunjian/task/set_cancel_top_task')
export const task_update_status = post('api/xunjian/task/update_task_status')
export const task_delete = post('api/xunjian/task/delete')
export const get_xunjian_record_sign_img = get('api/xunjian/record/get_xunjian_record_sign_img')
export const get_remote_sign_ur = get('api/xunjian/record/get_remote_sign_url')
export const get_xj_detail_list = get('api/xunjian/record/get_xj_detail_list')
