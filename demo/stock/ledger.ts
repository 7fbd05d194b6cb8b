import type { SpareItem } from '../../src/api/endpoints/spare'
import { Refusal } from '../answer.ts'

/** Where pieces can be: in a store, with an engineer, or not in the company at all. */
export type Place = 'outside' | `store:${number}` | `user:${number}`
export type Condition = 'good' | 'damaged'

/** A piece with a serial number. */
export interface Piece {
  number: string
  photo?: string
}

export interface Move {
  spare: Pick<SpareItem, 'id' | 'spare_name' | 'unit' | 'is_open_spare_strict'>
  from: Place
  to: Place
  condition: Condition
  /** The new condition, if it changes: repaired pieces become good. */
  becomes?: Condition
  num: number
  pieces?: Piece[]
}

/** Whether a quantity is valid. Only spares sold by the metre can have fractions. */
export const isCount = ({ unit }: Pick<SpareItem, 'unit'>, num: number) =>
  num >= 0 && (unit === '米' ? Number.isFinite(num) : Number.isInteger(num))

interface PlacedPiece extends Piece {
  place: Place
  condition: Condition
}

export const rounded = (num: number) => Math.round(num * 1000) / 1000

/**
 * Counts the company's spare parts. Every change but `carryOver` is a move between places: only existing pieces can
 * leave, and a serial number is in one place at a time. So the total always equals what came in minus what went out.
 */
export function createLedger(nameOf: (place: Place) => string) {
  const shelves = new Map<Place, Map<number, Record<Condition, number>>>()
  const numbers = new Map<number, Map<string, PlacedPiece>>()

  const held = (place: Place, spare: number) => shelves.get(place)?.get(spare) ?? { good: 0, damaged: 0 }
  const numbersOf = (spare: number) => numbers.get(spare) ?? numbers.set(spare, new Map()).get(spare)!
  const piecesAt = (spare: number, place: Place, condition: Condition) =>
    [...numbersOf(spare).values()].filter(piece => piece.place === place && piece.condition === condition)

  function change(place: Place, spare: number, condition: Condition, by: number) {
    if (place === 'outside') return
    const shelf = shelves.get(place) ?? shelves.set(place, new Map()).get(place)!
    shelf.set(spare, { ...held(place, spare), [condition]: rounded(held(place, spare)[condition] + by) })
  }

  /** Returns why a move is impossible, to follow the spare's name. */
  function findError({ spare, from, condition, num, pieces = [] }: Move): string | undefined {
    const known = numbersOf(spare.id)
    const listed = pieces.map(({ number }) => number)
    if (!isCount(spare, num)) return '数量应为不小于0的整数'
    const twice = listed.find((number, index) => listed.indexOf(number) < index)
    if (twice) return `序列号${twice}重复`
    if (listed.length > num || (spare.is_open_spare_strict && listed.length < num)) return '数量与序列号数量不一致'
    if (from === 'outside') {
      const there = listed.find(number => known.has(number))
      return there && `序列号${there}已存在`
    }
    const stock = held(from, spare.id)[condition]
    const what = condition === 'good' ? '良品' : '损耗'
    if (num > stock) return `${nameOf(from)}${what}库存只有${stock}，不足${num}`
    // A damaged piece can leave with a serial number that nobody has recorded before.
    const moved = condition === 'damaged' ? listed.filter(number => known.has(number)) : listed
    const gone = moved.find(number => known.get(number)?.place !== from || known.get(number)?.condition !== condition)
    if (gone) return `序列号${gone}已不在${nameOf(from)}，请重新选择`
    const loose = stock - piecesAt(spare.id, from, condition).length
    if (num - moved.length > loose) return `${nameOf(from)}剩余的都有序列号，请选择序列号`
    return undefined
  }

  /** Makes a move, and returns a function that undoes it. */
  function make(move: Move) {
    const why = findError(move)
    if (why) throw new Refusal(`${move.spare.spare_name}：${why}`)
    const { spare, from, to, condition, becomes = condition, num, pieces = [] } = move
    const known = numbersOf(spare.id)
    const before = pieces.map(({ number }) => [number, known.get(number)] as const)
    change(from, spare.id, condition, -num)
    change(to, spare.id, becomes, num)
    for (const piece of pieces)
      if (to === 'outside') known.delete(piece.number)
      else known.set(piece.number, { ...known.get(piece.number), ...piece, place: to, condition: becomes })
    return () => {
      change(to, spare.id, becomes, -num)
      change(from, spare.id, condition, num)
      for (const [number, kept] of before)
        if (kept) known.set(number, kept)
        else known.delete(number)
    }
  }

  /** Makes all of these moves, or none if one is impossible. A trial only checks them. */
  function book(moves: Move[], how?: 'trial') {
    const steps: (() => void)[] = []
    const undo = () => steps.reverse().forEach(back => back())
    try {
      for (const move of moves) steps.push(make(move))
    } catch (error) {
      undo()
      throw error
    }
    if (how) undo()
  }

  return {
    book,
    /** Sets a place's first stock; negative if bookings are missing. */
    carryOver: (place: Place, spare: number, good: number) => change(place, spare, 'good', good),
    held,
    /** Where a spare part is or was. */
    placesOf: (spare: number) => [...shelves].filter(([, shelf]) => shelf.has(spare)).map(([place]) => place),
    /** The ids of the spares that a place has or had. */
    sparesAt: (place: Place) => [...(shelves.get(place)?.keys() ?? [])],
    /** A spare part's pieces with serial numbers, and their places. */
    pieces: (spare: number) => [...numbersOf(spare).values()],
    piecesAt,
  }
}
export type Ledger = ReturnType<typeof createLedger>
