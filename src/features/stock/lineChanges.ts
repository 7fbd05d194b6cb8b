import { documentTypes } from '@/api/endpoints/documentTypes'
import type { StockDocument } from '@/api/endpoints/spare'
import { kindOf } from './documents'
import { type Condition, keyOf, type Lot, numbersOf, remaining, type Serial, type StockLine } from './lines'

/** The reviewer's changes to the good or damaged pieces of a line. */
interface LotChanges {
  /** The requested quantity. */
  num?: number
  /** The quantity that the reviewer counted last. It applies again if he removes his serial numbers. */
  counted?: number
  /** The requested serial numbers, by the place that the pieces come from. */
  serials?: Record<string, Serial[]>
  /** The quantity to issue now, if not all. */
  numNow?: number
  /** The serial numbers to issue later. */
  numbersLater?: string[]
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
  const { num, serials: entered } = line.changes[condition] ?? {}
  const serials = entered?.[sourceOf(document, line)] ?? savedSerials(document, line, condition)
  if (num === undefined) return { num: line.saved.asked[condition].num, serials }
  // If a line returns to a place with fewer pieces than serial numbers, they have to be chosen again.
  return { num, serials: serials.length > num ? [] : serials }
}

/** Returns the pieces to issue now, which are always among the requested ones. */
function lotToIssue(asked: Lot, { numNow = asked.num, numbersLater = [] }: LotChanges = {}): Lot {
  const serials = asked.serials.filter(({ number }) => !numbersLater.includes(number))
  const numLater = asked.serials.length - serials.length
  const num = Math.min(numNow, remaining(asked.num, numLater))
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
  good: { ...changes.good, counted: asked.good.num },
  damaged: { ...changes.damaged, counted: asked.damaged.num },
})

const hasSameNumbers = (lot: Lot, other: Lot) => `${numbersOf(lot)}` === `${numbersOf(other)}`

/** Changes the quantity or the serial numbers of the requested pieces. */
export function withAsked(document: StockDocument, line: ReviewedLine, condition: Condition, lot: Lot): LineChanges {
  const before = line.changes[condition]
  const counted = hasSameNumbers(lot, line.asked[condition]) ? lot.num : before?.counted
  const isOnlyCounted = !lot.serials.length && !savedSerials(document, line, condition).length
  const changed: LotChanges = {
    ...before,
    num: isOnlyCounted ? counted : lot.num,
    counted,
    serials: { ...before?.serials, [sourceOf(document, line)]: lot.serials },
  }
  return { ...line.changes, [condition]: changed }
}

/** Changes the pieces to issue now. Counting them up adds the next serial numbers; removed ones stay for later. */
export function withNow(line: ReviewedLine, condition: Condition, lot: Lot): LineChanges {
  const asked = line.asked[condition]
  const unchosen = numbersOf(asked).filter(number => !numbersOf(lot).includes(number))
  const isCounted = hasSameNumbers(lot, line.now![condition])
  const changed: LotChanges = {
    ...line.changes[condition],
    numNow: lot.num < asked.num ? lot.num : undefined,
    numbersLater: isCounted ? unchosen.slice(0, remaining(asked.num, lot.num)) : unchosen,
  }
  return { ...line.changes, [condition]: changed }
}
