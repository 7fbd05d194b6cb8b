/** Acceptance points. */
import { get, post } from '@/api/request'

export const xj_point_list = post('api/xunjian/XunjianLocation/index')
export const add_xj_point = post('api/xunjian/XunjianLocation/add_post')
export const edit_xj_point = post('api/xunjian/XunjianLocation/edit_post')
export const xj_point_detial = get('api/xunjian/XunjianLocation/detail')
export const del_xj_point = get('api/xunjian/XunjianLocation/delete')
export const addXunJianIndex = get('api/xunjian/xunjian_location_field/index')
