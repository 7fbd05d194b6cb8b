/*
 * Makes up an engineer's track of a day from a fixed timetable and the customers of the same
 * network. `trackOf` turns the timetable into nodes, appends one for positions reported that day,
 * cuts the list to the asked times, and sums distance and stays from what is left. The account's
 * id and the day of the month choose the stops, so repeated calls agree. `trackDays` uses the same
 * `hasWorked` test that decides whether the timetable applies.
 */
import type { TrackNode } from '../../src/api/endpoints/repair_man'
import { firstCustomers } from '../company.ts'
import type { Account } from '../people.ts'
import { kilometres, minutesBetween } from '../tools.ts'

type Point = { lat: string; lng: string }

/** A working day: start, 0 moving, 1 staying or 2 offline, and duration. */
const workday: [start: string, is_stay: 0 | 1 | 2, minutes: number][] = [
  ['08:10', 0, 35],
  ['08:45', 1, 130],
  ['10:55', 2, 25],
  ['11:20', 0, 40],
  ['12:00', 1, 165],
  ['14:45', 0, 30],
  ['15:15', 1, 95],
]

const hasWorked = ({ lat }: Account, date: string) => !!lat && new Date(date).getUTCDay() !== 0

/** A route that goes north or south first, then east or west. */
function drive(from: Point, to: Point): Point[] {
  // Steps 0 to 6 move the latitude, steps 6 to 12 the longitude: at step 3 the latitude is halfway
  // and the longitude still at its start.
  const part = (a: string, b: string, share: number) => (Number(a) + (Number(b) - Number(a)) * share).toFixed(6)
  return Array.from({ length: 13 }, (_, step) => ({
    lat: part(from.lat, to.lat, Math.min(step / 6, 1)),
    lng: part(from.lng, to.lng, Math.max(step / 6 - 1, 0)),
  }))
}

/**
 * Returns an engineer's track of one day, or between two of its times, up to `now`. A day's track is always the same.
 */
export function trackOf(account: Account, now: string, start: string, end = `${start} 23:59`) {
  const date = start.slice(0, 10)
  const seed = account.user.id * 5 + Number(date.slice(8))
  const nearby = firstCustomers.filter(({ network_id }) => network_id === account.user.network_id)
  let stopIndex = 0
  const stop = () => nearby[(seed + stopIndex) % nearby.length]

  // Compared as text. At 09:15 on that day, 08:10 and 08:45 have begun, and the stay from 08:45
  // lasts 30 of its 130 minutes so far.
  const begun = workday.filter(([time]) => `${date} ${time}` < now)
  const nodes = (hasWorked(account, date) ? begun : []).map(([node_time, is_stay, planned]): TrackNode => {
    const minutes = Math.min(planned, minutesBetween(`${date} ${node_time}:00`, now))
    const from = stop()
    // Only a drive moves on to the next stop, so a stay or an offline stretch keeps the place
    // where the last drive ended.
    if (!is_stay) stopIndex++
    const { address, detail, lat, lng } = stop()
    const points = [drive(from, stop()), [{ lat, lng }], undefined][is_stay]
    return {
      node_time,
      is_stay,
      location: address + detail,
      node_total_hour: Math.floor(minutes / 60),
      node_total_minute: minutes % 60,
      ...(points && { guiji_list: points }),
    }
  })
  const reported = account.reportedPositions.filter(({ time }) => time.startsWith(date))
  if (reported.length)
    nodes.push({
      node_time: reported[0].time.slice(11, 16),
      is_stay: 0,
      location: reported.at(-1)!.address ?? '',
      node_total_hour: 0,
      node_total_minute: 0,
      guiji_list: reported.map(({ lat, lng }) => ({ lat, lng })),
    })

  // A bare date as `start` sorts before all times of that day; the default `end` relies on such a
  // date.
  const node_list = nodes.filter(({ node_time }) => `${date} ${node_time}` >= start && `${date} ${node_time}` <= end)
  const points = node_list.flatMap(({ guiji_list }) => guiji_list ?? []) as Point[]
  const distance = points.reduce(
    (sum, point, index) => sum + (kilometres(points[Math.max(index - 1, 0)], point) ?? 0),
    0,
  )
  // A full day gives 130 + 165 + 95 = 390 minutes, so 6 hours and 30 minutes.
  const stayed = node_list
    .filter(({ is_stay }) => is_stay === 1)
    .reduce((sum, { node_total_hour, node_total_minute }) => sum + node_total_hour * 60 + node_total_minute, 0)
  return {
    total_distance: distance.toFixed(1),
    total_hour: Math.floor(stayed / 60),
    total_minute: stayed % 60,
    node_list,
  }
}

/** The days on which an engineer was on the road. `month`: 2026-1 or 2026-01. */
export function trackDays(account: Account, month: string, today: string): string[] {
  const [year, number] = month.split('-').map(Number)
  // Day 0 of the following month is the last day of this one: 2026 and 2 give 28 days.
  return Array.from({ length: new Date(year, number, 0).getDate() }, (_, index) =>
    [year, number, index + 1].map(part => String(part).padStart(2, '0')).join('-'),
  ).filter(date => date <= today && hasWorked(account, date))
}
