import Big from 'big.js'
import type { Money, UsedEntitlement } from '@/api/endpoints/order_detail'
import { money } from '@/ui/money'
import type { ChosenCost } from './lines'

// An order's `total_price` is the sum of its lines, `order_all_price` its agreed total, `price` the amount to pay, and
// `cost_price` its discount; on lines, `cost_price` is the cost. Receipts and steps send the agreed total as `price`,
// quotes don't.

/** Calculates in decimals, so that 0.1 and 0.2 make 0.3. */
const big = (amount?: Money) => new Big(Number(amount) || 0)
const add = (amounts: Big[]) => amounts.reduce((sum, amount) => sum.plus(amount), big())

interface Priced {
  price?: Money
  num: number
}

/** The total of all lines. */
export const sumOf = (...lists: (Priced[] | undefined)[]) =>
  add(lists.flatMap((lines = []) => lines.map(({ price, num }) => big(price).times(big(num))))).toFixed(2)

interface ChargedLines {
  p_list?: Priced[]
  spare_list?: Priced[]
}

/** The total of an order: the saved one until the sum of its lines changes. */
export function totalOf(order: { total_price?: Money }, current: ChargedLines, loaded: ChargedLines) {
  const sum = sumOf(current.p_list, current.spare_list)
  return sum === sumOf(loaded.p_list, loaded.spare_list) ? money(order.total_price) : sum
}

export const subtract = (amount: Money, ...others: (Money | undefined)[]) =>
  big(amount)
    .minus(add(others.map(big)))
    .toFixed(2)

/** The order's discount, applied to `total`; 0 unless the order's price is below its total. */
export function discountOf(order: { price?: Money; total_price?: Money }, total: Money) {
  const [price, fullPrice] = [big(order.price), big(order.total_price)]
  const isDiscounted = price.gt(0) && price.lt(fullPrice)
  return isDiscounted ? big(total).times(fullPrice.minus(price)).div(fullPrice).toFixed(2) : money(0)
}

/** Whether this is a valid discount rate: 8.5 means that the customer pays 85%; 10 or none means no discount. */
export const isRate = (text: unknown) => Number(text || 10) >= 0 && Number(text || 10) <= 10
/** Returns the discount at this rate; 0 if the rate is invalid. */
export function amountOff(total: Money, rate: unknown) {
  const paidTenths = isRate(rate) ? Number(rate) || 10 : 10
  return big(total).times(big(10).minus(paidTenths)).div(10).toFixed(2)
}

/** The discount; 0 if it is negative or exceeds the total. */
export const validDiscount = (total: Money, discount?: Money) =>
  big(discount).lt(0) || big(discount).gt(big(total)) ? money(0) : money(discount)

export const countUnits = (lines: { num: number | string }[]) =>
  lines.reduce((count, { num }) => count + Number(num), 0)
const paidUnits = (id: number, entitlements: UsedEntitlement[]) =>
  countUnits(entitlements.filter(({ goods_id }) => goods_id === id))

/** The amount that entitlements pay. The first lines of a cost use them up. */
export function paidByEntitlements(costs: ChosenCost[] = [], entitlements: UsedEntitlement[] = []) {
  const paid = costs.map((cost, index) => {
    const earlier = costs.slice(0, index).filter(other => other.id === cost.id)
    const left = Math.max(0, paidUnits(cost.id, entitlements) - countUnits(earlier))
    return { price: cost.price, num: Math.min(left, cost.num) }
  })
  return sumOf(paid)
}

/** Checks a typed amount. An unchanged one is always valid. */
export function amountError(name: string, amount?: Money, saved?: Money) {
  const isAmount = /^\d+(\.\d*)?$/.test(String(amount ?? ''))
  const isUntouched = String(amount ?? '') === String(saved ?? '')
  return isAmount || isUntouched ? undefined : `请输入正确的${name}`
}

/** A typed amount, and the total that the user saw while typing. Once the total changes, the amount is ignored. */
export interface TypedAmount {
  amount: Money
  total: string
}

export const typedFor = (total: string, typed?: TypedAmount) => (typed?.total === total ? typed.amount : undefined)
