/** Settings of the company and of a dealer, rights, cloud upload token. */
import type { Id } from '@/api/id'
import { get, post, type Reply } from '@/api/request'
import type { CardColumn, Flag, ModuleRights } from '@/api/stored'

/** The text of the screen watermark. */
export interface WatermarkOption {
  is_open_watermark: Flag
  watermark_choose?: string
  company_name?: string
  watermark_self_value?: string
}

/** A mark for abnormal orders, as set up by the company. */
export interface CompanyMark {
  id: string
  name: string
  isOpen: Flag
  color: string
}

/** The company's settings for all orders, and the user's number of unread messages. Edits send all of it back. */
export type CompanySettings = {
  no_read_notice: number
  bg_location_time: number
  /** 自主维修 */
  is_auto_repair: Flag
  /** 多次维修 */
  is_open_twice_apply_equip_order: Flag
  /** 自主维修订单详情页面是否展示费用清单 */
  is_show_chargelist: Flag
  is_open_new_order_notice: Flag
}

/** A dealer of the company; on the server, a network. */
export interface Dealer {
  id: number
  name: string
  lat: string
  lng: string
  province: string
  city: string
  area: string
  address: string
  mobile: string
  /** 1: a dealer; otherwise the head office. */
  type: number
}

/**
 * The token for uploads to the cloud storage, and the address of its files. Without a token, files go to the API
 * server.
 */
export interface UploadToken {
  upload_token: string
  config: { protocol: string; domain: string }
}

interface MerchantOptions {
  option: WatermarkOption
  card: CardColumn[][]
  abnormal_order_state: CompanyMark[]
}

export const sys_set = get('api/repair_app/public/sys_set', { token: 'empty' })
export const set_show = get<CompanySettings>('api/repair_app/setting/index')
export const set_edit = post('api/repair_app/setting/edit')
export const user_operation = get<ModuleRights[]>('api/role/merchant_access/user_operation_list')
export const get_token = get<UploadToken>('api/merchant_user/upload/get_token')
export const wangdian_set = post('api/set/merchant_set/wangdianedit_post')
export const wangdian_set_info = get<Record<string, unknown>>('api/set/merchant_set/network_set')
export const wangdian_info = get<Dealer, { id: Id }>('api/network/network/detail')
const mer_option_data = get('api/set/merchant_set/get_mer_option_data')
export const get_card_set = <Type extends keyof MerchantOptions>(params: { type: Type }) =>
  mer_option_data(params) as Promise<Reply<MerchantOptions[Type]>>
