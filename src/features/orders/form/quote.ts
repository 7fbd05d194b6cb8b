import { computed, shallowRef } from 'vue'
import type { Money, Order } from '@/api/endpoints/order_detail'
import { ownField } from '@/ui/forms/definition'
import { less, offOf, totalOf } from './money'
import type { OrderAnswers } from './record'

export interface QuoteAnswers extends OrderAnswers {
  /** What is taken off the total. */
  off: Money
}

export const quoteFields = [ownField('p_list', '非物料成本', 'select'), ownField('spare_list', '物料', 'select')]

/** What a quote comes to. The order's own total stands until a line changes. */
export function useQuotePrices(answers: () => Partial<QuoteAnswers>) {
  const loaded = shallowRef<{ order: Order; answers: Partial<QuoteAnswers> }>()
  const total = computed(() => totalOf(loaded.value?.order ?? {}, answers(), loaded.value?.answers ?? {}))
  const hasLines = computed(() => !!answers().p_list?.length || !!answers().spare_list?.length)
  const build = () => {
    const cost_price = offOf(total.value, answers().off)
    return { total_price: total.value, cost_price, price: less(total.value, cost_price) }
  }
  return { loaded, total, hasLines, build }
}
