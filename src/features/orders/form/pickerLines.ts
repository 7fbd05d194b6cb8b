import {
  addUp,
  count,
  type Holder,
  isEmptyLine,
  lineFor,
  noLots,
  remaining,
  type StockLine,
} from '@/features/stock/lines'
import { isLinked, newSpareLine, type SpareLine, splitIntoPieces, trimDamagedNumbers } from './lines'

const countOf = (lines: SpareLine[]) => addUp(...lines.map(({ num }) => num))

/** Identifies a spare part and its store: from two stores, it has two lines. */
const keyOf = ({ spare_id, store_id }: SpareLine) => `${spare_id}@${Number(store_id) || 0}`

/** Converts an order's spare parts for the picker, which counts equal pieces together. */
export function toPicker(lines: SpareLine[], holder?: Holder): StockLine[] {
  return [...new Set(lines.map(keyOf))].map(key => {
    const pieces = lines.filter(line => keyOf(line) === key)
    const first = pieces[0]!
    const serials = pieces.flatMap(({ serial_arr }) => serial_arr).map(number => ({ number }))
    const num = countOf(pieces)
    const numbered = pieces.some(piece => piece.numbered)
    const { spare_id: id, spare_name, spare_code = '', param, model, is_open_spare_strict, is_recycle } = first
    const spare = { id, spare_name, spare_code, param, model, is_open_spare_strict, is_recycle }
    const priced = { ...spare, sale_price: pricedLine(pieces)!.price, money: first.cost_price }
    const { store_id, store_name = '' } = first
    return {
      ...lineFor(priced, numbered, { holder: store_id ? { store_id, name: store_name } : holder }),
      // The actual stock is unknown until the picker's list has loaded this spare part.
      held: { good: Math.max(num, count(first.user_stock)), damaged: 0 },
      stockUnknown: true,
      numbered,
      asked: { ...noLots(), good: { num, serials } },
    }
  })
}

const lineOf = ({ spare, holder, numbered, held }: StockLine): SpareLine => ({
  ...newSpareLine(spare),
  numbered: !!numbered,
  user_stock: held.good,
  ...(holder?.store_id && { store_id: holder.store_id, store_name: holder.name }),
})

/** The line whose price new pieces get: one that isn't free, if any. */
const pricedLine = (lines: SpareLine[]) => lines.find(({ price }) => Number(price)) ?? lines[0]

/**
 * Spreads `num` pieces of a spare part over its lines. Lines keep their pieces and prices, and lose the last pieces
 * first. A piece whose serial number was removed gets another one.
 */
function spreadPieces(lines: SpareLine[], num: number, numbers: string[]): SpareLine[] {
  const newNumbers = numbers.filter(number => !lines.some(({ serial_arr }) => serial_arr.includes(number)))
  const growingLine = pricedLine(lines)
  const growth = remaining(num, countOf(lines))
  /** The pieces still to be spread, besides those that keep their serial numbers. */
  let left = remaining(num, numbers.length - newNumbers.length)
  return lines.map(line => {
    const keptNumbers = line.serial_arr.filter(number => numbers.includes(number))
    const capacity = remaining(addUp(line.num, line === growingLine ? growth : 0), keptNumbers.length)
    const others = Math.min(left, capacity)
    left = remaining(left, others)
    const count = addUp(keptNumbers.length, others)
    const serial_arr = [...keptNumbers, ...newNumbers.splice(0, others)]
    return { ...line, num: count, serial_arr, recycle_num: Math.min(line.recycle_num, count) }
  })
}

/**
 * Converts the picker's lines to an order's: one for each spare part, or with `linked` for each piece, unless pieces
 * were counted together before. Earlier lines keep their details; new pieces are linked to `machine`.
 */
export function fromPicker(
  pickerLines: StockLine[],
  before: SpareLine[],
  linked: boolean,
  machine: Pick<SpareLine, 'equip_id' | 'equip_name'> = {},
): SpareLine[] {
  const combined = !isLinked(before, { linked })
  const lines = pickerLines.flatMap((line): SpareLine[] => {
    const { num, serials } = line.asked.good
    const existing = before.filter(piece => keyOf(piece) === keyOf(lineOf(line)))
    const numbers = serials.map(({ number }) => number)
    // A changed price applies to all pieces.
    const { price, cost_price } = pricedLine(existing) ?? lineOf(line)
    const newPiece = { ...lineOf(line), price, cost_price, ...(linked && machine) }
    if (!num) return []
    if (combined) {
      const counted = spreadPieces(existing.length ? existing : [newPiece], num, numbers)
      return counted.filter(piece => piece.num).map(piece => ({ ...piece, numbered: newPiece.numbered }))
    }
    // New serial numbers go to the pieces whose numbers were removed.
    const unnumbered = existing
      .filter(({ serial_arr }) => !serial_arr.some(number => numbers.includes(number)))
      .map(piece => ({ ...piece, serial_arr: [] }))
    const numbered = numbers.map(number => {
      const piece = existing.find(({ serial_arr }) => serial_arr.includes(number)) ?? unnumbered.shift() ?? newPiece
      return { ...piece, numbered: true, serial_arr: [number] }
    })
    const count = num - numbers.length
    // An unchanged quantity keeps its fractions.
    return [...numbered, ...(countOf(unnumbered) === count ? unnumbered : splitIntoPieces(count, unnumbered, newPiece))]
  })
  return trimDamagedNumbers(lines, linked)
}

/** The pieces whose serial numbers were all removed. While their row is open, they get the next numbers. */
export function withoutNumbers(pickerLines: StockLine[], before: SpareLine[]) {
  const openRows = pickerLines.filter(line => line.numbered && isEmptyLine(line)).map(line => keyOf(lineOf(line)))
  return before.filter(piece => openRows.includes(keyOf(piece)))
}
