/** A single order: its record, its parts, and all its actions. */
import type { FieldDef, SavedValue, StoredFile } from '@/api/fields'
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'
import type { Count, Flag } from '@/api/stored'
import type { Pair } from './equipment'
import type { OrderItem, OrderNode, OrderQuery, OrderTag, OrderTypeDetail } from './order'

export type Money = number | string

/** An order with all details, for its page and forms. */
export interface Order extends OrderItem, Lines {
  type: number
  order_from?: string
  /** The dealer who has the order; 0 for the head office. */
  network_id: number
  network_name?: string
  is_archive?: Flag
  /** 1: a receipt was submitted. */
  is_receipt?: Flag
  /** 0 on site, 1 remote. */
  is_remote_solve?: Flag
  /** 0: not deleted. */
  delete_time?: Flag
  /** When and why it was returned. */
  cancel_time?: string
  tuihui_reason?: string
  /** The reviewer's opinion on the new order. */
  shenhe_advice?: string

  /** The current step. Only the server changes it. */
  node_data?: { id?: Id; node_data?: OrderNode }
  cur_node_name?: string
  /** 0: the step has no fields, so a tap completes it. */
  cur_node_has_form?: Flag
  /** The first step. Its settings say how the order can end early. */
  xzgd_node_data?: OrderNode
  /** The step that assigns a dealer; 0 without one. */
  fpwd_node_data?: OrderNode | Flag

  /** Above 0: reviewed by this work flow. The next four fields say what its current approval awaits. */
  work_flow_id?: number
  task_id?: number
  /** 0 pending, 1 approved, 2 refused, 3 copies not sent yet. */
  task_status?: number
  /** 1: approvers must still be chosen. */
  add_appoval_btn?: Flag
  /** 1: the user may decide. */
  has_appoval_permission?: Flag

  /** Service records: whether used, timed, being timed, required for a receipt, and started by a sign-in. */
  is_open_dengji?: Flag
  is_open_dengji_timing?: Flag
  is_repair_record_running?: Flag
  is_require_repair_record?: Flag
  is_open_dengji_sign?: Flag

  repair_man_mobile?: string
  coordination_data?: { repair_man_id: number; repair_man_name: string; repair_man_mobile: string }[]
  paidan_user_name?: string
  order_remark?: string
  depart_id?: number
  custome_user_id?: number
  /** Values of the customer's fields. */
  cus_field_list?: SavedValue[]
  /** The radius for sign-ins in metres; 0: anywhere. */
  sign_metres?: Count
  /** 1: the order can be outsourced, for the fee `other_price`. */
  is_open_waixie?: Flag
  other_price?: Money
  /** The owner of the stock that its spare parts came from: 1 its engineer, 2 the user who entered them. */
  useBy?: Flag

  /** 1: has rework orders; 2: is a rework order itself. */
  is_rework?: Flag
  rework_order_list?: { id: number; order_sn: string }[]
  rework_is_all_complete?: Flag
  rework_order_id?: number
  rework_order_data?: { order_sn: string }
  rework_reason_name?: string
  rework_remark?: string

  total_price?: Money
  price?: Money
  order_all_price?: Money
  remaining_pay_amount?: Money
  /** The discount. On lines, `cost_price` is the cost. */
  cost_price?: Money
  /** The cost. */
  chengben_price?: Money
  profit?: Money
  pre_pay_price?: Money
  deduction_price?: Money
  /** 欠款: a debt, which can still be paid. */
  pay_type?: string
  pay_img?: string
  pay_proof?: string[]
  pay_record?: Payment[]
  pay_shenhe_advice?: string
  jiesuan_remark?: string
  staff_settle_name?: string[]
  quote_data?: { more?: SavedValue[] }

  product_count?: number
  /** The machines in the list of charges. */
  equipment_list?: ChargedMachine[]
  /** For the payment page. */
  equip_name?: string
  repair_content?: string
  /** For acceptance orders, like the next four. */
  equipment_data?: AcceptanceItem[]
  xj_man_name?: string
  copy_send_user?: { name: string }[]
  /** HTML. */
  request?: string
  remark?: string

  /** The ids of the fault types. `gzlx_name` has their names in the same order. */
  gzlx_id?: Id | Id[]
  trouble_pic?: StoredFile[]
  trouble_video?: StoredFile[]
  buy_channel_id?: Id
  buy_channel_name?: string
  cancel_order_list?: CancelRecord[]
  comment_data?: Evaluation[]
  latest_receipt?: {
    sign_img?: string
    repair_content?: string
    complete_pic?: StoredFile[]
    receipt_more?: SavedValue[]
  }
  use_quanyi_list?: UsedEntitlement[]
  /** Answers to the company's own fields. */
  more?: SavedValue[]
  /** The order type, which the app adds after loading. */
  gdlx?: OrderTypeDetail
}

/** Spare parts, costs, products and machines. */
export interface Lines {
  spare_detail?: SavedSpareLine[]
  order_detail?: CostLine[]
  product_list?: ProductLine[]
  equip_list?: OrderMachine[]
}

interface SavedSpare {
  spare_name: string
  param?: string
  model?: string
  unit?: string
  spare_code?: string
  is_open_spare_strict?: Flag
  is_recycle?: Flag
}

/** Service records may contain the values of `spare` in the line itself, and serial numbers as forms send them. */
export interface SavedSpareLine extends Partial<SavedSpare> {
  spare_id: number
  /** Missing if deleted. */
  spare?: SavedSpare
  num: number
  price: Money
  cost_price: Money
  total_price: Money
  /** The store that it was taken from. */
  store_id?: number
  store_name?: string
  /** The machine that it was used on. */
  equip_id?: number
  equip_name?: string
  /** Damaged parts taken back. */
  recycle_num?: number
  /** The stock that was available. */
  user_stock?: number | string
  serial_nums: string[]
  huaijian_serial_nums: string[]
  serial_arr?: string[]
  huaijian_serial_arr?: string[]
}

/** A non-material cost. */
export interface CostLine {
  id: number
  goods_id: number
  goods_name: string
  cate_name?: string
  num: number
  price: Money
  cost_price: Money
  goods?: { cate_id: number; name?: string; unit?: string }
}

/** A non-material cost in an order form. */
export interface ChosenCost {
  id: number
  cate_id?: number
  name: string
  param?: string
  num: number
  price: Money
  cost_price: Money
}

/** An installed product; `code` and `sn` are its numbers in the catalogue, `product_code` is that of the piece. */
export interface ProductLine {
  product_id: number
  name?: string
  product_name?: string
  cate_name?: string
  code?: string
  sn?: string
  model?: string
  brand?: string
  product_code?: string
  num: number
  img?: StoredFile[]
}

/** A machine, or with `equip_part_id` above 0 a part of one. */
export interface OrderMachine {
  equip_id: number
  equip_name: string
  equip_code?: string
  cate_name?: string
  equip?: { equipment_code?: string; param?: string; remark?: string; status?: number; fee_standard?: Pair[] }
  /** The daily fee, the number of days, and the fee's name. */
  price?: Money
  days?: number
  fee_title?: string
  equip_part_id?: number
  equip_part_name?: string
  part?: { equip_part_code?: string; param?: string; remark?: string; status?: number }
}

export interface ChargedMachine {
  name: string
  equipment_code?: string
  param?: string
  status?: string
  state?: string
  remark?: string
  batch_code?: string
  more?: object[]
}

export interface AcceptanceItem {
  equipment_id: number
  equipment_name: string
  /** 1: abnormal. */
  status: number
  /** 1: inspected. */
  xj_status: number
}

export interface Payment {
  pay_time: string
  pay_type: string
  pay_price: Money
  pay_proof: string[]
}

export interface CancelRecord {
  cancel_user_name: string
  cancel_reason: string
  cancel_time: string
  cancel_shenhe_user_name?: string
  cancel_shenhe_time?: string
  examine_cancel_content?: string
}

export interface Evaluation {
  comment_time: string
  /** 1: points; otherwise stars. */
  star_type: number
  star: number
  content: string
  imgs?: StoredFile[]
  more?: SavedValue[]
}

/** An entitlement of the customer that pays part of the order. */
export interface UsedEntitlement {
  goods_id: number
  malls_goods_id: number
  malls_order_id: number
  malls_order_record_id?: number
  num: number
}

/** An entitlement to choose from; `num` is how often an order can use it. */
export interface OfferedEntitlement extends UsedEntitlement {
  id: number
  goods_name: string
  cate_name: string
  remaining_use_num: number
}

/** An event in the history of an order. */
export interface FlowEvent {
  /** 9 a service record was edited, 34 a step was done, 36 the order was edited. */
  status: { value: number; msg: string }
  update_time: string
  /** The step, for status 34. */
  node_name?: string
  /** HTML. */
  des: string
  imgs?: StoredFile[]
  /** The record before an edit; for other events, the charges at that time. */
  ext_content?: object
  /** For edits: the record after it, the data sent with it, and the data sent before. */
  post_content?: object
  post_data?: object
  ext_data?: object
}

/** A stage on the timeline of an order. */
export interface Stage {
  name: string
  /** Empty or missing until it is reached. */
  update_time?: string
  interval_time?: string
  /** 1: it took too long. */
  over_time?: Flag
  /** 0 hides the second or fifth stage. */
  is_show?: Flag
}

export interface ServiceRecord {
  id: number
  /** 1: a draft. */
  is_edit: Flag
  repair_man_name: string
  create_time: string
  update_time: string
  total_time: string
  sign_address?: string
  content?: string
  next_repair_time?: string
  record_imgs?: StoredFile[]
  record_videos?: StoredFile[]
  record_files?: StoredFile[]
  more?: SavedValue[]
}

export interface Receipt {
  id: number
  /** 0: the order's engineer. */
  receipt_user_id: number
  receipt_user_name: string
  receipt_time: string
  repair_content?: string
  sign_address?: string
  ext_data_list?: Lines & { gzlx_name?: string; equip_part_list?: OrderMachine[] }
  complete_pic?: StoredFile[]
  sign_img?: string
  receipt_more?: SavedValue[]
  receipt_shenhe_user_name?: string
  receipt_shenhe_time?: string
  refund_content?: string
  examine_user_sign?: string
}

/** The answers of one step. */
export interface NodeRecord {
  id: number
  node_id: Id
  node_name: string
  total_time?: string
  user_name: string
  create_time: string
  sign_url?: string
  ext_form_list?: FieldDef[]
  ext_data_list?: Lines & { more?: SavedValue[]; [fieldName: string]: unknown }
}

export interface Visit {
  id: number
  /** 1: a draft. */
  is_edit: Flag
  huifang_shenhe: Flag
  visit_time: string
  visiter_name: string
  /** 1: points; otherwise stars. */
  star_type: number
  star: number
  is_complete: Flag
  is_right_price: Flag
  visit_content?: string
  suggest?: string
  more?: SavedValue[]
  shenhe_user_name?: string
  shenhe_time?: string
  shenhe_advice?: string
  shenhe_sign?: string
}

interface OfOrder {
  order_id: Id
}

interface SignedField extends OfOrder {
  fieldName: string
  defType: FieldDef['defType']
}

/** The previous or next order in the opener's list. */
type Neighbour = { id?: number; order_sn?: string }

/** Suspends or continues an order, marks it as settled or not, or completes it. */
type FieldChange = { is_stop: 0 | 1; reason?: string } | { is_jiesuan: 0 | 1 } | { status: 4 }

/** For endpoints that change orders: order lists reload after them. */
const changes = 'need_reload1'

export const order_detail = get<Order, { id: Id }>('api/repair/repair_order_show/detail')
export const get_pre_next = post<
  { pre_order_data?: Neighbour; next_order_data?: Neighbour },
  OfOrder & { order_conditions: OrderQuery }
>('api/repair/repair_order_show/pre_next_order')
export const repair_order_timeline = get<{ timeline: FlowEvent[] }, OfOrder>(
  'api/repair/repair_order_show/repair_order_timeline',
)
export const get_order_time_line = get<{ order_time_line?: Stage[] }, OfOrder>(
  'api/repair/repair_order_show/order_time_line',
)

// Dispatching.
export const order_shouli = post<unknown, { id: Id }>('api/repair/repair_order/accept_order', { changes })
export const order_to_order = post<unknown, { network_id: Id; order_ids: Id[] }>(
  'api/repair/repair_order/order_network_zhipai',
  { changes },
)
export const reback_network_order = post<unknown, OfOrder>('api/repair/repair_order/reback_network_order', { changes })
export const order_jiedan = post<unknown, OfOrder>('api/repair/repair_order/jiedan_order', { changes })
export const order_refuse = post<unknown, OfOrder & { refuse_type: string; refuse_content: string }>(
  'api/repair_app/order/refuse_order',
  { changes },
)
export const refuse_reason = get<string[]>('api/repair_app/order/refuse_reason')
export const release_order = post<unknown, OfOrder & { reason: string }>('api/repair/repair_order/release_order', {
  changes,
})
export const reminder_order = post<unknown, { order_ids: Id[] }>('api/repair/repair_order/reminder_order')
export const xietong_list = post<{ id: number; name: string; is_checked: Flag }[], { id: Id }>(
  'api/repair/repair_order/xietong_man_list',
)
export const xietong_edit = post<unknown, OfOrder & { repair_man_ids: Id[] }>(
  'api/repair/repair_order/add_coordination',
  { changes },
)

// Changes that aren't steps of the order.
export const set_cancel_top_order = post<unknown, OfOrder & { is_top: 0 | 1 }>(
  'api/repair/repair_order/set_cancel_top_order',
  { changes },
)
export const update_order_field_msg = post<unknown, OfOrder & FieldChange>(
  'api/repair/repair_order/update_order_field_msg',
  { changes },
)
export const order_service_change = post<unknown, OfOrder & { is_remote_solve: 0 | 1 }>(
  'api/repair/repair_order/change_order_service',
  { changes },
)
export const order_yuyue = post<unknown, OfOrder & { yjsm_time: string; change_yjsm_time_reason: string }>(
  'api/repair/repair_order/appointment_customer',
  { changes },
)
/** Changes prices; `add_shenhe` resubmits a refused order. */
export const order_update = post<unknown, OfOrder & { add_shenhe?: '1'; [price: string]: unknown }>(
  'api/repair/repair_order/update_order',
  { changes },
)
export const tag_choice = post<unknown, { order_ids: Id[]; tags_list: Id[] }>('api/repair/repair_bqlx/tag_choice', {
  changes,
})
export const order_quxiao = post<unknown, OfOrder & { cancel_reason: string }>('api/repair/repair_order/cancel_order', {
  changes,
})
export const order_archive = post<unknown, { order_ids: Id[]; is_archive: 0 | 1 }>(
  'api/repair/repair_order/archive_order',
  { changes },
)
export const rework_list = post<{ list: { id: number; name: string }[] }>('api/repair/repair_rework_reason/index')
export const add_rework_order = post<unknown, OfOrder & { rework_reason_id: Id; rework_remark?: string }>(
  'api/repair/repair_order/add_rework_order',
  { changes },
)

// Reviews without a work flow: 2 approves, 3 refuses, except for receipts.
export const add_order_shenhe = post<
  unknown,
  OfOrder & { add_shenhe: 2 | 3; shenhe_advice?: string; shenhe_sign_img?: string }
>('api/repair/repair_order/add_order_shenhe', { changes })
/** `receipt`: 0 approves, 2 refuses. */
export const order_shenhe = post<
  unknown,
  OfOrder & { receipt: 0 | 2; refund_content: string; examine_user_sign: string; other_price?: Money }
>('api/repair/repair_order/repair_order_receipt', { changes })
export const pay_shenhe = post<unknown, OfOrder & { pay_shenhe: 2 | 3; pay_shenhe_advice: string }>(
  'api/pay/pay/order_pay_shenhe',
  { changes },
)
export const order_huifang_shenhe = post<
  unknown,
  OfOrder & { huifang_shenhe: 2 | 3; shenhe_advice?: string; shenhe_sign?: string }
>('api/repair/repair_order_visit/update_huifang_shenhe', { changes })
export const apply_cancel_order = post<unknown, OfOrder & { cancel_order_status: 2 | 3; refund_content: string }>(
  'api/repair/repair_order/update_cancel_order',
  { changes },
)
export const confirm_order_zanting = post<unknown, OfOrder & { zanting_shenhe: 2 | 3; zanting_shenhe_advice?: string }>(
  'api/repair/repair_order/confirm_order_zanting',
  { changes },
)

// The steps of an order, and their answers.
export const handle_order_node_data = post<unknown, OfOrder & { node_id: Id; [fieldName: string]: unknown }>(
  'api/repair/repair_order_node/handle_order_node_data',
  { changes },
)
export const order_baojia = post('api/repair/repair_order_node/handle_order_node_data', { changes })
export const edit_order_node_data = post('api/repair/repair_order_node/edit_order_node_data', { changes })
export const get_order_node_data_list = get<NodeRecord[], (OfOrder | { spare_inout_id: Id }) & { node_id?: Id }>(
  'api/repair/repair_order_show/get_order_node_data_list',
)
export const order_baojia_confirm = post<unknown, OfOrder & { sign_url?: string }>(
  'api/repair/repair_order/confirm_service_quote',
  { changes },
)
export const order_huizhi = post('api/repair/repair_order/add_receipt_order', { changes })
export const get_huizhi_list = get<{ receipt_list: Receipt[] }, OfOrder & { order_receipt_id?: Id }>(
  'api/repair/repair_order_show/order_receipt_log',
)
export const get_order_quanyi_list = post<
  { list: OfferedEntitlement[] },
  OfOrder & { page: number; pageSize: number; keyword?: string }
>('api/malls/malls_goods_order/get_order_quanyi_list')
/**
 * Lets the customer sign on their own phone. The server may send them the link itself. `OrderFieldType` says what is
 * signed: 1 a step or a receipt, 4 a service record.
 */
export const receipt_remoteSign = post<{ is_push?: Flag; url?: string }, SignedField & { OrderFieldType: number }>(
  'api/repair/repair_order/push_order_sign',
)
export const getRemoteSignUrl = post<{ sign_img_data: string }, SignedField & { order_field_type: number }>(
  'api/repair/repair_order/get_repair_order_sign_img',
)

// Work on site.
export const order_sign = get<{ sign_id: number }, OfOrder & { address?: string; img: string[] }>(
  'api/repair/repair_order/add_sign_record',
  { changes, writes: true },
)
export const repair_record = post<{ list: ServiceRecord[]; record_total_time?: string }, OfOrder>(
  'api/repair/repair_order_record/repair_record',
)
/** One service record. Its costs have the format in which they are sent. */
export const repair_record_detail = post<ServiceRecord & Lines & { p_list?: ChosenCost[] }, { record_id: Id }>(
  'api/repair/repair_order_record/repair_record_detail',
)
export const order_record_add = post('api/repair/repair_order_record/add_repair_record', { changes })
export const edit_repair_record = post('api/repair/repair_order_record/edit_repair_record', { changes })
export const del_repair_record = post<unknown, { record_id: Id }>('api/repair/repair_order_record/del_repair_record', {
  changes,
})
export const fuwuRecord_startTiming = post<unknown, OfOrder>('api/repair/repair_order_record/start_repair_record')

// After the work.
export const addHuifang = post('api/repair/repair_order_visit/add_visit_record', { changes })
export const huifang_log = get<Visit[], OfOrder>('api/repair/repair_order_visit/visit_record')

// Sharing and printing.
export const order_share_url = post<{ share_url: string }, OfOrder>('api/repair/repair_order_show/get_order_share_url')
export const print_list = post<
  { list: { id: number; name: string }[] },
  { data: { page: number; pageSize: number; template_type: 0; gdlx_id: Id; type?: Flag } }
>('api/set/mer_print_tpl/index')
export const export_pdf = post<{ url: string }, OfOrder & { print_id: Id }>('api/repair_app/pdf/pdf')

/** The tags for orders. */
export const bqlxtags_list = post<{ list: OrderTag[] }, { data: { page: number; pageSize: number; keyword?: string } }>(
  'api/repair/repair_bqlx/index',
)
