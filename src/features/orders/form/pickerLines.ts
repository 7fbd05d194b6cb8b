import { addUp, count, type Holder, isEmptyLine, lineFor, noLots, type StockLine } from '@/features/stock/lines'
import { newSpareLine, resizePieces, type SpareLine } from './lines'

/** A line of the picker, with the order's lines that it stands for. */
export interface PickerLine extends StockLine {
  pieces?: SpareLine[]
}

export const piecesOf = (lines: PickerLine[]) => lines.flatMap(({ pieces = [] }) => pieces)

/** Groups single pieces of the same spare part and store. Lines with several pieces stay by themselves. */
function groupPieces(lines: SpareLine[]): SpareLine[][] {
  const keys = lines.map(({ spare_id, store_id, num }, index) =>
    num > 1 ? `line:${index}` : `${spare_id}@${Number(store_id) || 0}`,
  )
  return [...new Set(keys)].map(key => lines.filter((_, index) => keys[index] === key))
}

const isFree = ({ price }: SpareLine) => !Number(price)

/** Converts an order's lines for the picker, which counts single pieces of a spare part together. */
export function toPicker(lines: SpareLine[], holder?: Holder): PickerLine[] {
  return groupPieces(lines).map((group, index) => {
    // The last pieces leave first, and new ones get the price of the first.
    const pieces = [...group.filter(piece => !isFree(piece)), ...group.filter(isFree)]
    const first = pieces[0]!
    const spare = {
      id: first.spare_id,
      spare_name: first.spare_name,
      spare_code: first.spare_code ?? '',
      param: first.param,
      model: first.model,
      is_open_spare_strict: first.is_open_spare_strict,
      is_recycle: first.is_recycle,
      sale_price: first.price,
      money: first.cost_price,
    }
    const { store_id, store_name = '' } = first
    const num = addUp(...pieces.map(piece => piece.num))
    const serials = pieces.flatMap(({ serial_arr }) => serial_arr).map(number => ({ number }))
    const numbered = pieces.some(piece => piece.numbered)
    return {
      ...lineFor(spare, numbered, { holder: store_id ? { store_id, name: store_name } : holder }),
      // Tells lines of the same spare part apart.
      id: index + 1,
      // The actual stock is unknown until the picker's list has loaded this spare part.
      held: { good: Math.max(num, count(first.user_stock)), damaged: 0 },
      stockUnknown: true,
      numbered,
      asked: { ...noLots(), good: { num, serials } },
      pieces,
    }
  })
}

/** Creates an order's line for a spare part that was chosen in the picker. */
const lineOf = ({ spare, holder, numbered, held }: StockLine): SpareLine => ({
  ...newSpareLine(spare),
  numbered: !!numbered,
  user_stock: held.good,
  ...(holder?.store_id && { store_id: holder.store_id, store_name: holder.name }),
})

/**
 * Updates the order's lines of each changed picker line; the others are the same as `before`. New pieces are linked to
 * `machine`, and with `linked`, each gets its own line.
 */
export function updatePieces(
  lines: PickerLine[],
  before: PickerLine[],
  linked: boolean,
  machine?: Pick<SpareLine, 'equip_id' | 'equip_name'>,
): PickerLine[] {
  return lines.map(line => {
    // While a row is open for serial numbers, its pieces wait for the next ones.
    if (before.includes(line) || (line.numbered && isEmptyLine(line))) return line
    const { pieces = [], asked } = line
    const resized = resizePieces(pieces, asked.good, { ...lineOf(line), ...machine }, linked)
    return { ...line, pieces: resized.filter(({ num }) => num) }
  })
}
