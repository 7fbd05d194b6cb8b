/** Settings of the company and of a dealer, rights, cloud upload token. */
import { get, post } from '@/common/request'
import type { Permission } from '@/common/stored'

/**
 * The token goes out empty even when the user is signed in, while the device type is still sent.
 */
export const sys_set = get('api/repair_app/public/sys_set', { token: 'empty' })
export const set_show = get('api/repair_app/setting/index')
export const set_edit = post('api/repair_app/setting/edit')
/**
 * The type argument only tells the compiler what `data` holds; nothing checks the reply against
 * it, and `data` is null if the server sends nothing.
 */
export const user_operation = get<Permission[]>('api/role/merchant_access/user_operation_list')
export const get_token = get('api/merchant_user/upload/get_token')
export const wangdian_set = post('api/set/merchant_set/wangdianedit_post')
export const wangdian_set_info = get('api/set/merchant_set/network_set')
export const wangdian_info = get('api/network/network/detail')
export const get_card_set = get('api/set/merchant_set/get_mer_option_data')
