/** Spare parts, stores, stock documents and serial numbers. */
import type { FieldDef, SavedValue } from '@/api/fields'
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'
import type { Count, Flag } from '@/api/stored'

type Money = number | string

/** A spare part of the catalogue. */
export interface SpareItem {
  id: number
  /** The spare part's id, if `id` is that of the row. */
  spare_id?: number
  spare_name: string
  spare_code: string
  /** A second part number. */
  sn?: string
  param?: string
  model?: string
  brand?: string
  unit?: string
  spare_cate_id?: number
  cate_name?: string
  /** The cost price, to be shown only with the right `check_cost_price`, and the sale price. */
  money?: Money
  sale_price?: Money
  /** Good and damaged pieces, in total or in the listed place. */
  stock?: Count
  huaijian_stock?: Count
  /** The company is warned below this stock. */
  yujing?: Count
  /** 1: every piece has a serial number. */
  is_open_spare_strict?: Flag
  /** 1: damaged parts are taken back. */
  is_recycle?: Flag
  img?: string[]
  qrcode?: string
  /** The store that has the stock, if the server names one. */
  store_id?: number
  store_name?: string
  /** Ids of the stores that keep it, joined by commas. */
  store_ids?: string
  store_stash?: (StoreStash | undefined)[]
  product_list?: { id: number; name: string }[]
  self_field_list?: SavedValue[]
}

/** A store that keeps the spare part, with its good and damaged pieces. */
interface StoreStash {
  name: string
  storenum: string
  liangpin_num: Count
  huaijian_num: Count
  address?: string
}

/** A store's stock of a spare part. */
export interface StoreStock extends Omit<SpareItem, 'id'> {
  id: number
  spare_id: number
  store_id?: number
  store_name?: string
}

/** An order's use of a spare part. */
export interface SpareUse {
  order_id: number
  num: Count
  /** Missing if deleted. */
  order?: { order_sn: string; company: string }
}

/** An engineer's stock of a spare part. */
export interface OwnStock {
  id: number
  spare_id: number
  user_id: number
  stock: Count
  huaijian_stock: Count
  sale_price?: Money
  /** Missing if deleted. */
  spare?: SpareItem
  user?: { name: string }
}

export interface SpareCategory {
  id: number
  name: string
  children?: SpareCategory[]
}

export interface Store {
  id: number
  name: string
  address?: string
  default?: Flag
  liangpin_num?: Count
  huaijian_num?: Count
}

/** The company's settings for spare parts. `StockRules` explains them. */
export interface SpareOptions {
  is_open_spare_serialize?: Flag
  is_open_system_stock?: Flag
  is_close_personal_spare?: Flag
  is_spare_connected_equip?: Flag
  is_open_force_recycle?: Flag
  is_open_batch_outbound?: Flag
  is_open_costprice_avg?: Flag
}

/** A piece with a serial number, and who has it. */
export interface SerialRecord {
  serial_num: string
  img?: string
  store_id?: number
  store_name?: string
  user_id?: number
  user_name?: string
}

/** A stock document in a list. */
export interface StockDocumentRow {
  id: number
  order_sn: string
  /** One of `documentTypes`. */
  type: number
  /** 0 pending, 1 approved, 2 refused. */
  status: number
  /** If issued in steps: 3 nothing yet, 2 partly, 1 completely; otherwise 0. */
  is_all_outbound?: Flag
  /** For approved shortage reports: 2 pending, 1 handled. */
  is_handle?: Flag
  create_time: string
  /** The applicant, or the engineer who receives the pieces. */
  manager_name: string
  /** The user who entered it, if somebody else. */
  distribution_user_name?: string
  store_id?: number
  /** The store; in lists of transfers between engineers, the engineer who gives. */
  store_name?: string
  staff_name?: string
  remark?: string
}

export interface StockDocument extends StockDocumentRow {
  detail_data?: DocumentLine[]
  self_field_list?: SavedValue[]
  sh_user_name?: string
  sh_time?: string
  refund_content?: string
  /** Above 0: created by an order in the mall. */
  apply_mall_order_id?: number
  /** Above 0: reviewed by this work flow. */
  work_flow_id?: number
  task_id?: number
  task_status?: number
  creater?: number
  approval_users?: unknown
  has_appoval_permission?: Flag
}

/** A line of a saved document. Serial numbers and their photos are joined by commas. */
export interface DocumentLine {
  id: number
  spare_id: number
  /** Missing if deleted. */
  spare?: SpareItem
  store_id?: number
  store_name?: string
  staff_id?: number
  staff_name?: string
  num: Count
  huaijian_num: Count
  serial_nums?: string
  huaijian_serial_nums?: string
  serial_imgs?: string
  huaijian_serial_imgs?: string
  /** The stock of its store or, in transfers, of the engineer who gives. */
  stock?: Count
  huaijian_stock?: Count
  /** The stock of the engineer. */
  user_stock?: { stock: Count; huaijian_stock: Count }
  cost_price?: Money
  remark?: string
  /** For approved shortage reports: 2 pending, 1 handled. */
  is_handle?: Flag
}

/** One step of issuing a document. */
export interface OutboundStep {
  id?: number
  action_user_name: string
  date_time: string
  list: OutboundLine[]
}

export interface OutboundLine {
  spare_id: number
  num: Count
  huaijian_num: Count
  serial_nums?: string
  huaijian_serial_nums?: string
  /** Missing if deleted. */
  spare_data?: Pick<SpareItem, 'spare_name' | 'spare_code' | 'param' | 'model'>
}

/** Parts used on an order, and what became of the old ones. */
export interface RecoveryLog {
  id: number
  spare_id: number
  spare_name: string
  spare_code?: string
  param?: string
  model?: string
  unit?: string
  user_name: string
  order_sn: string
  use_num: Count
  /** The old parts that were taken back, then returned to a store, or scrapped. */
  recycle_num: Count
  reback_num: Count
  scrap_num: Count
  /** Of the old parts: 1 none, 2 some, 3 all. */
  recycle_status: number
  reback_status: number
  recycle_serial_nums?: string[]
  create_time: string
  update_time?: string
}

/** A spare part's total shortage, over all reports. */
export interface Shortage {
  id: number
  spare_id: number
  spare_name: string
  spare_code: string
  nums: Count
  status: number
  /** 2 pending, 1 handled. */
  is_handle: Flag
}

/** One report of a missing spare part. */
export interface ShortageEntry {
  spare_inout_id: number
  order_sn: string
  apply_user_name: string
  num: Count
  create_time: string
  status: number
}

/** A spare part with low stock. The warning is 1 pending, 2 handled, 3 ignored. */
export type Warning = SpareItem & { spare_warning_status?: number }

interface Page {
  page: number
  pageSize: number
  keyword?: string
}

interface Rows<Row> {
  list: Row[]
  total?: number
}

interface SerialQuery extends Page {
  spare_id: Id
  /** 0 good, 1 damaged, empty for all. */
  status: Flag
  store_id?: Id
  user_id?: Id
}

interface OwnStockQuery extends Page {
  repair_man_id?: Id
  store_id?: Id
  spare_cate_id?: Id
  qrcode_param?: string
  get_list_type?: 'use_spare'
  network_id?: Id
  customer_id?: Id
  equip_id?: Id
}

export const spare_list = post<Rows<Warning>>('api/repair/sparemsg/spare_list')
export const spare_all = post<
  Rows<SpareItem & { spare_id?: number }>,
  Page & { spare_cate_id?: Id; store_id?: Id; qrcode_param?: string }
>('api/repair/spare/spareAll', { wrap: true })
export const spare_detail = get<SpareItem, { id: Id; user_id?: Id }>('api/repair/spare/detail')
export const spare_add = post('api/repair/sparemsg/add_post')
export const spare_edit = post('api/repair/sparemsg/edit_post')
export const get_spare_code = post<string>('api/repair/sparemsg/get_spare_code')
export const get_spare_self_fields = get<{ list: FieldDef[] }>('api/repair/spare_field/index', { bare: true })
export const spare_cate_list = get<Rows<SpareCategory>, { network_id?: Id }>('api/repair/spare_category/index')
export const spare_cate_detail = get('api/repair/spare_category/detail')
export const spare_cate_add = get('api/repair/spare_category/add_post', { writes: true })
export const spare_cate_edit = get('api/repair/spare_category/edit_post', { writes: true })
export const spare_cate_del = post('api/repair/spare_category/delete')
export const store_list = post<
  Rows<Store>,
  { page: number; pageSize: number; name?: string; keyword?: string; cate_id?: Id; network_id?: Id }
>('api/merchant_store/merchantstore/index', { wrap: true })
export const add_store = post('api/merchant_store/merchantstore/addpost', { wrap: true })
export const edit_store = post('api/merchant_store/merchantstore/editpost', { wrap: true })
export const del_store = get('api/merchant_store/merchantstore/delete', { writes: true })
export const spare_stock_list = post<Rows<StoreStock>>('api/repair/spare/index')
export const store_spare_list = get<Rows<StoreStock>, Page & { spare_cate_id?: Id; store_id: Id }>(
  'api/repair/spare/indexgoods',
)
export const staffindexgoods = post<Rows<StoreStock>, Page & { cate_id?: Id; store_id?: Id }>(
  'api/repair/spare/staffindexgoods',
)
export const spare_inout_field = get<{ list: FieldDef[] }, { type: number }>('api/spare/spare_inout_field/index')
export const add_inout_list = post('api/repair/spare/spare_inside_outside')
export const spare_inout_list = get<Rows<StockDocumentRow>, Page & { type: Id; network_id?: Id }>(
  'api/repair/spare/spare_inout_list',
)
export const spare_shenhe_list = post<Rows<StockDocumentRow>>('api/repair/spare/spare_inout_alllist')
export const get_spare_shenhe_num = get<number>('api/repair/spare/spare_inout_shenhe_num')
export const spare_shenhe_detail = post<StockDocument, { id: Id }>('api/repair/spare/spare_inout_detail')
export const shenhe_update_status = post('api/repair/spare/update_status')
export const update_apply_stock_data = post('api/repair/spare/update_apply_stock_data', { wrap: true })
export const del_shenhe = post<unknown, { id: Id }>('api/repair/spare/del_stock_inout_record')
export const getSpareStockOutboundLog = post<Rows<OutboundStep>, { spare_inout_id: Id }>(
  'api/spare/spare_stock/getSpareStockOutboundLog',
)
export const addSpareStockOutboundLog = post('api/spare/spare_stock/addSpareOutboundLog')
export const my_stock = post<Rows<OwnStock>, OwnStockQuery>('api/repair/spare/my_stock_list')
export const my_stock_history = get<{ spare?: SpareItem; order_list?: SpareUse[] }, { id: Id }>(
  'api/repair/spare/spare_detail',
)
export const my_apply_list = post<Rows<StockDocumentRow>, Page>('api/repair/spare/my_spare_inout_list', { wrap: true })
export const my_apply_info = get<{ use_list?: { sh_time?: string; detail_data?: DocumentLine[] }[] }, { id: Id }>(
  'api/repair/spare/my_spare_detail',
)
export const delApply = get<unknown, { id: Id }>('api/repair/spare/delete_record', { writes: true })
export const my_spare_back = post('api/repair/spare/spareback_inside_outside')
export const my_apply_spare = post('api/repair/spare/spareapply_inside_outside')
export const spare_user_stock = get('api/repair/spare/user_stock_list')
export const spare_user_stock_list = get<Rows<OwnStock>, Page & { user_id: Id }>('api/repair/spare/user_stock_list')
export const spare_user_sparemsg = get<
  Rows<{ id: number; name: string; mobile?: string; stock: Count; huaijian_stock: Count }>,
  Page
>('api/repair/spare/user_sparemsg')
export const user_spare_allot = post<Rows<StockDocumentRow>, Page>('api/repair/sparedistribution/index', { wrap: true })
export const add_user_allot = post('api/repair/sparedistribution/distribution')
export const get_spare_serial_list = post<Rows<SerialRecord>, SerialQuery>('api/repair/spare_serial_num/index')
export const find_spare_serial_num = get<SerialRecord, { spare_id: Id; serial_num: string }>(
  'api/repair/spare_serial_num/find_serial_num',
)
export const spare_recycle_index = post<Rows<RecoveryLog>>('api/repair/spare_recycle/index', { wrap: true })
export const huaijian_handle_log = post('api/repair/spare/huaijian_handle_log')
export const add_huaijian_handle = post('api/repair/spare_recycle/add_spare_recycle_log', { wrap: true })
export const getSpareStockList = post<Rows<Shortage>>('api/spare/spare_stock_out/getSpareStockList', { wrap: true })
export const getOneSpareStockList = post<Rows<ShortageEntry>>('api/spare/spare_stock_out/getOneSpareStockList', {
  wrap: true,
})
export const spare_stock_out = post('api/spare/spare_stock_out/handle_spare_stock_out')
export const update_spare_msg = post('api/repair/sparemsg/update_spare_msg')
