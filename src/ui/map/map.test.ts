/*
 * Checks how positions from the server become map points: parsing, the points shown first, the
 * spreading of overlapping markers, and distances. Positions arrive as text or numbers, while
 * points hold the longitude first.
 */
import { expect, test } from 'vitest'
import { markersToDraw, pointOf, withNearest } from './places'
import { metresBetween } from './distance'

test.each([
  [{ lat: '23.1', lng: 113.3 }, [113.3, 23.1]],
  [{ lat: '', lng: '113.3' }, undefined],
  [{ lat: 0, lng: 0 }, undefined],
  [{ lat: '23.1', lng: '未知' }, undefined],
  [{ lat: null }, undefined],
  // Swapped: no such latitude.
  [{ lat: 113.3, lng: 23.1 }, undefined],
])('%o is the point %o', (place, point) => expect(pointOf(place)).toEqual(point))

test('a map around a place also shows the nearest other place', () => {
  const here = { lat: 23.1, lng: 113.3 }
  // Nearness is measured in degrees: the first place is about 0.22 away and the last 0.1. The one
  // without a position is dropped before sorting.
  const others = [{ lat: 22.9, lng: 113.4 }, { lat: '' }, { lat: '23.0', lng: '113.3' }]
  expect(withNearest(here, others)).toEqual([
    [113.3, 23.1],
    [113.3, 23],
  ])
  expect(withNearest(here, [])).toEqual([[113.3, 23.1]])
})

test('markers at the same point are drawn apart, others in place', () => {
  const at = (key: string, lat: string) => ({ key, lat, lng: '113.3', pin: 'engineer' as const })
  // The second marker on a spot moves by 0.00008 degrees, to about 113.29994, 23.10005. Marker c
  // has no position and is left out.
  const drawn = markersToDraw([at('a', '23.1'), at('b', '23.1'), at('c', ''), at('d', '23.2')])
  expect(drawn.map(({ properties }) => properties!.key)).toEqual(['a', 'b', 'd'])
  const [a, b, d] = drawn.map(({ geometry }) => geometry.coordinates)
  expect([a, d]).toEqual([
    [113.3, 23.1],
    [113.3, 23.2],
  ])
  expect(b).not.toEqual(a)
})

test.each([
  [0.000906, 100],
  [0.000907, 101],
])('%s degrees to the north are %i whole metres', (north, metres) => {
  expect(metresBetween({ lat: 23.1, lng: '113.3' }, { lat: String(23.1 + north), lng: 113.3 })).toBe(metres)
  expect(metresBetween({ lat: 23.1, lng: 113.3 }, { lat: '', lng: '' })).toBeUndefined()
})
