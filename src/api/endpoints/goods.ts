/** Non-material costs. */
import type { SavedValue } from '@/api/fields'
import { get, post } from '@/api/request'
import type { Flag } from '@/api/stored'

export interface Cost {
  id: number
  name: string
  goods_code: string
  cate_id: number
  cate_name?: string
  /** What is required of the repair. */
  param: string
  price: string
  cost_price: string
  /** What the engineer gets. */
  staff_price: string
  /** How often it was charged. */
  sales: number
  /** 1: on sale. */
  status: Flag
  create_time: string
  network_id?: number
  self_field_list: SavedValue[]
}

export const goods_list = post('api/repair/goods/index')
export const goods_add = post('api/repair/goods/add_post')
export const goods_detail = get('api/repair/goods/detail')
export const goods_edit = post('api/repair/goods/edit_post')
export const goods_del = post('api/repair/goods/delete')
export const goods_cate_list = post('api/repair/goods_category/index')
export const get_cate_list = get('api/repair/goods_category/goods_category_list')
export const add_cate = get('api/repair/goods_category/add_post')
export const edit_cate = post('api/repair/goods_category/edit_post')
export const del_cate = post('api/repair/goods_category/delete')
export const goods_list_byCate = post('api/repair/goods/index')
export const goods_field_index = get('api/repair/goods_field/index')
