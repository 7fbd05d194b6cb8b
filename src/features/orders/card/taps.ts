import { order_call_phone, type OrderItem } from '@/api/endpoints/order'
import { hasRoute } from '@/api/rights'
import { leaveNote } from '@/navigation/notes'
import { open } from '@/navigation/stack'
import { callPhone } from '@/platform/call'
import { copyAndTell } from '@/platform/clipboard'
import { openInMapApp } from '@/platform/maps'
import { ask } from '@/ui/ask'

/** Calls the customer, and lets the server log the call. */
export function tapMobile({ id, mobile }: OrderItem) {
  if (callPhone(mobile!)) void ask(order_call_phone({ order_id: id }), 'silent')
}

export const copy_mobile = ({ mobile }: OrderItem) => copyAndTell(mobile!)

/** Searches the order tab for this phone number. */
export function to_history({ mobile }: OrderItem) {
  leaveNote('PhoneHistoryOrder', mobile!)
  void open('pages/order/index')
}

export function tapMap({ lat, lng, address = '', detail = '' }: OrderItem) {
  openInMapApp({ lat: lat!, lng: lng!, address, name: address + detail })
}

/** Whether the user may open the customer's page. */
export const hasCustomerPage = ({ custome_id }: OrderItem) =>
  !!custome_id && hasRoute('repair_customer', 'RepairCustomerList')

export function clickClientName({ custome_id }: OrderItem) {
  void open('pages/application/customer/info', { customer_id: custome_id! })
}
