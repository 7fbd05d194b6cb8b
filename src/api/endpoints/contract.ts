/** Customer contracts. */
import { get, post } from '@/api/request'

export const contract_index = post('api/repair/repair_customer_contract/index')
export const contract_client = post('api/repair/repair_customer/index')
export const contract_add_post = post('api/repair/repair_customer_contract/add_post')
export const contract_detail = get('api/repair/repair_customer_contract/detail')
export const contract_edit_post = post('api/repair/repair_customer_contract/edit_post')
export const contract_delete = post('api/repair/repair_customer_contract/delete')
