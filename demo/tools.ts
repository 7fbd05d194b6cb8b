import type { World } from './world.ts'

/** Keeps one state for each world; `make` creates it on first use. */
export function perWorld<State>(make: (world: World) => State): (world: World) => State {
  const states = new WeakMap<World, State>()
  return world => {
    if (!states.has(world)) states.set(world, make(world))
    return states.get(world)!
  }
}

/** Like `perWorld`, for rows that a newly registered company doesn't have. */
export const seededRows = <Row>(make: (world: World) => Row[]) =>
  perWorld(world => (world.settings.isNew ? [] : make(world)))

/** Seeded random numbers (mulberry32). */
export function randomFrom(seed: number) {
  return () => {
    seed = (seed + 0x6d2b79f5) | 0
    let t = Math.imul(seed ^ (seed >>> 15), 1 | seed)
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32
  }
}

const MINUTE = 60_000

/** Server times have no zone. Reading all as UTC keeps their differences right. */
const stamp = (time: string) => Date.parse(`${time.replace(' ', 'T')}Z`)

export const addMinutes = (time: string, minutes: number) =>
  new Date(stamp(time) + minutes * MINUTE).toISOString().slice(0, 19).replace('T', ' ')

export const minutesBetween = (from: string, to: string) => Math.round((stamp(to) - stamp(from)) / MINUTE)

/** Work from 8:00 to 18:00, in minutes. */
const [OPENS, WORKDAY, DAY] = [480, 600, 1440]

/** The working minutes from 1970 to a time. */
function workingMinutes(time: string) {
  const minutes = stamp(time) / MINUTE
  const today = Math.min(Math.max((minutes % DAY) - OPENS, 0), WORKDAY)
  return Math.floor(minutes / DAY) * WORKDAY + today
}

/** Adds working minutes to a time, skipping nights. */
export function addWorkingMinutes(time: string, minutes: number) {
  if (!minutes) return time
  const total = workingMinutes(time) + minutes
  return addMinutes('1970-01-01 00:00:00', Math.floor(total / WORKDAY) * DAY + OPENS + (total % WORKDAY))
}

export const workingMinutesBetween = (from: string, to: string) => workingMinutes(to) - workingMinutes(from)

/** The time between two moments, in words. */
export function durationText(from: string, to: string) {
  const minutes = Math.max(1, minutesBetween(from, to))
  const parts = [Math.floor(minutes / 1440), Math.floor(minutes / 60) % 24, minutes % 60]
  return parts.map((part, index) => (part ? `${part}${['天', '小时', '分钟'][index]}` : '')).join('')
}

/** Returns the id for a new row. */
export const nextId = (rows: { id: number }[]) => Math.max(0, ...rows.map(({ id }) => id)) + 1

/** Returns an unused code for a new row. */
export function freeCode<Row>(rows: Row[], name: keyof Row, prefix: string, first: number) {
  const taken = new Set(rows.map(row => row[name] as unknown))
  let number = first + rows.length
  while (taken.has(`${prefix}${number}`)) number++
  return `${prefix}${number}`
}

/** Removes rounding errors from sums. */
export const roundToCents = (sum: number) => Math.round(sum * 100) / 100

/** Compares as text, since bodies hold numbers and queries text. */
export const same = (one: unknown, other: unknown) => String(one) === String(other)

/** Reads a list that may also be joined text or a single value. */
export const listOf = (value: unknown): unknown[] =>
  Array.isArray(value) ? value : typeof value === 'string' ? value.split(',').filter(Boolean) : value ? [value] : []

/** One page of a list. */
export function pageOf<Row>(rows: Row[], { page = 1, pageSize = 10 }: { page?: number; pageSize?: number }): Row[] {
  const start = (Number(page) - 1) * Number(pageSize)
  return rows.slice(start, start + Number(pageSize))
}

export function groupBy<Row>(rows: Row[], key: (row: Row) => string): Map<string, Row[]> {
  const groups = new Map<string, Row[]>()
  for (const row of rows) {
    const name = key(row)
    const group = groups.get(name)
    if (group) group.push(row)
    else groups.set(name, [row])
  }
  return groups
}

interface Place {
  lat?: string
  lng?: string
}

const EARTH_RADIUS = 6371
const radians = (degrees: unknown) => (Number(degrees) * Math.PI) / 180

/** The straight-line distance, rounded to 0.1; undefined if a position is missing. */
export function kilometres(from: Place, to: Place): number | undefined {
  if (!from.lat || !to.lat) return undefined
  const [a, b] = [radians(from.lat), radians(to.lat)]
  const x = radians(Number(to.lng) - Number(from.lng)) * Math.cos((a + b) / 2)
  return Math.round(Math.hypot(x, b - a) * EARTH_RADIUS * 10) / 10
}
