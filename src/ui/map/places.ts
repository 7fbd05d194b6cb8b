import type { Feature, LineString, Point as PointShape } from 'geojson'
import { MAP_CENTRE } from '@/api/config'
import { stored } from '@/api/stored'
import type { PinName } from './pins'

/** Something with a position, in GCJ02. If the server knows none, it sends nothing, an empty text or 0. */
export interface Located {
  lat?: number | string | null
  lng?: number | string | null
}

export type Point = [lng: number, lat: number]

export interface Marker extends Located {
  /** The key that a tap emits. Without one, taps go to what is below. */
  key?: string
  /** Any other marker within reach of the finger is tapped first. */
  yields?: true
  pin: PinName
  /** Replaces the pin's usual character. */
  sign?: string
  label?: string
  /** A label that only appears close up, for maps with thousands of markers. */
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

/** Returns where a map opens: the saved position, or the default. */
export function openingCentre(): Point {
  const [lng, lat] = MAP_CENTRE.split(',')
  return pointOf({ lng: stored.lng || lng, lat: stored.lat || lat })!
}

/** A distance in degrees: about 20 kilometres. */
const NEAR = 0.2
const degreesBetween = (a: Point, b: Point) => Math.hypot(a[0] - b[0], a[1] - b[1])

/**
 * Returns the places that a map shows first: those near its middle, as a distant one would make all others tiny. If
 * none is near, all.
 */
export function pointsNearby(places: Located[], middle = openingCentre()): Point[] {
  const points = pointsOf(places)
  const nearPoints = points.filter(point => degreesBetween(point, middle) < NEAR)
  return nearPoints.length ? nearPoints : points
}

/** Returns a place and the nearest of the others, so that the map is never empty. */
export function withNearest(place: Located, others: Located[]): Point[] {
  const middle = pointOf(place) ?? openingCentre()
  const [nearest] = pointsOf(others).sort((a, b) => degreesBetween(a, middle) - degreesBetween(b, middle))
  return nearest ? [middle, nearest] : [middle]
}

/**
 * Returns the markers with a position. Several on the same spot are spread around it, so that each can be seen and
 * tapped close up.
 */
export function markersToDraw(markers: Marker[]): Feature<PointShape>[] {
  const counts = new Map<number, number>()
  const drawn: Feature<PointShape>[] = []
  for (const { lat, lng, ...properties } of markers) {
    const point = pointOf({ lat, lng })
    if (!point) continue
    // A number for each square metre; texts would take five times as long.
    const spot = Math.round(point[0] * 1e5) * 1e8 + Math.round(point[1] * 1e5)
    const count = counts.get(spot) ?? 0
    counts.set(spot, count + 1)
    const coordinates = count ? pointBeside(point, count) : point
    drawn.push({ type: 'Feature', properties, geometry: { type: 'Point', coordinates } })
  }
  return drawn
}

/** The golden angle in radians, which spreads any number of points evenly. */
const GOLDEN_ANGLE = 2.4

/** Returns a point on a spiral, 8 metres from the others. */
function pointBeside([lng, lat]: Point, count: number): Point {
  const distance = 0.00008 * Math.sqrt(count)
  const angle = count * GOLDEN_ANGLE
  return [lng + distance * Math.cos(angle), lat + distance * Math.sin(angle)]
}

export const linesToDraw = (lines: Line[]): Feature<LineString>[] =>
  lines.map(({ points, ...properties }) => ({
    type: 'Feature',
    properties,
    geometry: { type: 'LineString', coordinates: points },
  }))
