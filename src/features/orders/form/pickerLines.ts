import { addUp, count, type Holder, isEmptyLine, lineFor, noLots, type StockLine } from '@/features/stock/lines'
import { newSpareLine, resizeLine, resizePieces, type SpareLine } from './lines'

/** A line of the picker, with the order's lines that it stands for. */
export interface PickerLine extends StockLine {
  pieces?: SpareLine[]
}

export const piecesOf = (lines: PickerLine[]) => lines.flatMap(({ pieces = [] }) => pieces)

function groupByStore(lines: SpareLine[]): SpareLine[][] {
  const keyOf = ({ spare_id, store_id }: SpareLine) => `${spare_id}@${Number(store_id) || 0}`
  return [...new Set(lines.map(keyOf))].map(key => lines.filter(line => keyOf(line) === key))
}

const isFree = ({ price }: SpareLine) => !Number(price)

/**
 * Converts an order's lines for the picker. If each piece has its own line (`linked`), those of a spare part from the
 * same store are counted together.
 */
export function toPicker(lines: SpareLine[], linked: boolean, holder?: Holder): PickerLine[] {
  const groups = linked ? groupByStore(lines) : lines.map(line => [line])
  return groups.map((group, index) => {
    // Free pieces come last: the last ones leave first, and new ones get the price of the first.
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
const newPieceOf = ({ spare, holder, numbered, held }: StockLine): SpareLine => ({
  ...newSpareLine(spare),
  numbered: !!numbered,
  user_stock: held.good,
  ...(holder?.store_id && { store_id: holder.store_id, store_name: holder.name }),
})

/**
 * Updates the order's lines of each picker line that differs from `before`. With `linked`, each piece gets its own line.
 * New ones are linked to `machine`.
 */
export function updatePieces(
  lines: PickerLine[],
  before: PickerLine[],
  linked: boolean,
  machine?: Pick<SpareLine, 'equip_id' | 'equip_name'>,
): PickerLine[] {
  return lines.map(line => {
    if (before.includes(line)) return line
    // All its serial numbers were removed: its pieces keep their machines for the next ones.
    if (line.numbered && isEmptyLine(line)) return line
    const { pieces = [], asked } = line
    const newPiece = { ...newPieceOf(line), ...machine }
    const resized = linked
      ? resizePieces(pieces, asked.good, newPiece)
      : [resizeLine(pieces[0] ?? newPiece, asked.good)]
    return { ...line, pieces: resized.filter(({ num }) => num) }
  })
}
