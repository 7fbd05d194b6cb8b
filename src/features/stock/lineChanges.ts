import { documentTypes } from '@/api/endpoints/documentTypes'
import type { StockDocument } from '@/api/endpoints/spare'
import { kindOf } from './documents'
import { type Condition, keyOf, type Lot, lotOf, numbersOf, remaining, type Serial, type StockLine } from './lines'

/** The reviewer's changes to the good or damaged pieces of a line. */
interface LotChanges {
  /** The requested quantity, as counted by hand. */
  counted?: number
  /** The requested serial numbers, by the place of the pieces. */
  serials?: Record<string, Serial[]>
  /** The serial numbers were changed after counting, so they set the quantity. */
  numbered?: boolean
  /** The quantity to issue now, if not all. */
  now?: number
  /** The serial numbers to issue later. */
  later?: string[]
}

/** The reviewer's changes to a line. All else is as in the document. */
export interface LineChanges extends Partial<Record<Condition, LotChanges>> {
  /** Another store or engineer, with its stock. */
  place?: Pick<StockLine, 'holder' | 'held'>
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
  const { counted, serials: entered, numbered } = line.changes[condition] ?? {}
  const saved = savedSerials(document, line, condition)
  const serials = entered?.[sourceOf(document, line)] ?? saved
  // If the reviewer removes all serial numbers that he has added, the quantity before them applies again.
  const isUndone = !serials.length && !saved.length
  if (numbered && !isUndone) return lotOf(serials)
  if (counted === undefined) return { num: line.saved.asked[condition].num, serials }
  // Back in a place with more serial numbers than pieces, they have to be chosen again.
  return { num: counted, serials: serials.length > counted ? [] : serials }
}

/** Returns the requested pieces that are issued now. */
function lotToIssue(asked: Lot, { now = asked.num, later = [] }: LotChanges = {}): Lot {
  const serials = asked.serials.filter(({ number }) => !later.includes(number))
  const num = Math.min(now, remaining(asked.num, asked.serials.length - serials.length))
  return { num, serials: serials.slice(0, num) }
}

/** Identifies the place of a line's pieces. New and returned ones aren't in the line's store yet. */
const sourceOf = ({ type }: StockDocument, line: StockLine) =>
  kindOf({ type }).isNew || type === documentTypes.giveBack ? 'elsewhere' : keyOf(line)

/** Returns the document's serial numbers of a line; none if the reviewer takes the pieces from another place. */
export const savedSerials = (document: StockDocument, line: ReviewedLine, condition: Condition): Serial[] =>
  sourceOf(document, line) === sourceOf(document, line.saved) ? line.saved.asked[condition].serials : []

/** Moves a line to another place. It keeps its quantities, as if they were counted there. */
export function withPlace(line: ReviewedLine, place: Required<LineChanges>['place']): LineChanges {
  const { spare, saved, changes, asked } = line
  const isBack = keyOf({ spare, holder: place.holder }) === keyOf(saved)
  return {
    ...changes,
    place: isBack ? undefined : place,
    good: { ...changes.good, counted: asked.good.num, numbered: false },
    damaged: { ...changes.damaged, counted: asked.damaged.num, numbered: false },
  }
}

/** Changes either the quantity or the serial numbers of the requested pieces. */
export function withAsked(document: StockDocument, line: ReviewedLine, condition: Condition, lot: Lot): LineChanges {
  const { num, serials } = lot
  const before = line.changes[condition]
  const isCounted = serials === line.asked[condition].serials
  const changed: LotChanges = isCounted
    ? { ...before, counted: num, numbered: false }
    : {
        ...before,
        serials: { ...before?.serials, [sourceOf(document, line)]: serials },
        // While some pieces lack a serial number, the counted quantity stays.
        numbered: num === serials.length,
      }
  return { ...line.changes, [condition]: changed }
}

/** Changes the pieces to issue now. If they are more than the chosen serial numbers, others are added. */
export function withNow(line: ReviewedLine, condition: Condition, lot: Lot): LineChanges {
  const asked = line.asked[condition]
  const chosen = numbersOf(lot)
  const unchosen = numbersOf(asked).filter(number => !chosen.includes(number))
  const changed: LotChanges = {
    ...line.changes[condition],
    now: lot.num < asked.num ? lot.num : undefined,
    later: unchosen.slice(0, remaining(asked.num, lot.num)),
  }
  return { ...line.changes, [condition]: changed }
}
