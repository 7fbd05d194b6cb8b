import type { Feature, LineString, Point as PointShape } from 'geojson'
import { MAP_CENTRE } from '../config'
import { stored } from '../stored'
import type { PinName } from './pins'

/** Something that lies somewhere, in GCJ02. The server sends nothing, an empty text or 0 where it knows no place. */
export interface Located {
  lat?: number | string | null
  lng?: number | string | null
}

export type Point = [lng: number, lat: number]

export interface Marker extends Located {
  /** What a tap tells. */
  key: string
  pin: PinName
  label?: string
}

export interface Line {
  points: Point[]
  color: string
  /** Shows the direction. */
  arrows?: boolean
}

export function pointOf({ lat, lng }: Located): Point | undefined {
  const point: Point = [Number(lng), Number(lat)]
  return point.every(Boolean) && Math.abs(point[0]) <= 180 && Math.abs(point[1]) <= 90 ? point : undefined
}

/** Where a map opens: the saved place, or the company's own. */
export function openingCentre(): Located {
  const [lng, lat] = MAP_CENTRE.split(',')
  return { lng: stored.lng || lng, lat: stored.lat || lat }
}

/** Some 8 metres, in degrees. */
const STEP = 0.00008

/**
 * The markers that have a place. Those on one and the same spot stand around it, so that each of them can be seen and
 * tapped from near by.
 */
export function markersToDraw(markers: Marker[]): Feature<PointShape>[] {
  const met = new Map<string, number>()
  return markers.flatMap(({ lat, lng, ...properties }) => {
    const point = pointOf({ lat, lng })
    if (!point) return []
    const spot = point.join()
    const count = met.get(spot) ?? 0
    met.set(spot, count + 1)
    const distance = STEP * Math.sqrt(count)
    const angle = count * 2.4
    const coordinates = [point[0] + distance * Math.cos(angle), point[1] + distance * Math.sin(angle)]
    return [{ type: 'Feature', properties, geometry: { type: 'Point', coordinates } }]
  })
}

export const linesToDraw = (lines: Line[]): Feature<LineString>[] =>
  lines.map(({ points, ...properties }) => ({
    type: 'Feature',
    properties,
    geometry: { type: 'LineString', coordinates: points },
  }))
