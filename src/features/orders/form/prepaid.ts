import type { ChosenMachine } from '@/api/endpoints/equipment'
import { isPart } from './lines'
import { sumOf } from './money'

/** An order that is paid on creation. Each machine costs an engineer's daily rate for some days. */
export interface PrepaidOrder {
  equip_list: { id: number; days: number; fee_title: string; price: string }[]
  gdlx_name?: string
  equip_name?: string
  repair_content?: string
  [fieldName: string]: unknown
}

/** Machines without a level or days are left out of the order. */
const isCharged = (line: ChosenMachine) => !isPart(line) && !!line.fee && Number(line.days) > 0

export const chargedItems = (lines: ChosenMachine[] = []): PrepaidOrder['equip_list'] =>
  lines
    .filter(isCharged)
    .map(({ id, fee, days }) => ({ id, days: Number(days), fee_title: fee!.title, price: String(fee!.content) }))

export const chargedNames = (lines: ChosenMachine[] = []) =>
  lines
    .filter(isCharged)
    .map(({ name }) => name)
    .join('、')

export const amountOf = (items: PrepaidOrder['equip_list']) =>
  Number(sumOf(items.map(({ price, days: num }) => ({ price, num }))))

export function prepaidError(items: PrepaidOrder['equip_list']) {
  if (!items.length) return '请完善维修项目信息！'
  return amountOf(items) > 0 ? undefined : '维修项目维修金额错误！'
}
