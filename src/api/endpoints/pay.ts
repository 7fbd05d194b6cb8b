/** Paying for an order. */
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'
import type { Money } from './order_detail'

interface OrderPayment {
  order_id: Id
  price: Money
  /** 1 online, 2 by one of the company's own methods, whose title is `pay_type`. */
  pay_type_val: 1 | 2
  pay_type: string
  pay_proof: string[]
  pay_img: string
  /** 1: this pays a debt. */
  is_again_pay: 0 | 1 | '1'
}

/** For endpoints that change orders: order lists reload after them. */
const changes = 'need_reload1'

/** The customer scans the returned `url` as a QR code; without one, the payment is recorded. */
export const order_pay = post<{ url?: string; pay_order_sn?: string }, OrderPayment>('api/pay/pay/app_order_pay', {
  changes,
})
/** `pay_status` 1: paid. */
export const order_pay_status = get<{ pay_status: number }, { order_id: Id; pay_order_sn: string }>(
  'api/pay/pay/get_order_pay_status',
)
