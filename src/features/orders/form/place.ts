import type { Region } from '@/api/endpoints/order'
import { type Located, pointOf } from '@/ui/map/places'

/** An address: a region, the street and door in it, and the position if known. */
export interface Spot extends Located {
  address?: string
  detail?: string
}

/**
 * Matches the region at the beginning of an address; `city`: its province and cities. The 市 of 超市 and 农贸市场 is no city.
 */
const REGION =
  /^(?<city>(?:\p{Script=Han}{2,3}省|\p{Script=Han}{2,13}自治[区州县]|(?:(?!超市)\p{Script=Han}){2,4}?市(?!场))*)(?:\p{Script=Han}{1,4}?[区县])?/u

export const regionOf = (text = '') => REGION.exec(text)![0]

/** Returns region, street and door as one text. If both fields contain the region, it appears once. */
export function fullAddress({ address = '', detail = '' }: Spot) {
  const region = regionOf(detail)
  return address + (address.endsWith(region) ? detail.slice(region.length) : detail)
}

/**
 * Returns an address up to the house number or the floor, whichever comes first. 2号路 is a road and 3号线 a metro line, not
 * a house.
 */
export const houseOf = (text: string) =>
  /^.*?(?:\w[号栋幢座弄](?![路线])|(?<=[^\dB负])(?=[B负]?\d+[楼层]))/.exec(text)?.[0] ?? text

/** Returns an address for comparing: without full-width characters and spaces, except for the one in 建国路88 1203. */
const normalize = (text: string) => text.normalize('NFKC').replace(/(?<!\d)\s+|\s+(?![\d\s])/g, '')

/**
 * Whether an address can be found on a map: it has a city, a street with a number, or a position. A floor or a shop's
 * name isn't enough.
 */
export const isLocatable = (spot: Spot) =>
  !!REGION.exec(fullAddress(spot))!.groups!.city ||
  /(?:路|大道|大街)[东南西北中]?\d/.test(normalize(fullAddress(spot))) ||
  (!!spot.address && !!pointOf(spot))

/** Returns a region without the suffixes that people leave out: 北京朝阳区 is 北京市朝阳区. The last one stays. */
const withoutSuffixes = (region: string) => region.replace(/[省市](?=.)/g, '')

/** Whether a region contains the name of another. 大连市中山区 doesn't contain 中山市. */
const hasRegion = (region: string, other: string) =>
  region.includes(other) || withoutSuffixes(region).includes(withoutSuffixes(other))

/** Whether an address begins with that of a place. Either may lack province and city. */
export function isAddressAt(text: string, other: string) {
  const [address, place] = [normalize(text), normalize(other)]
  const [region, placeRegion] = [regionOf(address), regionOf(place)]
  if (!hasRegion(region, placeRegion) && !hasRegion(placeRegion, region)) return false
  const start = place.slice(placeRegion.length)
  // In 东莞市碧桂园东区, the estate 碧桂园 reads like a part of the region.
  const afterRegion = address.slice(Math.min(region.length, address.indexOf(start)))
  // 体育东路128 does not begin with 体育东路12.
  return afterRegion.startsWith(start) && !(/\d$/.test(start) && /^\d/.test(afterRegion.slice(start.length)))
}

/** Whether an address is in the same house as another. A region is no house. */
export function isInHouse(address: string, other: string) {
  const house = houseOf(normalize(other))
  return house !== regionOf(house) && isAddressAt(address, house)
}

/**
 * Joins the parts of a region. 北京市 is both province and city, but appears once. Counties governed by a province have no
 * city.
 */
export const regionText = ({ province, city = '', district }: Region) =>
  [...new Set([province, /^县|直辖县/.test(city) ? '' : city, district])].join('')
