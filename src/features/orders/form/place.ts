import type { Region } from '@/api/endpoints/order'
import { type Located, pointOf } from '@/ui/map/places'

/** The address of an order: a region, the street and door in it, and the position if known. */
export interface Spot extends Located {
  address?: string
  detail?: string
}

/** The region at the beginning of an address; `city`: its province and cities. 超市 and 农贸市场 are no cities. */
const REGION =
  /^(?<city>(?:\p{Script=Han}{2,3}省|\p{Script=Han}{2,13}自治[区州县]|(?:(?!超市)\p{Script=Han}){2,4}?市(?!场))*)(?:\p{Script=Han}{1,4}?[区县])?/u

export const regionOf = (text = '') => REGION.exec(text)![0]

/** The whole address. Some customers have the region in both of its fields. */
export function textOf({ address = '', detail = '' }: Spot) {
  const region = regionOf(detail)
  return address + (address.endsWith(region) ? detail.slice(region.length) : detail)
}

/** An address up to its first number, that of the house. 2号路 and 3号线 are no houses. */
export const houseOf = (text: string) => /^.*?\w[号栋幢座弄](?![路线])/.exec(text)?.[0] ?? text

/** Whether a department or a machine has an address of its own, with a city, a numbered street or a pin. */
export const isPlace = (spot: Spot) =>
  !!REGION.exec(textOf(spot))!.groups!.city ||
  /(?:路|大道|大街)[东南西北中]?\d/.test(textOf(spot)) ||
  (!!spot.address && !!pointOf(spot))

/** Whether an address begins with that of a place. Either may leave out province and city. */
export function isAt(text: string, place: string) {
  const [own, other] = [regionOf(text), regionOf(place)]
  if (!own.includes(other) && !other.includes(own)) return false
  const start = place.slice(other.length)
  // 碧桂园 is the beginning of 东莞市碧桂园东区, all of which reads like a region.
  const rest = text.slice(Math.min(own.length, text.indexOf(start)))
  // 体育东路128 does not begin with 体育东路12.
  return rest.startsWith(start) && !(/\d$/.test(start) && /^\d/.test(rest.slice(start.length)))
}

/** 北京市 is both province and city, but named once. Counties governed by a province have no city. */
export const regionText = ({ province, city = '', district }: Region) =>
  [...new Set([province, /^县|直辖县/.test(city) ? '' : city, district])].join('')
