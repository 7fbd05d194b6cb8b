/** Engineers, their tracks, and staff. */
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'
import type { Flag } from '@/api/stored'
import type { Contact } from './customer'

/** An engineer in a list. `id` and `repair_man_id` are the same. */
export interface Engineer {
  id: number
  repair_man_id: number
  name: string
  mobile: string
  avatar: string
  /** The last reported position. */
  lat?: string
  lng?: string
  update_time: string
  is_work: Flag
  /** Kilometres from the requested position. */
  distance?: number | string
  /** 1: in charge of the requested order, or a coworker on it. */
  is_service_staff?: Flag
  is_xietong_staff?: Flag
  /** Orders to accept, in progress, awaiting review, finished, and assigned today. */
  djd_repair_num: number
  cur_repair_num: number
  hzdsh_repair_num: number
  ywc_repair_num: number
  today_repair_num: number
  /** The orders in progress and finished, in lists for one order. */
  order_count?: number
  comp_repair_num?: number
  /** Today's track: kilometres, and the time spent at places. */
  total_distance: number | string
  total_hour: number
  total_minute: number
}

/** A part of an engineer's day. */
export interface TrackNode {
  node_time: string
  /** 0 moving, 1 staying, 2 offline. */
  is_stay: Flag
  location: string
  node_total_hour: number
  node_total_minute: number
  guiji_list?: { lat: number | string; lng: number | string }[]
}

interface Track {
  user_data?: Pick<Engineer, 'avatar' | 'name' | 'total_distance' | 'total_hour' | 'total_minute'>
  node_list?: TrackNode[]
}

/** All engineers, with today's work. `repair_man_list` of `order.ts` lists those who can take an order. */
export const repair_man_list = get<{ list: Engineer[]; total: number }, { page: number; pageSize: number }>(
  'api/repair/repair_man/all_repair_man_list',
)
export const get_order_list = post('api/repair/repair_order/index')
export const get_contact_list = post<
  { list: Contact[] },
  { custome_id: Id; depart_id?: Id; page: number; pageSize: number; keyword?: string }
>('api/repair/repair_customer_contact/index')
export const user_guiji_data = post<Track, { user_id: Id; date_arr: [start: string, end: string] }>(
  'api/repair/repair_man/repair_man_guiji_data',
)
export const guiji_date_list = post<{ date_list: string[] }, { month: string; user_id: Id }>(
  'api/repair/repair_man/repair_man_guiji_date_list',
)
export const staff_list = post<
  { list: { id: number; name: string }[]; total: number },
  { page: number; pageSize: number; keyword?: string }
>('api/merchant_user/user/staff_list', { wrap: true })
/** Binds an NFC tag. `type`: 1 customer, 2 department, 3 machine, 4 point. */
export const nfc_bind = post<unknown, { id: Id; type: 1 | 2 | 3 | 4; nfc_id: string }>('api/repair/index/check_nfc')
