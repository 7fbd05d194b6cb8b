/** Engineers, their tracks, and staff. */
import { get, post } from '@/common/request'

export const repair_man_list = get('api/repair/repair_man/all_repair_man_list')
/**
 * POST counts as a write unless `writes` says otherwise, so an unreadable reply comes back with
 * `unanswered` set, even though this call asks for a list.
 */
export const get_order_list = post('api/repair/repair_order/index')
export const get_contact_list = post('api/repair/repair_customer_contact/index')
export const user_guiji_data = post('api/repair/repair_man/repair_man_guiji_data')
export const guiji_date_list = post('api/repair/repair_man/repair_man_guiji_date_list')
export const staff_list = post('api/merchant_user/user/staff_list')
export const nfc_bind = post('api/repair/index/check_nfc')
