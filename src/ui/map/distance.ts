/*
 * Computes the distance between two places along the earth's surface and words it for display.
 */
import { type Located, pointOf } from './places'

/**
 * In kilometres, hence the result of the formula too.
 */
const EARTH_RADIUS = 6378.137

const radians = (degrees: number) => (degrees * Math.PI) / 180

/** Returns the distance between two places in whole metres; undefined if one is unknown. */
export function metresBetween(start: Located, end: Located): number | undefined {
  const [startPoint, endPoint] = [pointOf(start), pointOf(end)]
  if (!startPoint || !endPoint) return undefined
  const [lng1, lat1, lng2, lat2] = [...startPoint, ...endPoint].map(radians) as [number, number, number, number]
  // The haversine formula.
  const haversine = (a: number, b: number) => Math.sin((a - b) / 2) ** 2
  const kilometres =
    2 *
    EARTH_RADIUS *
    Math.asin(Math.sqrt(haversine(lat1, lat2) + Math.cos(lat1) * Math.cos(lat2) * haversine(lng1, lng2)))
  // Rounds to tenths of a metre before cutting off the rest: 0.99996 km becomes 10000 tenths and
  // so 1000 metres, not 999.
  return Math.floor(Math.round(kilometres * 10_000) / 10)
}

/**
 * Zero metres is a known distance; only undefined counts as unknown.
 */
export const distanceText = (metres?: number) => (metres === undefined ? '未知' : `${metres}米`)
