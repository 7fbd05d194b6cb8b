import type { ChosenMachine } from '@/api/endpoints/equipment'
import type { ChosenProduct } from '@/api/endpoints/install'
import { type ChosenCost, isPart, type SpareLine } from './lines'

/** A line of any kind on an order's form. */
export type Line = SpareLine | ChosenCost | ChosenProduct | ChosenMachine
type AnyLine = Partial<SpareLine & ChosenCost & ChosenProduct & ChosenMachine>

/** The spare, cost, product or machine that a line is about. */
const subjectOf = ({ spare_id, id }: AnyLine) => Number(spare_id ?? id)

/** Returns a text that is the same for equal lines: 2 equals "2", and names don't count. */
function comparisonText(line: AnyLine) {
  const { num, price, cost_price, store_id, equip_id, recycle_num } = line
  const { serial_arr, huaijian_serial_arr, product_code } = line
  const amounts = [num, price, cost_price, store_id, equip_id, recycle_num].map(amount => Number(amount) || 0)
  const codes = [serial_arr, huaijian_serial_arr, product_code].map(code => String(code ?? ''))
  return JSON.stringify([subjectOf(line), isPart(line as ChosenMachine), ...amounts, ...codes])
}

/** Removes `others` from `lines`; each removes only one equal line. */
function minus(lines: Line[], others: Line[]): Line[] {
  const toRemove = others.map(comparisonText)
  return lines.filter(line => {
    const index = toRemove.indexOf(comparisonText(line))
    if (index >= 0) toRemove.splice(index, 1)
    return index < 0
  })
}

/** Whether both have the same lines, in any order. */
export const areSameLines = (lines: Line[], others: Line[]) =>
  lines.length === others.length && !minus(lines, others).length

/** The versions of an order's lines. */
export interface Versions {
  /** As the form loaded them. */
  before: Line[]
  /** As the user has changed them. */
  mine: Line[]
  /** As the server has them now, with the changes of others. */
  now: Line[]
  /** As the user last sent them, with or without a reply. */
  sent?: Line[]
}

/**
 * Splits the versions by spare part, cost, product or machine. If the order has the lines that the user sent last, that
 * save has arrived, so only later changes count as the user's.
 */
function bySubject({ before, mine, now, sent }: Versions): Versions[] {
  return [...new Set([...mine, ...now, ...before].map(subjectOf))].map(subject => {
    const ofSubject = (lines: Line[]) => lines.filter(line => subjectOf(line) === subject)
    const current = ofSubject(now)
    const lastSent = sent && ofSubject(sent)
    return {
      before: lastSent && areSameLines(lastSent, current) ? lastSent : ofSubject(before),
      mine: ofSubject(mine),
      now: current,
    }
  })
}

/** Whether the user and others have changed the same line in different ways. */
const isConflict = ({ before, mine, now }: Versions) =>
  !areSameLines(mine, now) && minus(minus(before, mine), now).length > 0

/** Returns one line for each conflict, to name it. */
export const conflictingLines = (versions: Versions) =>
  bySubject(versions)
    .filter(isConflict)
    .map(({ before }) => before[0]!)

/**
 * Merges others' changes into the user's lines. In conflicts the user's lines win, unless `prefersTheirs`. Equal
 * changes count once: they may come from the user's own save that got no reply.
 */
export function mergeLines(versions: Versions, prefersTheirs: boolean): Line[] {
  const merged = bySubject(versions).flatMap(subjectVersions => {
    const { before, mine, now } = subjectVersions
    if (areSameLines(mine, now)) return now
    if (isConflict(subjectVersions)) return prefersTheirs ? now : mine
    return [...minus(mine, minus(before, now)), ...minus(minus(now, before), minus(mine, before))]
  })
  return areSameLines(merged, versions.now) ? versions.now : merged
}
