import type { OfferedEntitlement } from '@/api/endpoints/order_detail'
import type { ChosenCost } from './lines'

/** An entitlement and how many units of its cost it pays for. */
export type ChosenEntitlement = OfferedEntitlement & { selectNum: number }

/** Identified by its cost and the shop order that it was bought with. */
const isSame = (one: OfferedEntitlement, other: OfferedEntitlement) =>
  one.goods_id === other.goods_id && one.malls_order_id === other.malls_order_id

export const unitsOf = (chosen: ChosenEntitlement[], entitlement: OfferedEntitlement) =>
  chosen.find(one => isSame(one, entitlement))?.selectNum ?? 0

export const costOf = (costs: ChosenCost[], { goods_id }: OfferedEntitlement) => costs.find(({ id }) => id === goods_id)

/** Why an entitlement can't pay for another unit. */
export function limitError(entitlement: OfferedEntitlement, chosen: ChosenEntitlement[], costs: ChosenCost[]) {
  const [units, most] = [unitsOf(chosen, entitlement), costOf(costs, entitlement)?.num ?? 0]
  if (units >= most) return '选择的权益数量超出使用数量!'
  if (units >= entitlement.num) return '选择的权益数量已达最大可使用次数!'
  const all = chosen.filter(({ goods_id }) => goods_id === entitlement.goods_id)
  return all.reduce((sum, { selectNum }) => sum + selectNum, 0) >= most ? '已选择最大使用数量' : undefined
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
