/** Messages left on an order. */
import type { FieldDef, SavedValue } from '@/api/fields'
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'

export interface LeaveMessage {
  id: number
  user_name: string
  create_time: string
  leave_message: string
  /** 可见 or 不可见. */
  is_customer_visible: string
  self_fields: SavedValue[]
}

export const add_leave_message = post('api/repair/repair_order_leave_message/add_leave_message')
export const leave_message_list = get<{ list: LeaveMessage[] }, { order_id: Id }>(
  'api/repair/repair_order_leave_message/repair_order_leave_message',
)
export const get_leave_message_field = get<FieldDef[]>('api/repair/repair_order_leave_message/get_leave_message_field')
export const del_leave_message = get<unknown, { id: Id }>(
  'api/repair/repair_order_leave_message/delete_order_leave_message',
  { writes: true },
)
