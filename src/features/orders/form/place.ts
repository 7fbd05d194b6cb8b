import type { Located } from '@/ui/map/places'

/** Where somebody is to go: a region, the way to the door there, and the position as far as it is known. */
export interface Spot extends Located {
  address?: string
  detail?: string
}

export const spotOf = ({ address, detail, lat, lng }: Spot): Spot => ({ address, detail, lat, lng })

/** What names a house, at the beginning of the way to a door. A 2号楼, a 2号电梯 and the 302号 of a floor lie within one. */
const houses = [
  /^[^楼层栋]*?\d+号(?![楼栋门厅馆仓库机电梯])/,
  /^.*?(大厦|广场|小区|花园|商场|酒店|公寓)/,
  /^.*(路|街|巷|大道)/,
]
const houseIn = (detail: string) => houses.map(house => house.exec(detail)?.[0]).find(Boolean) ?? ''

/**
 * The way to the door of an address, if that is at this place; undefined where it is another one. A door that names no
 * house of its own, such as "3楼前台", is one of the house that stands there.
 */
export function doorAt({ address = '', detail = '' }: Spot, said: Spot): string | undefined {
  const text = (said.address ?? '') + (said.detail ?? '')
  if (!text.startsWith(address)) return undefined
  const door = text.slice(address.length)
  const [house, own] = [houseIn(detail), houseIn(door)]
  if (!own) return door ? house + door : detail
  return !house || own === house ? door : undefined
}
