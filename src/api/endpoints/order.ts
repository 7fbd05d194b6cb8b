/**
 * Work orders. In the server's keys, `gdlx` is the order type, `gzlx` the type of fault, `bqlx` a tag, and
 * `yjsm_time` the time of the appointment.
 */
import type { FieldDef } from '@/api/fields'
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'
import type { Count, Flag } from '@/api/stored'
import type { Department } from './customer'
import type { Machine } from './equipment'
import type { Engineer } from './repair_man'
import type { Dealer } from './setting'
import type { SpareOptions } from './spare'

/** An order in a list. `isMatch` counts missing flags as 0, `is` doesn't. */
export interface OrderItem {
  id: number
  order_sn: string
  /** One of `orderStates`. */
  status: number
  /** 2: not accepted yet, although `status` is 1. */
  is_accept?: Flag
  /** The reviews of the new order, of its suspension, cancellation, payment and visit: 1 pending, 3 refused. */
  add_shenhe?: Flag
  zanting_shenhe?: Flag
  cancel_order_status?: number
  pay_shenhe?: Flag
  huifang_shenhe?: Flag
  /** The review of the receipt: -1 no receipt yet, 1 pending, 2 refused. */
  receipt_shenhe?: Flag
  /** 2: the customer has yet to confirm a quote. */
  quote_order_status?: number
  /** The customer's rating and the visit: 1 done, 2 still due. */
  is_comments?: Flag
  is_return_visit?: Flag
  /** The sign-in, quote, diagnosis, appointment, receipt and payment: 2 still due. */
  is_sign?: Flag
  is_offer?: Flag
  is_check?: Flag
  is_appointment?: Flag
  is_recipt?: Flag
  is_pay?: Flag

  /** 1: stays at the top of lists. */
  is_top?: Flag
  /** 1: overdue. */
  is_overrun?: Flag
  /** 1: the user is a coworker on this order. */
  is_xietong?: Flag
  /** 1: in the pool, where the engineers of its dealer can take it. */
  is_pond?: Flag
  /** 1: urgent. */
  is_jiaji?: Flag
  /** 1: suspended. */
  is_stop?: Flag
  /** 高, 中 or 低. */
  priority?: string
  /** Names of its marks for abnormal orders, as a list or joined by commas. */
  tags?: string[] | string
  /** For the mark 重: the repeated data. */
  chong_abnormal_tags?: string
  tags_list?: OrderTag[]

  /** 1: a periodic acceptance order, which has the other fields of this block. */
  is_xunjian_order?: Flag
  xj_data?: { xunjian_time: string; plan_name: string }
  /** 0 to 100. */
  percentage?: number | string
  equipment_xjcount?: number
  equipment_count?: number
  description?: string

  custome_id?: number
  custome_name?: string
  depart_name?: string
  contact?: string
  mobile?: string
  address?: string
  detail?: string
  lat?: string
  lng?: string
  /** Kilometres to the user. */
  distance?: number | string

  /** The id of its order type. */
  type?: number
  gdlx_name?: string
  gzlx_name?: string
  trouble_des?: string
  create_time?: string
  yjsm_time?: string
  complete_time?: string
  repair_man_id?: number
  repair_man_name?: string
  /** The coworkers' names as one text. */
  xietong_man_list?: string

  /** 1 在保免费, 2 在保收费, 3 保外免费, 4 保外收费 */
  is_free?: Flag
  /** 1: settled. */
  is_jiesuan?: Flag
  /** 1 待对账, 2 待开票, 3 待结算 */
  jiesuan_status?: number
  jiesuan_user_id?: number
  jiesuan_user_name?: string
  /** The engineer's pay for it, in settlement statements. */
  staff_price?: number | string
}

/** A type of fault, with its subtypes. */
export interface FaultType {
  id: number
  name: string
  children?: FaultType[]
}

/** A region by its names, or a position to search around. */
export interface Region {
  province?: string
  city?: string
  district?: string
  lat?: number
  lng?: number
}

/** A customer or a machine on the map. */
export interface PlacedRow {
  id: number
  name: string
  lat: string
  lng: string
  province?: string
}

export interface OrderTag {
  id: number
  name: string
  color?: string
  tag?: { name: string }
}

/** The filters of an order list; leave out unset ones. Time ranges are pairs of days, YYYY-MM-DD. */
export interface OrderQuery {
  page?: number
  pageSize?: number
  /** The status tab, 0 to 8. */
  status?: number
  keyword?: string
  /** A column, a space and `asc` or `desc`. */
  order_type?: string
  order_field_type?: string

  type?: number[]
  cur_node_ids?: Id[]
  gzlx_id?: number[]
  is_remote_solve?: number[]
  priority?: number
  customer_name?: string
  depart_name?: string
  equip_code?: string
  equip_name?: string
  product_name?: string
  bqlx_name?: string
  cus_tags_name?: string
  author?: string
  leave_msg?: string
  repair_man_id?: Id
  xietong_man_id?: Id
  /** The dispatcher's id. */
  paidan_user_name?: number | string

  self_field?: string
  self_field_val?: string
  system_field?: string
  system_field_val?: string

  create_time?: string[]
  lastest_dengji_time?: string[]
  complete_time?: string[]
  yjsm_time?: string[]
  fuwu_time?: string[]

  is_xietong?: boolean
  my_order?: 1
  is_fuwu_order?: 1
  is_xunjian_order?: 1
  is_comments?: number
  is_return_visit?: number
  is_offer?: 2
  is_appointment?: 2
  is_check?: 2
  is_pay?: number
  is_jiesuan?: number
  jiesuan_status?: number
  is_staff_settle?: number
  cancel_order_status?: 1
  receipt_shenhe?: 1
  zanting_shenhe?: 1
  huifang_shenhe?: 1
  /** Names of marks for abnormal orders, joined by commas. Three marks have their own filters below. */
  tags?: string
  is_jiaji?: 1
  is_stop?: 1
  is_overrun?: 1

  /** Instead of a status tab: orders with any pending review. */
  is_daishenhe?: 1
  depart_id?: Id
  equip_id?: Id
  equip_part_id?: Id
}

/** A status tab with the number of its orders. */
export interface OrderTab {
  name: string
  val: number
}

export interface OrderPrices {
  total_price: number | string
  has_pay_price: number | string
  cha_price: number | string
}

export interface MapOrder {
  id: number
  lat: string
  lng: string
  status: number
  cancel_order_status: number
}

/** An order type in a list. */
export interface OrderType {
  id: number
  name: string
  img: string
  gdlx_node_list: { id: Id; name: string }[]
  order_basics_set: {
    /** The time of day in which such orders can be made; always if missing. */
    push_start_time?: string
    push_end_time?: string
    /** Rework of completed orders: whether it's allowed, how often, for how many days, and whether later, too. */
    is_open_rework?: Flag
    rework_max_num?: Count
    rework_max_days?: Count
    is_open_overdue_rework?: Flag
  }
}

/** The built-in kinds of steps, in the order in which they follow each other. */
export type StepKind =
  /** 新增订单: the order is created, or submitted again after a refusal. */
  | 'xzgd'
  /** 受理: the head office accepts it. */
  | 'slgd'
  /** 分配经销商: a dealer is chosen. */
  | 'fpwd'
  /** 派单: an engineer is chosen. */
  | 'kspd'
  /** 接单: the engineer accepts it. */
  | 'ljjd'
  /** 预约客户: an appointment is made. */
  | 'yykh'
  /** 故障检测: the fault is diagnosed. */
  | 'gzjc'
  /** 服务报价: the customer gets a quote. */
  | 'fwbj'
  /** 订单回执: the work is done, and a receipt is submitted. */
  | 'gdhz'
  /** 支付: the customer pays. */
  | 'gdzf'
  /** 回访: the customer is asked for feedback. */
  | 'gdhf'

/** A step in the process of an order. */
export interface OrderNode {
  id: Id
  /** Missing in some of the company's own steps. */
  trueId?: StepKind
  /** Missing in an order's current step, whose name is the order's `cur_node_name`. */
  name?: string
  /** The settings of this step, with its button's text as `btn`. */
  data?: Record<string, unknown>
}

/** An order type with its steps and the fields of orders, receipts, service records, visits and diagnoses. */
export interface OrderTypeDetail extends OrderType {
  order_process: OrderNode[]
  order_fields?: FieldDef[]
  order_receipt_fields?: FieldDef[]
  order_fuwu_fields?: FieldDef[]
  order_huifang_fields?: FieldDef[]
  order_gzjc_fields?: FieldDef[]
  /** Which people of an order, and which tabs of its page, the app shows. */
  order_app_fields: { fieldName: string; display: Flag }[]
  tabs_app_set: { fieldName: string; display: Flag }[]
}

/** An order field that lists can be searched by. */
export interface OrderField {
  field: string
  field_name: string
  defType: 'system' | 'self' | 'common'
}

export interface EngineerQuery {
  /** Also returns who works on this order, and each engineer's number of orders. */
  order_id?: Id
  /** The dealer whose engineers to list; 0 for the head office. */
  network_id?: Id
  /** The position to measure distances from. */
  lat?: number | string
  lng?: number | string
  page?: number
  pageSize?: number
  repair_man_name?: string
  select_type?: 'zhipai'
  /** 1: all staff, not only engineers. */
  user_all?: 1
}

/** The assignment of orders to an engineer. */
export interface Dispatch {
  /** The orders' ids. */
  id: Id[]
  repair_man_id: Id
  xietong_man_ids?: number[]
  /** The fee for outsourcing the order. */
  other_price?: number | string
  order_remark?: string
  /** "3" high, "2" middle, "1" low. */
  priority?: string
}

/** The transfer of an order to another engineer, with the reason. */
export interface Transfer {
  order_id: Id
  repair_man_id: Id
  content: string
}

/** The company's payment methods: online ones, and its own. */
export interface PayWays {
  wx_pay?: { is_open_wx_pay: Flag }
  other_pay?: { is_open_other_pay: Flag; other_pay_set?: PayWay[] }
}

export interface PayWay {
  title: string
  img_url?: string
  /** Whether photos can prove the payment, and whether they must. */
  is_proof?: Flag
  is_proof_required?: Flag
}

/** The customers whose names begin with a letter. */
export interface CustomersOfLetter {
  letter: string
  header: string
  cur_list: { id: number; name: string }[]
}

/** The reply to a new order. */
export interface MadeOrder {
  order_id?: number
  /** 1: a dispatcher can enter the fee for outsourcing it. */
  is_open_waixie?: Flag
}

/** A banner above the company's order types. */
export interface Banner {
  /** 2: for the app. */
  platform: Flag
  status?: number
  img: string
  /** 1: links to a page of the app. */
  link_type?: number
  link_url?: string
}

/** The contact and address found in a pasted text. */
export interface ParsedAddress {
  text: string
  person: string
  phonenum: string
  province: string
  city: string
  county: string
  town: string
  detail: string
}

/** For endpoints that change orders: order lists reload after them. */
const changes = 'need_reload1'

export const order_list = post<{ list: OrderItem[] }, OrderQuery>('api/repair_app/order/order_list')
export const order_count = post<{ order_count: OrderTab[] }, OrderQuery>('api/repair_app/order/get_order_count')
export const order_price_count = post<OrderPrices, OrderQuery>('api/repair/repair_order_show/order_price_count', {
  wrap: true,
})
export const order_pool = get('api/repair_app/order/order_pool')
export const order_visit_log = get<
  { list: OrderItem[] },
  { page: number; is_return_visit: number | string; keyword?: string }
>('api/repair_app/order/order_visit_log')
export const order_map = post<{ list: MapOrder[] }, { network_id?: Id }>('api/repair/repair_order_show/map_order_list')
export const get_repair_field = get<OrderField[], Record<never, never>>(
  'api/repair/repair_order_excel/get_repair_field',
  { bare: true },
)
export const order_call_phone = get<unknown, { order_id: Id }>('api/repair/repair_order/order_call_phone', {
  writes: true,
})
export const add_order = post<MadeOrder | null>('api/repair/repair_order/add_post', { changes })
export const edit_order = post('api/repair/repair_order/edit_post', { wrap: true, changes })
export const get_gdlx_list = get<OrderType[]>('api/repair/repair_gdlx/repair_gdlx_list')
export const get_gdlx_detail = get<OrderTypeDetail, { id: Id }>('api/repair/repair_gdlx/detail')
export const get_gzlx_list = get<{ list: FaultType[] }, { all_level?: 1; gdlx_id?: Id }>('api/repair/repair_gzlx/index')
export const get_gzlx_add = post<null, { name: string; parent_id?: number }>('api/repair/repair_gzlx/add_post')
export const getBqlxList = get<OrderTag[]>('api/repair/repair_bqlx/repair_bqlx_list')
export const get_address = post<ParsedAddress, { address: string }>('api/backend/baidu_config/get_address')
export const order_scanEquitId = post<{ equip_data: Machine }, { qrcode_param: string }>(
  'api/government/equipment/get_equip_detail_by_qrcode',
)
export const mer_adv = post<Banner[]>('api/repair_app/index/mer_adv')
export const get_pay_data = post<PayWays>('api/set/merchant_set/get_mer_pay_data')
/** Creates a prepaid order. */
export const add_order_pay = post<
  { url?: string; pay_order_sn?: string; order_id?: number } | null,
  {
    order_id?: Id
    pre_pay_price: number
    order_data: object
    /** 1 online, 2 by one of the company's own methods, whose title is `pay_type`. */
    pay_type_val: 1 | 2
    pay_type: string
    pay_proof: string[]
  }
>('api/pay/pre_pay/order_pre_price_pay', { changes })
export const parent_shouli = post('api/repair/repair_order/zongaccept_order', { changes })
export const order_tuihui_wd = post('api/repair/repair_order/network_return_order', { changes })
export const order_zhipai = post<unknown, Dispatch>('api/repair/repair_order/zhuanpai', { changes })
export const order_tranfer = post<unknown, Transfer>('api/repair_app/order/transfer_order', { changes })
/** Engineers who can take an order. `repair_man_list` of `repair_man.ts` lists all. */
export const repair_man_list = get<{ list: Engineer[] }, EngineerQuery>('api/repair/repair_man/repair_man_list')
export const update_time = post('api/repair/repair_order/update_status', { changes })
/** The fields of an order's step. Those of an approval come from `get_node_field` of `work_flow.ts`. */
export const get_node_field = post<FieldDef[], { gdlx_id: Id; true_id: string; node_id: Id }>(
  'api/repair/repair_gdlx_process/get_node_field',
)
export const liucheng = post<SpareOptions, { type: 'spare' }>('api/set/merchant_set/get_mer_option_data')
export const add_post_tag = post<null, { name: string; color: string }>('api/repair/repair_bqlx/add_post')
export const edit_post_tag = post<null, { id: number; name: string; color: string }>('api/repair/repair_bqlx/edit_post')
export const del_delete_tag = post<null, { id: number }>('api/repair/repair_bqlx/delete')
/** Dealers. The server sends the same rows under both keys. */
export const get_network_list = post<{ list: Dealer[]; data: Dealer[] }>('api/network/network/index')
export const get_repair_customers = get<
  { list: { id: number; name: string }[] },
  { page: number; pageSize: number; keywords?: string }
>('api/repair_app/repair_customer/get_custome_list')
export const receipt_customerOrganization = post<CustomersOfLetter[], { keywords?: string }>(
  'api/repair/repair_customer/get_cus_list_as_letter',
)
export const department_index = get<Department[], { customer_id: Id; keyword?: string }>(
  'api/government/department/index',
)
// No page calls the next three: use those of `customer.ts` and `goods.ts`.
export const customer_list = get('api/repair_app/repair_customer/get_custome_list')
export const goods_category = get('api/repair_app/order/goods_category')
export const goods_list = get('api/repair_app/order/goods_list')
export const map_customer_list = post<{ list: PlacedRow[] }, Region>('api/repair/repair_customer/map_customer_list')
export const map_equip_list = get<{ list: PlacedRow[] }, Region>('api/government/equipment/map_equip_list')
export const upload_audio = post('api/merchant_user/upload/audio')
