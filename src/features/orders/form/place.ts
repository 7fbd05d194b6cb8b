import type { Region } from '@/api/endpoints/order'
import type { Located } from '@/ui/map/places'

/** Where somebody is to go: a region, the way to the door there, and the position as far as it is known. */
export interface Spot extends Located {
  address?: string
  detail?: string
}

export const spotOf = ({ address, detail, lat, lng }: Spot): Spot => ({ address, detail: detail ?? '', lat, lng })

export const textOf = ({ address, detail }: Spot) => (address ?? '') + (detail ?? '')

/** 北京市 is a province and its only city. Counties that a province governs itself lie in no city. */
export const regionText = ({ province, city = '', district }: Region) =>
  [...new Set([province, /^县|直辖县/.test(city) ? '' : city, district])].join('')

/** A house by its number. A 2号楼, a 2号电梯 and the 302号 of a floor lie within one. */
const NUMBER = /^[^楼层栋]*?\d+号(?![楼栋门厅馆仓库机电梯])/
/** A house by its name. What stands on a floor is no house. */
const NAME =
  /^[^楼层栋]*?(大厦|大楼|广场|小区|花园|商场|商城|酒店|宾馆|公寓|医院|[中小大]学|学校|学院|幼儿园|(工业|科技|产业)园|车站|客运站|机场)/
const STREET = /^.*(路|街|巷|大道)/

/** What names a house, or at least its street, where a door's description begins. */
function houseIn(door: string) {
  // Many leave out the sign behind the number.
  const text = door.replace(/([路街巷道]\d+)(?=\s|$)/, '$1号')
  const number = NUMBER.exec(text)?.[0] ?? ''
  const name = NAME.exec(text.slice(number.length))?.[0] ?? ''
  return { number: number || name ? number : (STREET.exec(text)?.[0] ?? ''), name }
}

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
  if (!own.number && !own.name) return door ? house.number + house.name + door : detail
  // A place that is a whole region or street has room for each house.
  const isWide = !detail && !NUMBER.test(address)
  const isSame = house.number && own.number ? house.number === own.number : !!own.name && house.name === own.name
  return isWide || isSame ? door : undefined
}
