/** Customer tags; those of orders are in `order`. */
import { get, post } from '@/api/request'

export const tags_list = post('api/repair/repair_customer_tags/index')
export const add_tags = post('api/repair/repair_customer_tags/add_post')
export const edit_tags = post('api/repair/repair_customer_tags/edit_post')
export const del_tags = get('api/repair/repair_customer_tags/delete')
