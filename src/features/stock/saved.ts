import { documentTypes } from '@/api/endpoints/documentTypes'
import type { DocumentLine, OutboundStep, SpareItem, StockDocument } from '@/api/endpoints/spare'
import { is } from '@/api/flags'
import {
  addUp,
  type Holder,
  remaining,
  type Lot,
  type Lots,
  lotOf,
  noLots,
  numbersOf,
  type Serial,
  type Condition,
  count,
  type StockLine,
} from './lines'

const conditions: Condition[] = ['good', 'damaged']

/** Splits a list joined by commas. */
const splitList = (text?: string) => (text ? String(text).split(',') : [])

const serialsOf = (numbers?: string, photos?: string): Serial[] => {
  const pictures = splitList(photos)
  return splitList(numbers).map((number, index) => ({ number, photo: pictures[index] || undefined }))
}

function holderOf(line: DocumentLine, type: number): Holder | undefined {
  if (type === documentTypes.transfer)
    return line.staff_id ? { user_id: line.staff_id, name: line.staff_name ?? '' } : undefined
  return Number(line.store_id) > 0 ? { store_id: line.store_id, name: line.store_name ?? '' } : undefined
}

/** Converts a saved line of a document. */
export function lineOf(line: DocumentLine, { type }: Pick<StockDocument, 'type'>, serialized: boolean): StockLine {
  const deletedSpare: SpareItem = { id: line.spare_id, spare_name: '', spare_code: '' }
  const { spare = deletedSpare, cost_price, remark, is_handle } = line
  const good = serialsOf(line.serial_nums, line.serial_imgs)
  const damaged = serialsOf(line.huaijian_serial_nums, line.huaijian_serial_imgs)
  const strict = serialized && is(spare.is_open_spare_strict, 1)
  // For a return, the engineer's stock counts, not that of the store.
  const held = type === documentTypes.giveBack ? line.user_stock : line
  return {
    id: line.id,
    spare: { ...spare, id: Number(line.spare_id || spare.id) },
    holder: holderOf(line, type),
    strict,
    remark,
    is_handle,
    held: { good: count(held?.stock), damaged: count(held?.huaijian_stock) },
    numbered: strict || good.length + damaged.length > 0,
    asked: {
      good: { num: count(line.num), serials: good },
      damaged: { num: count(line.huaijian_num), serials: damaged },
    },
    money: cost_price,
  }
}

type IssuedRow = OutboundStep['list'][number]

/** Adds up rows of the log. */
const addRows = (rows: IssuedRow[]) =>
  rows.reduce(
    (sum, row): Lots => ({
      good: addPieces(sum.good, row.num, row.serial_nums),
      damaged: addPieces(sum.damaged, row.huaijian_num, row.huaijian_serial_nums),
    }),
    noLots(),
  )

/** The pieces issued of each spare part, over all steps. */
function sumIssued(log: OutboundStep[]) {
  const rows = log.flatMap(({ list = [] }) => list)
  const ids = new Set(rows.map(({ spare_id }) => Number(spare_id)))
  return new Map([...ids].map(id => [id, addRows(rows.filter(({ spare_id }) => Number(spare_id) === id))]))
}

const addPieces = ({ num, serials }: Lot, more: unknown, numbers?: string): Lot => ({
  num: addUp(num, more),
  serials: [...serials, ...serialsOf(numbers).filter(({ number }) => number.trim())],
})

/** Whether each step of the log has a row for every line of the document, in their order. */
const isByLine = (lines: StockLine[], log: OutboundStep[]) =>
  log.every(
    ({ list = [] }) =>
      list.length === lines.length && lines.every(({ spare }, index) => Number(list[index]!.spare_id) === spare.id),
  )

/**
 * Returns the issued pieces of each line. The log only names spare parts. If its rows don't match the lines and several
 * lines have the same spare part, serial numbers identify the line, and pieces without one fill the lines in their order.
 */
export function issuedOf(lines: StockLine[], log: OutboundStep[]): Lots[] {
  if (isByLine(lines, log)) return lines.map((_, index) => addRows(log.map(({ list }) => list[index]!)))
  const spares = sumIssued(log)
  const share = (condition: Condition) => {
    const shares = lines.map(({ spare, asked }) => {
      const numbers = numbersOf(spares.get(spare.id)?.[condition] ?? lotOf([]))
      return lotOf(asked[condition].serials.filter(({ number }) => numbers.includes(number)))
    })
    for (const [id, sums] of spares) {
      const indexes = lines.flatMap(({ spare }, index) => (spare.id === id ? [index] : []))
      let left = remaining(sums[condition].num, ...indexes.map(index => shares[index]!.num))
      for (const index of indexes) {
        const more = Math.min(left, remaining(lines[index]!.asked[condition].num, shares[index]!.num))
        shares[index] = { ...shares[index]!, num: addUp(shares[index]!.num, more) }
        left = remaining(left, more)
      }
    }
    return shares
  }
  const [good, damaged] = conditions.map(share)
  return lines.map((_, index) => ({ good: good![index]!, damaged: damaged![index]! }))
}

/** Returns the pieces of each line that are not issued yet. */
export function unissuedOf(lines: StockLine[], log: OutboundStep[]): Lots[] {
  const issued = issuedOf(lines, log)
  const subtract = (asked: Lot, issued: Lot): Lot => ({
    num: remaining(asked.num, issued.num),
    serials: asked.serials.filter(({ number }) => !numbersOf(issued).includes(number)),
  })
  return lines.map(({ asked }, index) => ({
    good: subtract(asked.good, issued[index]!.good),
    damaged: subtract(asked.damaged, issued[index]!.damaged),
  }))
}
