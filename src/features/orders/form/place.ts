import type { Located } from '@/ui/map/places'

/** Where somebody is to go: a region, the way to the door there, and the position as far as it is known. */
export interface Spot extends Located {
  address?: string
  detail?: string
}

export const spotOf = ({ address, detail, lat, lng }: Spot): Spot => ({ address, detail: detail ?? '', lat, lng })

export const textOf = ({ address, detail }: Spot) => (address ?? '') + (detail ?? '')

/** The number of a house. A 2号楼, a 2号电梯 and the 302号 of a floor lie within one. */
const NUMBER = /^[^楼层栋]*?\d+号(?![楼栋门厅馆仓库机电梯])/
/** What names a house, or at least its street, where a door's description begins. */
const houses = [NUMBER, /^.*?(大厦|广场|小区|花园|商场|酒店|公寓)/, /^.*(路|街|巷|大道)/]
const houseIn = (detail: string) => houses.map(house => house.exec(detail)?.[0]).find(Boolean) ?? ''

/**
 * The way to the door of an address, if that is at this place; undefined where it is another one. A door that names no
 * house of its own, such as "3楼前台", is one of the house that stands there.
 */
export function doorAt(place: Spot, said: Spot): string | undefined {
  const { address, detail } = { address: place.address ?? '', detail: place.detail ?? '' }
  const text = textOf(said)
  if (!text.startsWith(address)) return undefined
  const door = text.slice(address.length)
  const [house, own] = [houseIn(detail), houseIn(door)]
  if (!own) return door ? house + door : detail
  // A place that is a whole region or street has room for each house.
  const isWide = !detail && !NUMBER.test(address)
  return isWide || own === house ? door : undefined
}
