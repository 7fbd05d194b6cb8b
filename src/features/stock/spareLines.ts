import type { Id } from '@/api/id'
import { addUp, count } from './lines'

/** Whether a serial number is made of digits and letters only. */
export const isAlphanumeric = (text: string) => /^[a-z\d]+$/i.test(text)

/** The values of a chosen spare part that merging needs. */
interface MergeableLine {
  spare_id?: Id
  id?: Id
  num?: unknown
  recycle_num?: unknown
  serial_arr?: unknown[]
  equip_id?: unknown
  equip_ids?: unknown
}

/** The machine that a line is meant for, in a form that can be compared. */
function machineOf(line: MergeableLine) {
  if ('equip_id' in line) return line.equip_id
  return Array.isArray(line.equip_ids) ? JSON.stringify(line.equip_ids) : line.equip_ids || undefined
}

/** Merges lines of the same spare part, ordered by its id. If their machines differ, the merged line has none. */
export function mergeDuplicates<Line extends MergeableLine>(lines: Line[]): Line[] {
  const merged: Record<string, Line> = {}
  const firsts: Record<string, Line> = {}
  for (const line of lines) {
    const key = String(line.spare_id || line.id)
    const sum = merged[key]
    if (!sum) {
      firsts[key] = line
      merged[key] = { ...line, num: count(line.num), serial_arr: [...(line.serial_arr ?? [])] }
      continue
    }
    sum.num = addUp(sum.num, line.num)
    sum.recycle_num = addUp(sum.recycle_num, line.recycle_num)
    sum.serial_arr!.push(...(line.serial_arr ?? []))
    if (machineOf(line) !== machineOf(firsts[key]!)) {
      if ('equip_id' in sum) sum.equip_id = ''
      if ('equip_ids' in sum) sum.equip_ids = []
    }
  }
  return Object.values(merged)
}
