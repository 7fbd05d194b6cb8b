/** Parts of a repair item. */
import { get, post } from '@/api/request'

export const unit_list = post('api/government/equippart/index')
export const unit_detail = get('api/government/equippart/detail')
export const unit_field = get('api/government/equip_part_field/index')
export const unit_add = post('api/government/equippart/add_post')
export const getCode = post('api/government/equippart/get_equip_part_code')
