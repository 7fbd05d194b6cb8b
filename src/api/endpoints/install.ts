/** Purchase channels and installed products. */
import { get, post } from '@/api/request'
import type { ProductCategory } from './product'

/** A product to choose. */
export interface InstallProduct {
  id: number
  name: string
  img?: string[] | string
  sn?: string
  code?: string
  model?: string
  brand?: string
}

/** One piece of a chosen product; `num` is 1. */
export interface ChosenProduct extends InstallProduct {
  num: number
  /** The serial number of this piece. */
  product_code?: string
}

interface ProductSearch {
  /** 0: all. */
  cate_id: number
  keyword: string
  /** 1: only what is on sale. */
  status?: 1
}

export const get_channel_list = get<{ id: number; name: string }[]>('api/repair/install_order/repair_channel_list')
export const add_channel = post<null, { name: string; list_order: number | string }>(
  'api/repair/repair_channel/add_post',
)
export const get_shoufei = get('api/repair/install_order/recharge_standard')
export const add_install_info = post('api/repair/install_order/add_post')
export const product_info = get<InstallProduct[], ProductSearch>('api/repair/install_order/product_list')
export const product_cate_info = post<{ list: ProductCategory[] }>('api/repair/product_category/index')
export const edit_install_info = post('api/repair/install_order/edit_post')
/** Finds a product by the number on a piece, if the company allows that. */
export const product_code = post<InstallProduct, { code: string }>('api/repair/product/get_product_by_code')
