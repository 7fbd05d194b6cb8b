/** Online payment of an order. */
import { get, post } from '@/api/request'

export const order_pay = post('api/pay/pay/app_order_pay')
export const order_pay_status = get('api/pay/pay/get_order_pay_status')
