/** Non-material costs. */
import type { FieldDef, SavedValue } from '@/api/fields'
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'

export interface Cost {
  id: number
  name: string
  goods_code: string
  cate_id: number
  cate_name?: string
  /** The repair requirements. */
  param: string
  price: string
  cost_price: string
  /** The engineer's pay. */
  staff_price: string
  /** How often it was charged. */
  sales: number
  /** 1: on sale. */
  status: number
  create_time: string
  network_id?: number
  self_field_list: SavedValue[]
}

export interface CostCategory {
  id: number
  name: string
  children?: CostCategory[]
}

interface CostQuery {
  page: number
  pageSize: number
  keyword?: string
  cate_id?: number
  network_id?: Id
  order_type?: string
  sort?: string
}

/** A category, and the one that it belongs to. */
interface SentCategory {
  name: string
  /** '' at the top level. */
  parent_id: Id
}

/** Non-material costs, for their own pages. Orders use `goods_list_byCate` below. */
export const goods_list = post<{ list: Cost[] }, { data: CostQuery }>('api/repair/goods/index')
export const goods_add = post<null, { data: object }>('api/repair/goods/add_post')
export const goods_detail = get<Cost, { id: Id }>('api/repair/goods/detail')
export const goods_edit = post<null, { id: Id }>('api/repair/goods/edit_post')
export const goods_del = post<null, { ids: Id[] }>('api/repair/goods/delete')
export const goods_cate_list = post<{ list: CostCategory[] }, { data?: { network_id: Id } }>(
  'api/repair/goods_category/index',
)
// Categories of costs. Machines and knowledge have functions with the same names.
export const get_cate_list = get('api/repair/goods_category/goods_category_list')
export const add_cate = get<null, SentCategory>('api/repair/goods_category/add_post', { writes: true })
export const edit_cate = post<null, SentCategory & { id: Id }>('api/repair/goods_category/edit_post')
export const del_cate = post<null, { ids: Id[] }>('api/repair/goods_category/delete')
export const goods_list_byCate = post<{ list: Cost[] }, { data: CostQuery & { status: 1; customer_id?: Id } }>(
  'api/repair/goods/index',
)
export const goods_field_index = get<{ list: FieldDef[] }>('api/repair/goods_field/index')
