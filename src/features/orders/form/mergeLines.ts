import type { ChosenMachine } from '@/api/endpoints/equipment'
import type { ChosenProduct } from '@/api/endpoints/install'
import { type ChosenCost, isPart, type SpareLine } from './lines'

/** A line on a form of an order, of whatever kind. */
export type Line = SpareLine | ChosenCost | ChosenProduct | ChosenMachine
type Facts = Partial<SpareLine & ChosenCost & ChosenProduct & ChosenMachine>

/** The spare, cost, product or machine that a line is about. */
const subjectOf = ({ spare_id, id }: Facts) => Number(spare_id ?? id)

/** What lines are compared by: 2 and "2" are the same, and names and the like do not count. */
function said(line: Facts) {
  const { num, price, cost_price, store_id, equip_id, recycle_num } = line
  const { serial_arr, huaijian_serial_arr, product_code } = line
  const amounts = [num, price, cost_price, store_id, equip_id, recycle_num].map(amount => Number(amount) || 0)
  const codes = [serial_arr, huaijian_serial_arr, product_code].map(code => String(code ?? ''))
  return JSON.stringify([subjectOf(line), isPart(line as ChosenMachine), ...amounts, ...codes])
}

/** Some lines without the others, each of which takes away one line that says the same. */
function minus(lines: Line[], others: Line[]): Line[] {
  const going = others.map(said)
  return lines.filter(line => {
    const place = going.indexOf(said(line))
    if (place >= 0) going.splice(place, 1)
    return place < 0
  })
}

/** Whether lines say the same, in whatever order. */
export const saySame = (lines: Line[], others: Line[]) => lines.length === others.length && !minus(lines, others).length

/** The lines of an order: as the user found them, as he has changed them, and as others have left them since. */
export interface Versions {
  before: Line[]
  mine: Line[]
  now: Line[]
  /** As he sent them last, whether an answer came or not. */
  sent?: Line[]
}

/**
 * The versions, split by the spare, cost, product or machine that the lines are about. Where the order has what the user
 * sent last, the save has arrived, and only what he changed after it counts as his change.
 */
function bySubject({ before, mine, now, sent }: Versions): Versions[] {
  return [...new Set([...mine, ...now, ...before].map(subjectOf))].map(subject => {
    const about = (lines: Line[]) => lines.filter(line => subjectOf(line) === subject)
    const theirs = about(now)
    const arrived = sent && about(sent)
    return {
      before: arrived && saySame(arrived, theirs) ? arrived : about(before),
      mine: about(mine),
      now: theirs,
    }
  })
}

/** Whether the user and others have made different things of the same line: one of them has to yield. */
const isDisputed = ({ before, mine, now }: Versions) =>
  !saySame(mine, now) && minus(minus(before, mine), now).length > 0

/** One line for each subject that is disputed. */
export const disputedLines = (versions: Versions) =>
  bySubject(versions)
    .filter(isDisputed)
    .map(({ before }) => before[0]!)

/**
 * The user's lines with all that others have changed. Where that is disputed his own hold, unless he `yields`. What both
 * have done counts once: others may be himself, when a save of his got no answer.
 */
export function mergeLines(versions: Versions, yields: boolean): Line[] {
  const merged = bySubject(versions).flatMap(one => {
    const { before, mine, now } = one
    if (saySame(mine, now)) return now
    if (isDisputed(one)) return yields ? now : mine
    return [...minus(mine, minus(before, now)), ...minus(minus(now, before), minus(mine, before))]
  })
  return saySame(merged, versions.now) ? versions.now : merged
}
