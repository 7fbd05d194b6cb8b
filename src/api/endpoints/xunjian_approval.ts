/** Approval of acceptance tasks. */
import type { Id } from '@/api/id'
import { post } from '@/api/request'
import type { AcceptanceObject } from './xunjian_task'

/** The numbers of tasks whose approval awaits the user, or was decided by, started by or copied to the user. */
interface ApprovalCounts {
  total_dcl_count: number
  total_ycl_count: number
  total_creater_count: number
  total_copy_me_count: number
}

interface CountQuery {
  plan_name?: string
  group_id?: Id
  object_name?: string
  task_time?: string[]
  tabIndexXJ?: number
}

export const xunjian_task_shenpi_status = post<{ xunjian_shenpi_count: ApprovalCounts }, CountQuery>(
  'api/xunjian/task/xunjian_task_shenpi_status',
)
export const sub_xj_task_shenhe = post<unknown, { xunjian_task_id: number }>('api/xunjian/record/sub_xj_task_shenhe')
/** The objects as they were at a step of the approval. */
export const xj_obj_history_record = post<{ object_list: AcceptanceObject[] }, { work_flow_task_id: Id }>(
  'api/xunjian/task/xj_obj_history_record',
)
