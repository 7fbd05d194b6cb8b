/** Purchase channels and installed products. */
import { get, post } from '@/api/request'

export const get_channel_list = get('api/repair/install_order/repair_channel_list')
export const add_channel = post('api/repair/repair_channel/add_post')
export const get_shoufei = get('api/repair/install_order/recharge_standard')
export const add_install_info = post('api/repair/install_order/add_post')
export const product_info = get('api/repair/install_order/product_list')
export const product_cate_info = post('api/repair/product_category/index')
export const edit_install_info = post('api/repair/install_order/edit_post')
export const product_code = post('api/repair/product/get_product_by_code')
