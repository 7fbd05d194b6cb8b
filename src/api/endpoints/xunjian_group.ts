/** Acceptance teams. */
import { get, post } from '@/api/request'

export const xj_group_list = post('api/xunjian/XunjianMerchantGroup/index')
export const xj_group_all = post('api/xunjian/xunjian_merchant_group/get_group_list')
export const add_xj_group = post('api/xunjian/XunjianMerchantGroup/add_post')
export const edit_xj_group = post('api/xunjian/XunjianMerchantGroup/edit_post')
export const xj_group_detial = get('api/xunjian/XunjianMerchantGroup/detail')
export const del_xj_group = get('api/xunjian/XunjianMerchantGroup/delete')
