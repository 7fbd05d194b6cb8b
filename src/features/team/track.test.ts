/*
 * Runs drawTrack and describeNode on small hand-made nodes. The cases cover when an offline gap is
 * bridged and which places get the end markers.
 */
import { expect, test } from 'vitest'
import type { TrackNode } from '@/api/endpoints/repair_man'
import { describeNode, drawTrack } from './track'

/**
 * Only the latitude varies, so it identifies a point in the results. A node with is_stay 2 has no
 * guiji_list at all, which is what drawTrack takes for a gap; an empty list is not one.
 */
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
  // Points are longitude first, so the second element is compared.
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
