import { shallowReactive } from 'vue'
import { order_pay_status } from '@/api/endpoints/pay'
import type { Money } from '@/api/endpoints/order_detail'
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
  /** The amount to pay with it. */
  price?: Money
  /** Whether it pays only a part. */
  isPart?: boolean
}

/** The message for a paid code. It names the amount, since the form may meanwhile show another one. */
export const paidText = ({ price }: Partial<PaymentCode> = {}) => `订单成功支付${price ? ` ${money(price)} 元` : ''}`

/** The time between two checks, in milliseconds. */
const INTERVAL = 3000

/**
 * Watches a code until it is paid: asks the server every few seconds while the code is shown, and at once when the user
 * returns from another page or app. With `name`, the code is saved with that work, so that the same order is paid even
 * after a restart. `paid` is called once.
 */
export function usePaymentCode(name: string | undefined, paid: () => unknown) {
  const state = shallowReactive<{ code?: PaymentCode; shown: boolean; paid: boolean }>({ shown: false, paid: false })

  /** Loads the state of the last code; `unknown` if no reply came. */
  async function checkCode(): Promise<'paid' | 'open' | 'unknown'> {
    if (name) state.code ??= (await recall(name))?.reply as PaymentCode | undefined
    if (!state.code) return 'open'
    const { order_id, pay_order_sn } = state.code
    const reply = await settle(order_pay_status({ order_id, pay_order_sn }))
    if (reply.data === undefined) return 'unknown'
    return succeeded(reply) && reply.data?.pay_status === 1 ? 'paid' : 'open'
  }

  function markPaid() {
    if (state.paid) return
    state.paid = true
    void paid()
  }

  /** The code whose state is being loaded. */
  let checking: PaymentCode | undefined
  async function watch() {
    const { code, shown } = state
    if (!shown || state.paid) return
    checking = code
    const codeState = await checkCode()
    checking = undefined
    // If the code was closed meanwhile, the next payment checks it.
    if (codeState === 'paid' && state.shown && state.code === code) markPaid()
  }
  onPageShow(onCleanup => {
    void watch()
    // Waits for the last reply, else requests would pile up on slow networks.
    const timer = setInterval(() => checking === state.code || watch(), INTERVAL)
    onCleanup(() => clearInterval(timer))
  })

  function show(code: PaymentCode) {
    if (name) void remember(name, { reply: code })
    Object.assign(state, { code, shown: true, paid: false })
  }
  return { state, show, checkCode, markPaid }
}
