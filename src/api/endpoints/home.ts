/** Home page: counters, messages, calendar, positions, analysis and code lookup. */
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'
import type { Flag } from '@/api/stored'

/**
 * The numbers of orders by state. pond: in the pool, dzp: to assign, djd: to accept, jxz: under way, dsh: to review,
 * chaoshi: overdue, ywc: completed.
 */
export interface OrderCounts {
  total_count: number
  total_pond_count: number
  total_dzp_count: number
  total_djd_count: number
  total_jxz_count: number
  total_dsh_count: number
  total_chaoshi_count: number
  total_my_count: number
  total_ywc_count: number
  /** Approvals that await the user. */
  total_shenpi_count: number
  /** Orders with an appointment. */
  total_yygd_count: number
}

export interface HomeData {
  order_count: OrderCounts
  /** Stock documents that await the user's review, and the user's own requests. */
  spare_data: { user_apply_spare_count: number; self_apply_spare_count: number }
  xunjian_data: Record<string, number>
}

export interface Message {
  id: number
  is_read: Flag
  create_time: string
  /**
   * The subject: 1 order, 2 customer, 3 department, 4 machine, 5 article, 6 notice, 7 spare part, 8 contract, 9
   * acceptance task.
   */
  type: number
  /** The subject's id; for a department, that of its customer. */
  type_id: number
  /**
   * The tab of the message centre: 1 orders, 2 notices, 3 order reviews, 4 stock reviews, 5 article reviews, 6 low
   * stock, 7 expiries, 8 acceptance.
   */
  notice_type: number
  content: string
  order_type?: number
  des?: string
  customer_name?: string
  depart_name?: string
  equip_name?: string
  customer?: { customer_name: string }
  equip?: { equip_name: string }
  knowledge?: { knowledge_title: string }
  notice?: { notice_title: string }
  spare?: { spare_name: string }
  contract?: { contract_name: string }
}

/** A page of messages, and the unread ones of each tab. sh: reviews, stock_yj: low stock, daoqi: expiries. */
export interface Messages {
  list: Message[]
  total: number
  order_count: number
  notice_count: number
  order_sh_count: number
  spare_sh_count: number
  knowledge_sh_count: number
  spare_stock_yj_count: number
  daoqi_count: number
  xunjian_count: number
}

export interface CalendarOrder {
  order_id: number
  yjsm_time: string
  custome_name: string
  repair_man_name: string
  /** The coworkers' names as one text. */
  xietong_man_list: string
  status: number
}

/** The appointments of one time of day. */
export interface CalendarSlot {
  time: string
  order_list: CalendarOrder[]
}

/** The appointments of one day. */
export interface CalendarDay {
  date: string
  order_list: CalendarOrder[]
}

export interface AnalysisQuery {
  /** The number of the ranking: 0 orders, 1 turnover, 2 efficiency, and so on, like the tabs of its page. */
  type: number
  /** `zdy`: from `start_time` to `end_time`. */
  date_type: 'day' | 'week' | 'month' | 'zdy'
  start_time?: string
  end_time?: string
  status?: number
  is_overrun?: number
}

export interface Analysis {
  list: Record<string, string | number>[]
  /** The user's own figures. */
  self_data?: {
    self_avatar: string
    self_name: string
    self_rank?: number
    self_repair_num?: number
    self_total_price?: number | string
    self_xiaolv?: number | string
    self_score?: number | string
  }
  /** The trend. Its key differs from ranking to ranking. */
  [trend: string]: unknown
}

/** The record of a scanned code or tag. */
export interface CodeTarget {
  type: 'custome' | 'depart' | 'equipment' | 'spare' | 'equip_part' | 'xj_location'
  /** For a department, its customer's id. */
  id: number
  depart_id?: number
}

export interface CodeQuery {
  type: 'scan' | 'nfc'
  qrcode_param?: string
  scan_type?: 'qrcode' | 'barcode'
  nfc_id?: string
}

/** A text from the server; `content` is HTML. */
export interface ServerText {
  title: string
  content: string
}

interface Position {
  lat: number | string
  lng: number | string
  address?: string
  speed?: number | string
}

export const home = post('api/repair_app/index/new_index')
export const get_repair_data = get('api/repair_app/index/get_repair_data')
export const update_user_addr = post<unknown, Position>('api/repair_app/index/update_address')
export const update_user_cid = get<unknown, { cid: string }>('api/repair_app/index/update_cid', { writes: true })
export const get_analysis = get<Analysis, AnalysisQuery>('api/repair_app/analysis/get_analysis')
export const get_article = get<ServerText, { article_id: Id }>('api/repair_app/public/get_article', {
  token: 'none',
})
export const get_qr_data = get<CodeTarget, CodeQuery>('api/repair_app/index/get_qrcode_data')
/** The user's messages. The function of this name in `work_flow.ts` loads orders. */
export const get_message_list = get<Messages, { page: number; pageSize: number; notice_type?: number }>(
  'api/repair/index/notice_list',
)
export const message_read = get<unknown, { id?: number; all_read?: 1 }>('api/repair/index/update_notice_read', {
  writes: true,
})
export const upload_addr_log = post('api/repair_app/Index/offlineUpdateAddress')
export const get_new_index = get<HomeData>('api/repair_app/index/get_new_index')
export const update_user_guide = get<unknown, { is_update_guide: 1 }>('api/repair_app/index/update_user_guide', {
  writes: true,
})
export const get_calendar_order_list = get<
  { calendar_list: CalendarSlot[] | CalendarDay[] },
  { date: string } | { month: string }
>('api/repair_app/order/get_calendar_order_list')
