import { shallowReactive } from 'vue'
import { order_pay_status } from '@/api/endpoints/pay'
import type { Money } from '@/api/endpoints/order_detail'
import { is } from '@/api/flags'
import type { Id } from '@/api/id'
import { settle, succeeded } from '@/api/request'
import { onPageShow } from '@/navigation/stack'
import { money } from '@/ui/money'
import { recall, remember } from '@/ui/work'

/** A code that the customer scans to pay. */
export interface PaymentCode {
  order_id: Id
  pay_order_sn: string
  url: string
  /** What it asks for. */
  price?: Money
  /** Something is left to pay after it. */
  isPart?: boolean
}

/** What was paid: the form may ask for another amount by now. */
export const paidText = ({ price }: Partial<PaymentCode> = {}) => `订单成功支付${price ? ` ${money(price)} 元` : ''}`

const PAUSE = 3000

/**
 * Watches a code until it is paid. The server is asked while the code is in sight; back from another page or app it is
 * asked at once, since that is where the user may have been told. A code that has made its order outlives the app with
 * the work of this `name`: whoever pays again pays for the same order.
 */
export function usePaymentCode(name: string | undefined, paid: () => unknown) {
  const state = shallowReactive<{ code?: PaymentCode; shown: boolean; paid: boolean }>({ shown: false, paid: false })

  /** What became of the latest code. Without an answer nobody knows. */
  async function look(): Promise<'paid' | 'open' | 'unknown'> {
    if (name) state.code ??= (await recall(name))?.reply as PaymentCode | undefined
    if (!state.code) return 'open'
    const { order_id, pay_order_sn } = state.code
    const reply = await settle(order_pay_status({ order_id, pay_order_sn }))
    if (reply.data === undefined) return 'unknown'
    return succeeded(reply) && is(reply.data?.pay_status, 1) ? 'paid' : 'open'
  }

  function end() {
    if (state.paid) return
    state.paid = true
    void paid()
  }

  /** The code about which a question is on its way. */
  let asked: PaymentCode | undefined
  async function watch() {
    const { code, shown } = state
    if (!shown || state.paid) return
    asked = code
    const found = await look()
    asked = undefined
    // A code that was closed meanwhile is left to the next payment, which asks about it.
    if (found === 'paid' && state.shown && state.code === code) end()
  }
  onPageShow(over => {
    void watch()
    // Where the network is slow, questions would only wait for each other.
    const timer = setInterval(() => asked === state.code || watch(), PAUSE)
    over(() => clearInterval(timer))
  })

  function show(code: PaymentCode) {
    if (name) void remember(name, { reply: code })
    Object.assign(state, { code, shown: true, paid: false })
  }
  return { state, show, look, end }
}
