/** Acceptance plans. */
import { get, post } from '@/api/request'

export const xunjian_list = get('api/repair/xunjian/xunjian_list')
export const add_xunjian = post('api/repair/xunjian/add_xj_plan')
export const edit_xunjian = post('api/repair/xunjian/edit_xj_plan')
export const stop_xunjian = get('api/repair/xunjian/stop_xj_plan')
export const start_xunjian = get('api/repair/xunjian/start_xj_plan')
export const detail_xunjian = get('api/repair/xunjian/xj_plan_detail')
export const nowPlay = get('api/jihua/index/execute_plan')
export const add_Plist = post('api/repair/xunjian/add_ggxj_plan')
export const edit_Plist = post('api/repair/xunjian/edit_ggxj_plan')
export const order_xunjian_photo = post('api/repair_app/order/add_photos')
export const is_can_xunjian = post<unknown, { id: number | string }>('api/xunjian/xunjian/iscanxunjian')
