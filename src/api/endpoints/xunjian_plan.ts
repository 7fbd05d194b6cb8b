/** Acceptance plans. */
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'
import type { Count, Flag } from '@/api/stored'

export interface PublicPlan {
  name: string
  /** 1: for all customers; otherwise for one. */
  jh_type: number
  /** The number of runs, and the number of days before each. */
  num: number
  num_arr: string[]
  remark: string
  /** Hours until a reminder is sent. */
  overtime_notice: Count
  /** 1: photos are taken on arrival, or at the end. */
  is_dc_photo: Flag
  is_js_photo: Flag
}

export interface Plan extends PublicPlan {
  id: number
  /** The number of runs so far. */
  cur_num?: number
  customer_name?: string
  equip_list?: { equip_name: string }[]
  create_time?: string
  start_time?: string
  end_time?: string
  week_arr?: number[]
  time_arr?: string[]
  /** 0 pending, 1 under way, 2 ended. */
  status: number
  xunjian_name?: string
  xj_xz_man_ids?: string
  xj_xz_man_names?: string[]
  early_end_reason?: string
}

export const xunjian_list = get('api/repair/xunjian/xunjian_list')
export const add_xunjian = post('api/repair/xunjian/add_xj_plan')
export const edit_xunjian = post('api/repair/xunjian/edit_xj_plan')
export const stop_xunjian = get('api/repair/xunjian/stop_xj_plan', { writes: true })
export const start_xunjian = get('api/repair/xunjian/start_xj_plan', { writes: true })
export const detail_xunjian = get<Plan, { id: Id }>('api/repair/xunjian/xj_plan_detail')
export const nowPlay = get('api/jihua/index/execute_plan', { writes: true })
export const add_Plist = post<unknown, { data: PublicPlan }>('api/repair/xunjian/add_ggxj_plan')
export const edit_Plist = post<unknown, { data: PublicPlan & { id: Id } }>('api/repair/xunjian/edit_ggxj_plan')
export const order_xunjian_photo = post('api/repair_app/order/add_photos')
export const is_can_xunjian = post<unknown, { id: Id }>('api/xunjian/xunjian/iscanxunjian')
