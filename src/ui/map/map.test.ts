import { expect, test } from 'vitest'
import type { TrackNode } from '@/api/endpoints/repair_man'
import { describeNode, drawTrack } from '@/features/team/track'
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
  const others = [{ lat: 22.9, lng: 113.4 }, { lat: '' }, { lat: '23.0', lng: '113.3' }]
  expect(withNearest(here, others)).toEqual([
    [113.3, 23.1],
    [113.3, 23],
  ])
  expect(withNearest(here, [])).toEqual([[113.3, 23.1]])
})

test('markers at the same point are drawn apart, others in place', () => {
  const at = (key: string, lat: string) => ({ key, lat, lng: '113.3', pin: 'engineer' as const })
  const drawn = markersToDraw([at('a', '23.1'), at('b', '23.1'), at('c', ''), at('d', '23.2')])
  expect(drawn.map(({ properties }) => properties!.key)).toEqual(['a', 'b', 'd'])
  const [a, b, d] = drawn.map(({ geometry }) => geometry.coordinates)
  expect([a, d]).toEqual([
    [113.3, 23.1],
    [113.3, 23.2],
  ])
  expect(b).not.toEqual(a)
})

const node = (is_stay: number, ...lats: number[]): TrackNode => ({
  node_time: '08:00',
  location: '',
  is_stay,
  node_total_hour: 0,
  node_total_minute: 5,
  ...(is_stay !== 2 && { guiji_list: lats.map(lat => ({ lat: String(lat), lng: '113.3' })) }),
})

test.each([
  ['a move and a stay', [node(0, 23.1, 23.2), node(1, 23.2)], ['#31c27c 23.1-23.2'], [23.1, 23.2]],
  [
    'a gap between places is closed',
    [node(0, 23.1, 23.2), node(2), node(0, 23.4, 23.5)],
    ['#31c27c 23.1-23.2', '#aa0000 23.2-23.4', '#31c27c 23.4-23.5'],
    [23.1, 23.5],
  ],
  ['two gaps in a row stay open', [node(1, 23.1), node(2), node(2), node(1, 23.2)], [], [23.1, 23.2]],
  ['gaps at the ends', [node(2), node(1, 23.1), node(2)], [], [23.1, 23.1]],
  ['no places at all', [node(2), node(0)], [], []],
])('a track: %s', (_, nodes, lines, ends) => {
  const drawn = drawTrack(nodes)
  expect(drawn.lines.map(({ color, points }) => `${color} ${points.map(([, lat]) => lat).join('-')}`)).toEqual(lines)
  expect(drawn.ends.map(({ lat }) => lat)).toEqual(ends)
})

test('the first row of a timeline is always called the start', () =>
  expect([node(2), node(0, 23.1), node(1, 23.1), node(2)].map(describeNode)).toEqual([
    '出发',
    '移动0小时5分钟',
    '停留0小时5分钟',
    '离线',
  ]))

test.each([
  [0.000906, 100],
  [0.000907, 101],
])('%s degrees to the north are %i whole metres', (north, metres) => {
  expect(metresBetween({ lat: 23.1, lng: '113.3' }, { lat: String(23.1 + north), lng: 113.3 })).toBe(metres)
  expect(metresBetween({ lat: 23.1, lng: 113.3 }, { lat: '', lng: '' })).toBeUndefined()
})
