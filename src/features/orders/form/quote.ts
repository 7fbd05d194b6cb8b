/*
 * Works out the prices of a quote while its lines are edited. The caller puts the loaded order
 * into the returned `order`; until then the total is 0.00.
 */
import { computed, shallowRef } from 'vue'
import type { Money, Order } from '@/api/endpoints/order_detail'
import { appField } from '@/ui/forms/definition'
import { subtract, totalOf, validDiscount } from './money'
import { type OrderAnswers, orderAnswers } from './record'

export interface QuoteAnswers extends OrderAnswers {
  /** The discount on the total. */
  off: Money
}

export const quoteFields = [appField('p_list', '非物料成本', 'select'), appField('spare_list', '物料', 'select')]

/** The prices of a quote. The order's total stays until a line changes. */
export function useQuotePrices(answers: () => Partial<QuoteAnswers>) {
  // Assigning another order updates the total; a change inside the order doesn't by itself, as the
  // ref is shallow.
  const order = shallowRef<Order>()
  const total = computed(() => (order.value ? totalOf(order.value, answers(), orderAnswers(order.value)) : '0.00'))
  const hasLines = computed(() => !!answers().p_list?.length || !!answers().spare_list?.length)
  const build = () => {
    // An excessive discount counts as 0.00, so the price can't become negative.
    const cost_price = validDiscount(total.value, answers().off)
    return { total_price: total.value, cost_price, price: subtract(total.value, cost_price) }
  }
  return { order, total, hasLines, build }
}
