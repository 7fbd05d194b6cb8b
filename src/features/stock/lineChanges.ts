import { documentTypes } from '@/api/endpoints/documentTypes'
import type { StockDocument } from '@/api/endpoints/spare'
import { kindOf } from './documents'
import { type Condition, keyOf, type Lot, lotOf, numbersOf, remaining, type Serial, type StockLine } from './lines'

/** The reviewer's changes to the good or damaged pieces of a line. */
interface LotChanges {
  /** The requested quantity, as counted by hand. */
  counted?: number
  /** The serial numbers were changed after that, so they set the quantity. */
  numbered?: boolean
  /** The requested serial numbers, by the source of the pieces. */
  serials?: Record<string, Serial[]>
  /** The quantity to issue now, if not all. */
  now?: number
  /** The serial numbers to issue later. */
  later?: string[]
}

/** Another store or engineer, and its stock. */
type Place = Pick<StockLine, 'holder' | 'held'>

/** The reviewer's changes to a line. Everything else is as in the document. */
export interface LineChanges extends Partial<Record<Condition, LotChanges>> {
  place?: Place
  money?: StockLine['money']
}

/** A line of the document with the reviewer's changes. */
export interface ReviewedLine extends StockLine {
  saved: StockLine
  changes: LineChanges
}

/** Computes a line from the document and the reviewer's changes. */
export function applyChanges(document: StockDocument, saved: StockLine, changes?: LineChanges): ReviewedLine {
  if (!changes) return { ...saved, saved, changes: {} }
  const line = { ...saved, ...changes.place, money: changes.money ?? saved.money, saved, changes }
  const asked = { good: requestedLot(document, line, 'good'), damaged: requestedLot(document, line, 'damaged') }
  const now = { good: lotToIssue(asked.good, changes.good), damaged: lotToIssue(asked.damaged, changes.damaged) }
  return { ...line, asked, now: saved.now && now }
}

function requestedLot(document: StockDocument, line: ReviewedLine, condition: Condition): Lot {
  const { counted, numbered, serials: entered } = line.changes[condition] ?? {}
  const saved = savedSerials(document, line, condition)
  const serials = entered?.[sourceOf(document, line)] ?? saved
  // If the reviewer removes all serial numbers that he has added, the quantity before them applies again.
  const isUndone = !serials.length && !saved.length
  if (numbered && !isUndone) return lotOf(serials)
  if (counted === undefined) return { num: line.saved.asked[condition].num, serials }
  // If a line returns to a place with fewer pieces than serial numbers, they have to be chosen again.
  return { num: counted, serials: serials.length > counted ? [] : serials }
}

/** Returns the pieces to issue now, which are always among the requested ones. */
function lotToIssue(asked: Lot, { now = asked.num, later = [] }: LotChanges = {}): Lot {
  const serials = asked.serials.filter(({ number }) => !later.includes(number))
  const num = Math.min(now, remaining(asked.num, asked.serials.length - serials.length))
  return { num, serials: serials.slice(0, num) }
}

/** Identifies the place that the pieces come from. New and returned ones only go to the line's store. */
const sourceOf = ({ type }: StockDocument, line: StockLine) =>
  kindOf({ type }).isNew || type === documentTypes.giveBack ? 'elsewhere' : keyOf(line)

/** Returns the serial numbers in the document; none if the pieces now come from another place. */
export const savedSerials = (document: StockDocument, line: ReviewedLine, condition: Condition): Serial[] =>
  sourceOf(document, line) === sourceOf(document, line.saved) ? line.saved.asked[condition].serials : []

/** Moves a line to another place. Its quantities stay, as if they were counted there. */
export const withPlace = ({ changes, asked }: ReviewedLine, place: Place): LineChanges => ({
  ...changes,
  place,
  good: { ...changes.good, counted: asked.good.num, numbered: false },
  damaged: { ...changes.damaged, counted: asked.damaged.num, numbered: false },
})

/** Changes the quantity or the serial numbers of the requested pieces. */
export function withAsked(document: StockDocument, line: ReviewedLine, condition: Condition, lot: Lot): LineChanges {
  const before = line.changes[condition]
  const isCounted = `${numbersOf(lot)}` === `${numbersOf(line.asked[condition])}`
  const changed: LotChanges = {
    ...before,
    counted: isCounted ? lot.num : before?.counted,
    // While some pieces lack a serial number, the counted quantity stays.
    numbered: !isCounted && lot.num === lot.serials.length,
    serials: { ...before?.serials, [sourceOf(document, line)]: lot.serials },
  }
  return { ...line.changes, [condition]: changed }
}

/** Changes the pieces to issue now. Counting them up adds the next serial numbers. */
export function withNow(line: ReviewedLine, condition: Condition, lot: Lot): LineChanges {
  const asked = line.asked[condition]
  const unchosen = numbersOf(asked).filter(number => !numbersOf(lot).includes(number))
  const changed: LotChanges = {
    ...line.changes[condition],
    now: lot.num < asked.num ? lot.num : undefined,
    later: unchosen.slice(0, remaining(asked.num, lot.num)),
  }
  return { ...line.changes, [condition]: changed }
}
