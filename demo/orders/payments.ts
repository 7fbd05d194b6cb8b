/*
 * Handles payments of orders. Direct ones are recorded at once, but a payment by code is recorded
 * only when its status is requested after PAYING_TIME. A prepayment first creates its order or
 * takes the one of an earlier attempt. Both ways lead to `addPayment`, which updates the order
 * and, at the payment step, lets it go on. The codes in `payCodes` connect the request that
 * creates a code with the later status requests.
 */
import type { PayWays } from '../../src/api/endpoints/order'
import type { Money } from '../../src/api/endpoints/order_detail'
import type { Id } from '../../src/api/id'
import { addEvent, detailsOf } from './orderDetails.ts'
import { anybody, atStep, checkAllowed, type OrderAction, runAction } from './orderActions.ts'
import { submitStep } from './orderApprovals.ts'
import { makeOrder, type NewOrder, valuesFrom } from './orderForms.ts'
import { saveLines } from './orderExtras.ts'
import { findOrder } from './orderLists.ts'
import type { Order } from './orders.ts'
import { FILES } from '../pictures.ts'
import { advance, dueOf } from './progress.ts'
import { type Handlers, Refusal, Success } from '../answer.ts'
import { listOf, perWorld, roundToCents } from '../tools.ts'
import type { Member, World } from '../world.ts'

interface SentPayment {
  order_id: Id
  price: Money
  pay_type_val: number
  pay_type?: string
  pay_proof?: string[]
  is_again_pay?: number | string
}

/** For customers who promise to pay later. */
export const DEBT = '欠款'
const payWays: PayWays = {
  wx_pay: { is_open_wx_pay: 1 },
  other_pay: {
    is_open_other_pay: 1,
    other_pay_set: [
      { title: '现金', is_proof: 0 },
      { title: '银行转账', is_proof: 1, is_proof_required: 1, img_url: `${FILES}photo/3.svg` },
      { title: '月结', is_proof: 1, is_proof_required: 0 },
      { title: DEBT, is_proof: 0 },
    ],
  },
}

/** The time that a customer takes to scan a code and to pay. */
const PAYING_TIME = 5000

/**
 * `state` is missing while the code waits for payment. Once set it stays, so a code can't be paid
 * twice or after it lapsed.
 */
interface Code {
  order_id: number
  price: number
  since: number
  state?: 'paid' | 'lapsed'
}

const codes = perWorld(() => new Map<string, Code>())

/**
 * Refuses a missing or unknown title. A proof is demanded only for '银行转账'; '月结' passes without
 * one.
 */
function checkPayWay(pay_type?: string, pay_proof?: string[]) {
  const way = payWays.other_pay!.other_pay_set!.find(({ title }) => title === pay_type)
  if (!way) throw new Refusal('请选择支付方式')
  if (way.is_proof_required && !listOf(pay_proof).length) throw new Refusal('请上传支付凭证')
}

/** Creates and pays an order, or pays the one of an earlier attempt. */
interface Prepayment {
  order_id?: Id
  pre_pay_price: Money
  order_data: NewOrder & Required<Pick<NewOrder, 'equip_list'>>
  pay_type_val: number
  pay_type: string
  pay_proof?: string[]
}

/** Payments, including prepayments. */
export function paymentHandlers(world: World): Handlers {
  const payCodes = codes(world)

  // Callers check the amount first. A prepayment outside step 'gdzf' is only recorded. At that
  // step, a part payment leaves the order where it is, while DEBT lets it go on although
  // has_pay_price doesn't grow.
  function addPayment(order: Order, { user }: Member, price: number, pay_type: string, pay_proof: string[] = []) {
    const { payments } = detailsOf(world, order)
    payments.unshift({ pay_time: world.now(), pay_type, pay_price: price, pay_proof })
    if (pay_type === DEBT) Object.assign(order, { is_pay: 1, is_owed: true })
    else order.has_pay_price = roundToCents(order.has_pay_price + price)
    if (!atStep('gdzf')(order) || (dueOf(order) > 0 && pay_type !== DEBT)) return
    // Only payments by WeChat need no review.
    if (pay_type === '微信支付') advance(world, order)
    else {
      order.is_pay = 1
      submitStep(world, order, user)
    }
  }

  const pay: OrderAction<SentPayment> = {
    name: '登记支付',
    may: anybody,
    notifies: 'dispatcher',
    // A promised rest can still be paid after the payment step, but not while pay_shenhe is 1.
    isPossible: order => order.pay_shenhe !== 1 && (atStep('gdzf')(order) || (order.is_owed && dueOf(order) > 0)),
    // A price that isn't a number fails both comparisons, so it is refused as well.
    check({ price, pay_type, pay_type_val, pay_proof }, order) {
      // A free order is paid with 0.
      if (!(Number(price) > 0 || (Number(price) === 0 && dueOf(order) <= 0))) throw new Refusal('请输入支付金额')
      if (Number(price) > dueOf(order)) throw new Refusal('支付金额不得大于剩余需要支付金额')
      // Codes have no title in other_pay_set, so checkPayWay would refuse them.
      if (Number(pay_type_val) === 1) return
      checkPayWay(pay_type, pay_proof)
    },
    run(order, { price, pay_type, pay_proof }, member) {
      addPayment(order, member, Number(price), pay_type!, listOf(pay_proof) as string[])
      return `${pay_type} ${price} 元`
    },
  }

  /** Creates a payment code. The order's unpaid codes expire. */
  function codeFor(order: Order, price: number) {
    // `??=` keeps paid codes as they are, so at most one code per order is waiting.
    for (const code of payCodes.values()) if (code.order_id === order.id) code.state ??= 'lapsed'
    // Codes stay in the map after use, so its size grows with each new one and the number isn't
    // given twice.
    const pay_order_sn = `ZF${order.order_sn.slice(2)}${payCodes.size + 1}`
    payCodes.set(pay_order_sn, { order_id: order.id, price, since: Date.now() })
    return { url: `${FILES}pay/${pay_order_sn}`, pay_order_sn }
  }

  return {
    'api/set/merchant_set/get_mer_pay_data': () => payWays,
    'api/pay/pay/app_order_pay'(sent: SentPayment, member) {
      if (Number(sent.pay_type_val) !== 1) return runAction(world, pay, sent, member)
      // A free order needs no code.
      if (!Number(sent.price)) return runAction(world, pay, { ...sent, pay_type: '微信支付' }, member)
      // The same checks as for a direct payment, but without running the action, since nothing is
      // paid yet.
      const order = findOrder(world, member, sent.order_id)
      checkAllowed(pay, order, member)
      pay.check!(sent, order, member)
      return new Success('请客户扫码支付', codeFor(order, Number(sent.price)))
    },
    'api/pay/pre_pay/order_pre_price_pay'(sent: Prepayment, member) {
      const { order_id, order_data, pay_type, pay_type_val, pay_proof } = sent
      const amount = Number(sent.pre_pay_price)
      // Adds up whole cents, so that fractions can't spoil the comparison below: 3 days at 99.9
      // are 29970.
      const due = order_data.equip_list.reduce(
        (sum, { days, price }) => sum + Math.round(Number(price) * days * 100),
        0,
      )
      // These checks come before makeOrder, so that a refused payment doesn't leave a new order
      // behind.
      if (!amount || Math.round(amount * 100) !== due) throw new Refusal('预付金额与维修项目的收费标准不符')
      const isOnline = Number(pay_type_val) === 1
      if (!isOnline) checkPayWay(pay_type, pay_proof)
      const order = order_id ? findOrder(world, member, order_id) : makeOrder(world, order_data, member)
      if (order_id && order.has_pay_price) throw new Refusal('订单已支付')
      // The order may have been edited since the first attempt.
      Object.assign(order, valuesFrom(world, order_data), { pre_pay_price: amount })
      saveLines(world, order, order_data)
      // The caller needs order_id to ask for the status, and to try again without creating a
      // second order.
      if (isOnline) return new Success('请客户扫码支付', { ...codeFor(order, amount), order_id: order.id })
      addPayment(order, member, amount, pay_type, listOf(pay_proof) as string[])
      return new Success('支付成功')
    },
    'api/pay/pay/get_order_pay_status'(sent: { order_id: Id; pay_order_sn: string }, member) {
      const order = findOrder(world, member, sent.order_id)
      const code = payCodes.get(sent.pay_order_sn)
      // Also refuses an unknown number, for which `code` is undefined.
      if (code?.order_id !== order.id) throw new Refusal('收款码已失效')
      // The order may have been paid in another way meanwhile.
      if (code.price > dueOf(order)) code.state ??= 'lapsed'
      if (code.state === 'lapsed') throw new Refusal('收款码已失效')
      // With PAYING_TIME at 5000, a request after 4 seconds returns 0, and one after 6 seconds
      // records the payment and returns 1. Later requests find the state 'paid' and add nothing.
      if (!code.state && Date.now() - code.since > PAYING_TIME) {
        code.state = 'paid'
        addPayment(order, member, code.price, '微信支付')
        addEvent(world, order, { user: { ...member.user, name: order.custome_name ?? '客户' } }, '登记支付')
      }
      return { pay_status: code.state ? 1 : 0 }
    },
  }
}
