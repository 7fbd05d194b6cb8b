import { count, type Holder, lineFor, lotOf, noLots, type StockLine } from '@/features/stock/lines'
import { isLinked, type SpareLine } from './lines'

/** A spare from two stores is two things to take. */
const placeOf = ({ spare_id, store_id }: SpareLine) => `${spare_id}@${Number(store_id) || 0}`

/** What an order uses, as the picker of spare parts counts it: the pieces of a spare together. */
export function toPicker(lines: SpareLine[], holder?: Holder): StockLine[] {
  return [...new Set(lines.map(placeOf))].map(place => {
    const pieces = lines.filter(line => placeOf(line) === place)
    const first = pieces[0]!
    const serials = pieces.flatMap(({ serial_arr }) => serial_arr).map(number => ({ number }))
    const num = pieces.reduce((sum, piece) => sum + count(piece.num), 0)
    const { spare_id: id, spare_name, spare_code = '', param, model, is_open_spare_strict, is_recycle } = first
    const spare = { id, spare_name, spare_code, param, model, is_open_spare_strict, is_recycle }
    const priced = { ...spare, sale_price: first.price, money: first.cost_price }
    const { store_id, store_name = '' } = first
    return {
      ...lineFor(priced, !!serials.length, { holder: store_id ? { store_id, name: store_name } : holder }),
      // How many more there are is known once the list has it.
      held: { good: num, damaged: 0 },
      numbered: !!serials.length,
      asked: { ...noLots(), good: serials.length ? lotOf(serials) : { num, serials } },
    }
  })
}

const newLine = ({ spare, holder, numbered }: StockLine): SpareLine => ({
  spare_id: spare.id,
  spare_name: spare.spare_name,
  spare_code: spare.spare_code,
  param: spare.param,
  model: spare.model,
  num: 1,
  price: spare.sale_price ?? 0,
  cost_price: spare.money ?? 0,
  numbered: !!numbered,
  serial_arr: [],
  recycle_num: 0,
  huaijian_serial_arr: [],
  is_open_spare_strict: spare.is_open_spare_strict,
  is_recycle: spare.is_recycle,
  ...(holder?.store_id && { store_id: holder.store_id, store_name: holder.name }),
})

/**
 * What the picker counts, as an order holds it: a line for each spare, or with `linked` for each piece, unless pieces were
 * counted together before. What was known of the earlier lines stays; new pieces are for the given machine.
 */
export function fromPicker(
  gathered: StockLine[],
  before: SpareLine[],
  linked: boolean,
  machine: Pick<SpareLine, 'equip_id' | 'equip_name'> = {},
): SpareLine[] {
  const together = !isLinked(before, { linked })
  return gathered.flatMap(line => {
    const { num, serials } = line.asked.good
    const known = before.filter(one => placeOf(one) === placeOf(newLine(line)))
    const numbers = serials.map(({ number }) => number)
    // A price that was changed holds for all pieces.
    const { price, cost_price } = known[0] ?? newLine(line)
    const one = { ...newLine(line), price, cost_price, ...(linked && machine) }
    if (!num) return []
    if (together) {
      const old = known[0] ?? one
      const recycle_num = Math.min(old.recycle_num, num)
      return [{ ...old, num, numbered: one.numbered, serial_arr: numbers, recycle_num }]
    }
    if (!numbers.length) return Array.from({ length: num }, (_, place) => known[place] ?? one)
    return numbers.map(
      number => known.find(({ serial_arr }) => serial_arr.includes(number)) ?? { ...one, serial_arr: [number] },
    )
  })
}
