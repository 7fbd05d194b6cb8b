/** The signed-in engineer's settlement statements. */
import type { Id } from '@/api/id'
import { get } from '@/api/request'
import type { Flag } from '@/api/stored'
import type { OrderItem } from './order'

export interface Statement {
  id: number
  price: number | string
  /** `is_fafang` 1: paid out. */
  settle?: { start_time: string; end_time: string; is_fafang: Flag }
}

/** A reward or a penalty. */
export interface Reward {
  order_sn: string
  jc_time: string
  money: number | string
  action_user_name: string
  type_name: string
  reason: string
  repair_order_sn: string
  order_id: number
}

interface StatementDetail {
  order_list: OrderItem[]
  total_order_count: number
  reward_list: Reward[]
}

/** `month` is YYYY-MM, or empty for all. */
export const getList = get<
  { list: Statement[]; total: number; total_staff_price: number | string },
  { page: number; pageSize: number; month: string }
>('api/settlement/staff_settle/staff_order_list')
export const getDetail = get<StatementDetail, { id: Id; page: number }>(
  'api/settlement/staff_settle/staff_settle_detail',
)
