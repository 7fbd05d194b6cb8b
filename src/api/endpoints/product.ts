/** The product library. */
import type { FieldDef, SavedValue } from '@/api/fields'
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'
import type { Pair } from './equipment'

export interface ProductCategory {
  id: number
  name: string
  children?: ProductCategory[]
}

/** The length of a warranty; its type is 1 for years, 2 for months, 3 for days. */
export interface WarrantyTerm {
  sanbao_time?: number | string
  sanbao_time_type?: number
}

/** Answers to the company's own fields are further keys, named after the fields. */
export interface Product extends WarrantyTerm {
  id: number
  name: string
  code?: string
  sn?: string
  model?: string
  brand?: string
  param?: string
  remark?: string
  img?: string[]
  file?: string[]
  fujian?: { type?: string; url: string }[]
  cate_id?: number
  cate_name?: string
  /** The category for machines created from it. */
  e_cate_id?: number
  e_cate_name?: string
  e_cate_ids?: number[]
  /** 1: on sale. */
  status?: number
  /** Some servers also list the answers to own fields here. */
  self_field_list?: SavedValue[]
}

export interface ProductPart extends WarrantyTerm {
  id: number
  name: string
  product_id?: number
  product_name?: string
  parent_id?: number
  param?: string
  img?: string[]
  imgs?: string[]
  more?: Pair[]
  self_field_list?: SavedValue[]
}

export interface ProductQuery {
  status?: string
  sanbao_time?: string
  sanbao_time_unit?: string
  remark?: string
  model?: string
  brand?: string
  spare_name?: string
  self_field?: string
  self_field_val?: string
}

type Paged = { page: number; pageSize: number }

export const goods_category_list = post<{ list: ProductCategory[] }>('api/repair/product_category/index')
export const product_list = post<
  { list: Product[]; total: number },
  { data: ProductQuery & Partial<Paged> & { cate_id?: Id; keyword?: string; spare_id?: Id } }
>('api/repair/product/index')
export const product_add_post = post<{ product_id: number }, { data: object }>('api/repair/product/add_post')
export const product_field = post<{ list: FieldDef[] }, { id?: Id }>('api/repair/product_field/index')
export const product_detail = get<Product, { id: Id }>('api/repair/product/detail')
export const product_part = post<{ list: ProductPart[] }, { data: Paged & { product_id: Id } }>(
  'api/repair/product_part/index',
)
export const product_part_add = post<null, { data: object }>('api/repair/product_part/add_post')
export const product_edit_post = post<null, { id: Id; data: object }>('api/repair/product/edit_post')
export const product_part_detail = get<ProductPart, { id: Id }>('api/repair/product_part/detail')
