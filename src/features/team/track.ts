import type { TrackNode } from '@/api/endpoints/repair_man'
import { is } from '@/api/flags'
import { type Line, type Marker, type Point, pointsOf } from '@/ui/map/places'

/** The day (YYYY-MM-DD) and the times (HH:MM) between which an engineer's track is shown. */
export interface TrackRange {
  init_Date: string
  time_data_o: string
  time_data_t: string
}

/**
 * Returns the lines of an engineer's track, with markers for its start and end. While the phone was offline, a straight
 * line joins the places before and after.
 */
export function drawTrack(nodes: TrackNode[] = []): { points: Point[]; lines: Line[]; ends: Marker[] } {
  const paths = nodes.map(({ guiji_list }) => pointsOf(guiji_list ?? []))
  const lines = nodes.flatMap(({ guiji_list }, index): Line[] => {
    if (guiji_list) return [{ points: paths[index]!, color: '#31c27c', arrows: true }]
    const from = paths[index - 1]?.at(-1)
    const to = paths[index + 1]?.[0]
    return from && to ? [{ points: [from, to], color: '#aa0000', arrows: false }] : []
  })
  const points = paths.flat()
  const markerAt = (pin: 'start' | 'end', [lng, lat]: Point) => ({ pin, lng, lat })
  return {
    points,
    // A line needs two points; a stay has only one.
    lines: lines.filter(({ points }) => points.length > 1),
    ends: points.length ? [markerAt('start', points[0]!), markerAt('end', points.at(-1)!)] : [],
  }
}

export function describeNode({ is_stay, node_total_hour, node_total_minute }: TrackNode, index: number) {
  if (index === 0) return '出发'
  if (is(is_stay, 2)) return '离线'
  return `${is(is_stay, 1) ? '停留' : '移动'}${node_total_hour ?? 0}小时${node_total_minute ?? 0}分钟`
}
