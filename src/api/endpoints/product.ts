/** The product library. */
import { get, post } from '@/api/request'

export const goods_category_list = post('api/repair/product_category/index')
export const product_list = post('api/repair/product/index')
export const product_add_post = post('api/repair/product/add_post')
export const product_field = post('api/repair/product_field/index')
export const product_detail = get('api/repair/product/detail')
export const product_part = post('api/repair/product_part/index')
export const product_part_add = post('api/repair/product_part/add_post')
export const product_edit_post = post('api/repair/product/edit_post')
export const product_part_detail = get('api/repair/product_part/detail')
