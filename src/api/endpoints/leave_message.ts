/** Messages left on an order. */
import type { FieldDef } from '@/api/fields'
import { get, post } from '@/api/request'

export const add_leave_message = post('api/repair/repair_order_leave_message/add_leave_message')
export const leave_message_list = get('api/repair/repair_order_leave_message/repair_order_leave_message')
export const get_leave_message_field = get<FieldDef[]>('api/repair/repair_order_leave_message/get_leave_message_field')
export const del_leave_message = get('api/repair/repair_order_leave_message/delete_order_leave_message')
