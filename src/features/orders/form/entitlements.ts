import type { OfferedEntitlement } from '@/api/endpoints/order_detail'
import type { ChosenCost } from './lines'

/** An entitlement and how many units of its cost it pays for. */
export type ChosenEntitlement = OfferedEntitlement & { selectNum: number }

/** Whether both are the same entitlement: for the same cost, and bought with the same shop order. */
const isSame = (one: OfferedEntitlement, other: OfferedEntitlement) =>
  one.goods_id === other.goods_id && one.malls_order_id === other.malls_order_id

/** How many units an entitlement pays for. */
export const unitsOf = (chosen: ChosenEntitlement[], entitlement: OfferedEntitlement) =>
  chosen.find(one => isSame(one, entitlement))?.selectNum ?? 0

export const costOf = (costs: ChosenCost[], { goods_id }: OfferedEntitlement) => costs.find(({ id }) => id === goods_id)

/** Returns why an entitlement can't pay for another unit, if so. */
export function limitError(entitlement: OfferedEntitlement, chosen: ChosenEntitlement[], costs: ChosenCost[]) {
  const [units, costUnits] = [unitsOf(chosen, entitlement), costOf(costs, entitlement)?.num ?? 0]
  if (units >= costUnits) return '选择的权益数量超出使用数量!'
  if (units >= entitlement.num) return '选择的权益数量已达最大可使用次数!'
  const forSameCost = chosen.filter(({ goods_id }) => goods_id === entitlement.goods_id)
  return forSameCost.reduce((sum, { selectNum }) => sum + selectNum, 0) >= costUnits ? '已选择最大使用数量' : undefined
}

/** Sets how many units this entitlement pays for. */
export function withUnits(
  chosen: ChosenEntitlement[],
  entitlement: OfferedEntitlement,
  selectNum: number,
): ChosenEntitlement[] {
  if (!selectNum) return chosen.filter(one => !isSame(one, entitlement))
  if (!unitsOf(chosen, entitlement)) return [...chosen, { ...entitlement, selectNum }]
  return chosen.map(one => (isSame(one, entitlement) ? { ...one, selectNum } : one))
}
