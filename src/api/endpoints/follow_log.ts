/** Follow-up records of customers and repair items. */
import { get, post } from '@/api/request'

export const add_post = post('api/repair/repair_customer_follow_log/add_post')
export const follow_log_index = post('api/repair/repair_customer_follow_log/index')
export const follow_log_detail = get('api/repair/repair_customer_follow_log/detail')
export const delete_log = post('api/repair/repair_customer_follow_log/delete')
