import type { Region } from '@/api/endpoints/order'
import { type Located, pointOf } from '@/ui/map/places'

/** Where somebody is to go: a region, the way to the door there, and the position as far as it is known. */
export interface Spot extends Located {
  address?: string
  detail?: string
}

export const textOf = ({ address, detail }: Spot) => (address ?? '') + (detail ?? '')

/** An address up to the number of its house. What follows is the way to a door in it. */
export const HOUSE = /^.*\w[号栋幢座]/

/** One of several buildings at a number. Shops and rooms have numbers, too. */
export const BUILDING = /号楼|[栋幢座]/

/** Whether a department or a machine says by itself where it is: 3楼 or A区 is only the way inside a house. */
export const isPlace = (spot: Spot) =>
  /[省县镇乡村路街巷弄]|\p{Script=Han}{2}[市区道]/u.test(textOf(spot)) || (!!spot.address && !!pointOf(spot))

/** Whether an address begins with that of a place. A number 12 is not where 128 begins. */
export const isAt = (text: string, place: string) =>
  text.startsWith(place) && !(/\d$/.test(place) && /^\d/.test(text.slice(place.length)))

/** 北京市 is a province and its only city. Counties that a province governs itself lie in no city. */
export const regionText = ({ province, city = '', district }: Region) =>
  [...new Set([province, /^县|直辖县/.test(city) ? '' : city, district])].join('')
