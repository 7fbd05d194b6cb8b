/** Approval of acceptance tasks. */
import { post } from '@/api/request'

export const xunjian_task_shenpi_status = post('api/xunjian/task/xunjian_task_shenpi_status')
export const sub_xj_task_shenhe = post('api/xunjian/record/sub_xj_task_shenhe')
export const edit_xj_record = post('api/xunjian/record/edit_xj_record')
export const xj_obj_history_record = post('api/xunjian/task/xj_obj_history_record')
