import type { OfferedRight } from '@/api/endpoints/order_detail'
import { type ChosenCost, costId } from './lines'

/** A right and how many units of its cost it pays for. */
export type ChosenRight = OfferedRight & { selectNum: number }

/** One right pays for one cost; it was bought with one order of the shop. */
const isSame = (one: OfferedRight, other: OfferedRight) =>
  one.goods_id === other.goods_id && one.malls_order_id === other.malls_order_id

export const unitsOf = (chosen: ChosenRight[], right: OfferedRight) =>
  chosen.find(one => isSame(one, right))?.selectNum ?? 0

export const costOf = (costs: ChosenCost[], { goods_id }: OfferedRight) => costs.find(cost => costId(cost) === goods_id)

/** Why a right cannot pay for one unit more. */
export function limitOf(right: OfferedRight, chosen: ChosenRight[], costs: ChosenCost[]) {
  const [units, most] = [unitsOf(chosen, right), costOf(costs, right)?.num ?? 0]
  if (units >= most) return '选择的权益数量超出使用数量!'
  if (units >= right.num) return '选择的权益数量已达最大可使用次数!'
  const all = chosen.filter(({ goods_id }) => goods_id === right.goods_id)
  return all.reduce((sum, { selectNum }) => sum + selectNum, 0) >= most ? '已选择最大使用数量' : undefined
}

/** The rights with so many units of this one. */
export function withUnits(chosen: ChosenRight[], right: OfferedRight, selectNum: number): ChosenRight[] {
  if (!selectNum) return chosen.filter(one => !isSame(one, right))
  if (!unitsOf(chosen, right)) return [...chosen, { ...right, selectNum }]
  return chosen.map(one => (isSame(one, right) ? { ...one, selectNum } : one))
}
