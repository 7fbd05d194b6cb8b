import type { Feature, LineString, Point as PointShape } from 'geojson'
import { MAP_CENTRE } from '@/api/config'
import { stored } from '@/api/stored'
import type { PinName } from './pins'

/** Something that lies somewhere, in GCJ02. The server sends nothing, an empty text or 0 where it knows no place. */
export interface Located {
  lat?: number | string | null
  lng?: number | string | null
}

export type Point = [lng: number, lat: number]

export interface Marker extends Located {
  /** What a tap tells; without it the tap is for what lies below. */
  key?: string
  /** Whatever else lies within reach of the finger is tapped first. */
  yields?: true
  pin: PinName
  /** Stands on the pin instead of its usual sign. */
  sign?: string
  label?: string
  /** A label that is shown from near by only, for markers that there are thousands of. */
  note?: string
}

export interface Line {
  points: Point[]
  color: string
  /** Shows the direction. */
  arrows: boolean
}

export function pointOf(place: Located): Point | undefined {
  const lng = Number(place.lng)
  const lat = Number(place.lat)
  return lng && lat && Math.abs(lng) <= 180 && Math.abs(lat) <= 90 ? [lng, lat] : undefined
}

export const pointsOf = (places: Located[]) => places.map(pointOf).filter(point => point !== undefined)

/** Where a map opens: the saved place, or the company's own. */
export function openingCentre(): Point {
  const [lng, lat] = MAP_CENTRE.split(',')
  return pointOf({ lng: stored.lng || lng, lat: stored.lat || lat })!
}

/** Some 20 kilometres. */
const NEAR = 0.2
const degreesBetween = (one: Point, other: Point) => Math.hypot(one[0] - other[0], one[1] - other[1])

/**
 * What a map shows first of many places: those around its middle, as one far away would make all others tiny. When none
 * is near, all.
 */
export function pointsNearby(places: Located[], middle = openingCentre()): Point[] {
  const points = pointsOf(places)
  const near = points.filter(point => degreesBetween(point, middle) < NEAR)
  return near.length ? near : points
}

/** A place and the nearest of others: a map that shows both is never empty. */
export function withNearest(place: Located, others: Located[]): Point[] {
  const middle = pointOf(place) ?? openingCentre()
  const [nearest] = pointsOf(others).sort((one, other) => degreesBetween(one, middle) - degreesBetween(other, middle))
  return nearest ? [middle, nearest] : [middle]
}

/**
 * The markers that have a place. Those on one and the same spot stand around it, so that each of them can be seen and
 * tapped from near by.
 */
export function markersToDraw(markers: Marker[]): Feature<PointShape>[] {
  const met = new Map<number, number>()
  const drawn: Feature<PointShape>[] = []
  for (const { lat, lng, ...properties } of markers) {
    const point = pointOf({ lat, lng })
    if (!point) continue
    // One number for each metre of land; texts would take five times as long.
    const spot = Math.round(point[0] * 1e5) * 1e8 + Math.round(point[1] * 1e5)
    const count = met.get(spot) ?? 0
    met.set(spot, count + 1)
    const coordinates = count ? pointBeside(point, count) : point
    drawn.push({ type: 'Feature', properties, geometry: { type: 'Point', coordinates } })
  }
  return drawn
}

/** A growing spiral with some 8 metres between its places. */
function pointBeside([lng, lat]: Point, count: number): Point {
  const distance = 0.00008 * Math.sqrt(count)
  return [lng + distance * Math.cos(count * 2.4), lat + distance * Math.sin(count * 2.4)]
}

export const linesToDraw = (lines: Line[]): Feature<LineString>[] =>
  lines.map(({ points, ...properties }) => ({
    type: 'Feature',
    properties,
    geometry: { type: 'LineString', coordinates: points },
  }))
