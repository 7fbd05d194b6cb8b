import type { Region } from '@/api/endpoints/order'
import type { Located } from '@/ui/map/places'

/** Where somebody is to go: a region, the way to the door there, and the position as far as it is known. */
export interface Spot extends Located {
  address?: string
  detail?: string
}

export const textOf = ({ address, detail }: Spot) => (address ?? '') + (detail ?? '')

/** An address up to the number of its house. What follows is the way to a door in it. */
export const HOUSE = /^.*\w[号栋幢座]/

/** Whether an address begins with that of a place. A number 12 is not where 128 begins. */
export const isAt = (text: string, place: string) =>
  text.startsWith(place) && !(/\d$/.test(place) && /^\d/.test(text.slice(place.length)))

/** 北京市 is a province and its only city. Counties that a province governs itself lie in no city. */
export const regionText = ({ province, city = '', district }: Region) =>
  [...new Set([province, /^县|直辖县/.test(city) ? '' : city, district])].join('')
