import type { SpareItem } from '@/api/endpoints/spare'
import { is } from '@/api/flags'
import type { Flag } from '@/api/stored'

/** A piece with a serial number. */
export interface Serial {
  number: string
  photo?: string
}

/** A quantity, and the serial numbers of its pieces. */
export interface Lot {
  num: number
  serials: Serial[]
}

export type Condition = 'good' | 'damaged'
export const conditionNames: Record<Condition, string> = { good: '良品', damaged: '损耗' }
export type Lots = Record<Condition, Lot>

/** The place of pieces: a store or an engineer. */
export interface Holder {
  store_id?: number
  user_id?: number
  name: string
}

/** A line of a stock document: a spare part, its quantities and serial numbers. */
export interface StockLine {
  /** Missing until saved. */
  id?: number
  spare: SpareItem
  /** The place of the pieces; for a stock-in or a saved return, where they go. */
  holder?: Holder
  /** The stock of that place; for a saved return, of the engineer. */
  held: Record<Condition, number>
  /** The stock of that place is not managed, or not loaded yet: `held` may be old, or that of another place. */
  stockUnknown?: boolean
  /** Scanned for a draw, so that its store can be changed on the form. */
  placed?: boolean
  /** Counted by serial numbers, not by hand. */
  numbered?: boolean
  /** Every piece must have a serial number. */
  strict?: boolean
  /** The requested pieces. */
  asked: Lots
  /** If issued in steps: the pieces to issue now or, if only viewed, those issued so far. */
  now?: Lots
  /** The cost price of a stock-in, if the document has its own. */
  money?: number | string
  remark?: string
  /** For approved shortage reports: 2 pending, 1 handled. */
  is_handle?: Flag
  /** Added because of a stock warning, with the stock at that time. */
  warned?: { stock: number }
}

/** The pieces that a document or picker accepts. */
export interface Scope {
  conditions: Condition[]
  /** The pieces are new to the company, and so are their serial numbers. */
  isNew?: true
  /** The quantity can't exceed the stock. */
  capped?: true
  /** The message at that limit. */
  maxMessage?: string
  /** If both good and damaged pieces are in stock, the user chooses which serial numbers to open. */
  choosesCondition?: true
  /** Pieces are only counted, even if they have serial numbers. */
  counted?: true
  /** Serial numbers open in a sheet, where unlisted ones can be typed, too. */
  inSheet?: true
}

/** Reads a quantity that arrives as a number, a text or not at all. */
export const count = (value: unknown) => Number(value) || 0
/** Adds quantities. Rounds the sum, since some are fractions: 0.1 and 0.2 give 0.3. */
export const addUp = (...counts: unknown[]) =>
  Number(counts.reduce<number>((sum, value) => sum + count(value), 0).toFixed(6))
/** Subtracts quantities; never below 0. */
export const remaining = (num: number, ...used: number[]) => Math.max(0, addUp(num, ...used.map(value => -value)))

export const lotOf = (serials: Serial[]): Lot => ({ num: serials.length, serials })
export const noLots = (): Lots => ({ good: lotOf([]), damaged: lotOf([]) })
/**
 * Replaces the serial numbers, and sets the quantity to their count. While some pieces lack a number, the quantity
 * doesn't decrease, unless it can also be set by hand.
 */
export function withSerials({ num, serials: before }: Lot, serials: Serial[], byHand = false): Lot {
  const isMissing = !byHand && num > before.length
  return { num: isMissing ? Math.max(num, serials.length) : serials.length, serials }
}

export const numbersOf = ({ serials }: Lot) => serials.map(({ number }) => number)

/** "规格/型号" of a spare. */
export const specOf = ({ param, model }: Pick<SpareItem, 'param' | 'model'>) => `${param || '-'}/${model || '-'}`

/** Creates a line. Spare parts are only strict if the company uses serial numbers. */
export function lineFor(spare: SpareItem, serialized: boolean, more: Partial<StockLine> = {}): StockLine {
  const held = { good: count(spare.stock), damaged: count(spare.huaijian_stock) }
  const strict = serialized && is(spare.is_open_spare_strict, 1)
  return { spare, held, strict, numbered: strict, asked: noLots(), ...more }
}

/** The price of a piece. 0 is a price, too: the catalogue's only counts if the document has none. */
export const priceOf = ({ money, spare }: Pick<StockLine, 'money' | 'spare'>) => money ?? spare.money

/** Identifies a spare part in one place: from two stores, it takes two lines. */
export function keyOf({ spare, holder }: Pick<StockLine, 'spare' | 'holder'>) {
  const holderKey = holder?.user_id ? `user:${holder.user_id}` : `store:${holder?.store_id || 0}`
  return `${spare.id}@${holderKey}`
}

/** Identifies a line: a saved document may have the same spare part and place twice. */
export const lineKey = (line: StockLine) => (line.id ? `line:${line.id}` : keyOf(line))

/** Replaces this line, or adds it. */
export function put(lines: StockLine[], line: StockLine): StockLine[] {
  const key = lineKey(line)
  return lines.some(one => lineKey(one) === key)
    ? lines.map(one => (lineKey(one) === key ? line : one))
    : [...lines, line]
}

/** Returns the line with the current stock of its place, and whether the spare part is strict now. */
export const withCurrentStock = (line: StockLine, { held, strict, stockUnknown }: StockLine): StockLine => ({
  ...line,
  held,
  strict,
  stockUnknown,
})

export const isEmptyLine = ({ asked }: StockLine) => !asked.good.num && !asked.damaged.num
/** Whether a line counts: it has pieces, or comes from a stock warning. */
export const isWanted = (line: StockLine) => !isEmptyLine(line) || !!line.warned

/** Sets the good or damaged pieces. */
export const withLot = (line: StockLine, condition: Condition, lot: Lot): StockLine => ({
  ...line,
  asked: { ...line.asked, [condition]: lot },
})

/** Moves a line to another place. Its serial numbers go, since the pieces there have others. */
export const movedTo = (line: StockLine, holder: Holder): StockLine => ({
  ...line,
  holder,
  stockUnknown: true,
  asked: {
    good: { num: line.asked.good.num, serials: [] },
    damaged: { num: line.asked.damaged.num, serials: [] },
  },
})

/** The serial numbers on the document's other lines of the same spare part. */
export const numbersOnOtherLines = (lines: StockLine[], line: StockLine) =>
  lines
    .filter(other => other.spare.id === line.spare.id && lineKey(other) !== lineKey(line))
    .flatMap(({ asked }) => [...numbersOf(asked.good), ...numbersOf(asked.damaged)])

const readNumbers = (key: 'asked' | 'now', condition: Condition) => (line: StockLine) =>
  numbersOf(line[key]?.[condition] ?? lotOf([]))
const readPhotos = (condition: Condition) => (line: StockLine) =>
  line.asked[condition].serials.map(({ photo }) => photo ?? '')

/** The value of a line for each key of a request. */
const columns = {
  spare_ids: ({ spare }: StockLine) => spare.id,
  store_ids: ({ holder }: StockLine) => holder?.store_id ?? 0,
  staff_ids: ({ holder }: StockLine) => holder?.user_id ?? 0,
  nums: ({ asked }: StockLine) => asked.good.num,
  huaijian_num: ({ asked }: StockLine) => asked.damaged.num,
  huaijian_nums: ({ asked }: StockLine) => asked.damaged.num,
  spare_serial_arr: readNumbers('asked', 'good'),
  spare_serial_img_arr: readPhotos('good'),
  spare_huaijian_serial_arr: readNumbers('asked', 'damaged'),
  spare_huaijian_serial_img_arr: readPhotos('damaged'),
  outbound_nums: ({ now }: StockLine) => now?.good.num ?? 0,
  outbound_serial_arr: readNumbers('now', 'good'),
  huaijian_outbound_nums: ({ now }: StockLine) => now?.damaged.num ?? 0,
  huaijian_outbound_serial_arr: readNumbers('now', 'damaged'),
  cost_price_arr: (line: StockLine) => priceOf(line) ?? '',
  bjremark: ({ remark }: StockLine) => remark ?? '',
} satisfies Record<string, (line: StockLine) => unknown>
export type Column = keyof typeof columns

/** The serial numbers of good and of damaged pieces, with their photos. */
export const serialColumns: Column[] = [
  'spare_serial_arr',
  'spare_serial_img_arr',
  'spare_huaijian_serial_arr',
  'spare_huaijian_serial_img_arr',
]
/** The quantities and serial numbers issued in one step. */
export const issueColumns: Column[] = [
  'outbound_nums',
  'outbound_serial_arr',
  'huaijian_outbound_nums',
  'huaijian_outbound_serial_arr',
]

/** Converts lines for the server: a list for each key, in the order of the lines. */
export const pack = (lines: StockLine[], keys: Column[]): Partial<Record<Column, unknown[]>> =>
  Object.fromEntries(keys.map(key => [key, lines.map(line => columns[key](line))]))
