import type { SpareItem } from '@/api/endpoints/spare'
import { is } from '@/api/flags'
import type { Flag } from '@/api/stored'

/** A piece with a number of its own. */
export interface Serial {
  number: string
  photo?: string
}

export interface Lot {
  num: number
  serials: Serial[]
}

export type Side = 'good' | 'damaged'
export const sideNames: Record<Side, string> = { good: '良品', damaged: '损耗' }
export type Lots = Record<Side, Lot>

/** Where pieces lie: in a store, or with an engineer. */
export interface Holder {
  store_id?: number
  user_id?: number
  name: string
}

/** A spare on a stock document: how many pieces the document is about, and which. */
export interface StockLine {
  /** Of the saved line. */
  id?: number
  spare: SpareItem
  /** Where the pieces lie; of a stock-in, where they will. */
  holder?: Holder
  /** How many lie there. */
  held: Record<Side, number>
  /** Nobody has looked yet how many lie there: `held` is what is known to have been there. */
  unmeasured?: boolean
  /** Its store was chosen on the form, and can be chosen anew there. */
  placed?: boolean
  /** Counted by serial numbers, not by hand. */
  numbered?: boolean
  /** Every piece must have a number. */
  strict?: boolean
  asked: Lots
  /** What leaves now, where a document is issued in steps. */
  now?: Lots
  /** The cost price of a stock-in, where the document has one of its own. */
  money?: number | string
  remark?: string
  /** Of a shortage: 2 waits, 1 handled. */
  is_handle?: Flag
  /** A stock warning asked for it, while so much was left. */
  warned?: { stock: number }
}

/** What a document, or a picker, takes of a spare. */
export interface Scope {
  sides: Side[]
  /** The pieces are new to the company, and so are their numbers. */
  isNew?: true
  /** Nobody can take more pieces than there are. */
  capped?: true
  /** What is told at that limit. */
  most?: string
  /** Damaged pieces are as likely as good ones: where both lie, the user says which numbers are meant. */
  sidesFirst?: true
  /** Pieces are only counted, whatever numbers they have. */
  counted?: true
}

/** What the server says as number, text or nothing. */
export const count = (value: unknown) => Number(value) || 0
/** How many there are together. Of what is measured there are parts: 0.1 and 0.2 are to be 0.3. */
export const addUp = (...counts: unknown[]) =>
  Number(counts.reduce<number>((all, one) => all + count(one), 0).toFixed(6))
/** What is left of so many. */
export const less = (num: number, ...gone: number[]) => Math.max(0, addUp(num, ...gone.map(one => -one)))

export const lotOf = (serials: Serial[]): Lot => ({ num: serials.length, serials })
export const noLots = (): Lots => ({ good: lotOf([]), damaged: lotOf([]) })
/** Numbers say how many pieces there are. Where some were still missing, the others go on missing. */
export function withSerials({ num, serials: before }: Lot, serials: Serial[], byHand = false): Lot {
  const isMissing = !byHand && num > before.length
  return { num: isMissing ? Math.max(num, serials.length) : serials.length, serials }
}

export const numbersOf = ({ serials }: Lot) => serials.map(({ number }) => number)

/** "规格/型号" of a spare. */
export const specOf = ({ param, model }: Pick<SpareItem, 'param' | 'model'>) => `${param || '-'}/${model || '-'}`

/** A new line. A spare is strict only while the company uses serial numbers at all. */
export function lineFor(spare: SpareItem, serialized: boolean, more: Partial<StockLine> = {}): StockLine {
  const held = { good: count(spare.stock), damaged: count(spare.huaijian_stock) }
  const strict = serialized && is(spare.is_open_spare_strict, 1)
  return { spare, held, strict, numbered: strict, asked: noLots(), ...more }
}

/** What a piece costs. Free goods cost nothing: the catalogue's price counts only where the document has none. */
export const priceOf = ({ money, spare }: Pick<StockLine, 'money' | 'spare'>) => money ?? spare.money

/** A spare in one place stands on one line; the same spare from two stores on two. */
export function keyOf({ spare, holder }: Pick<StockLine, 'spare' | 'holder'>) {
  const place = holder?.user_id ? `user:${holder.user_id}` : `store:${holder?.store_id || 0}`
  return `${spare.id}@${place}`
}

/** Tells the lines of a document apart: a saved one may have the same spare from the same place twice. */
export const lineKey = (line: StockLine) => (line.id ? `line:${line.id}` : keyOf(line))

/** Replaces this line, or adds it. */
export function put(lines: StockLine[], line: StockLine): StockLine[] {
  const key = lineKey(line)
  return lines.some(one => lineKey(one) === key)
    ? lines.map(one => (lineKey(one) === key ? line : one))
    : [...lines, line]
}

/** A line as it stands, with what its place has now. */
export const measured = (line: StockLine, { held, strict, unmeasured }: StockLine): StockLine => ({
  ...line,
  held,
  strict,
  unmeasured,
})

export const isEmptyLine = ({ asked }: StockLine) => !asked.good.num && !asked.damaged.num
/** A line without pieces is about nothing, unless a stock warning asked for it. */
export const isWanted = (line: StockLine) => !isEmptyLine(line) || !!line.warned

/** Changes one side. What leaves now follows what is asked for, but never goes up by itself. */
export function withLot(line: StockLine, side: Side, lot: Lot, of: 'asked' | 'now' = 'asked'): StockLine {
  const changed = { ...line, [of]: { ...line[of], [side]: lot } }
  if (of === 'now' || !line.now) return changed
  const { num, serials } = follow(line.now[side], line.asked[side], lot)
  const isNumbered = line.strict && lot.num === lot.serials.length
  return { ...changed, now: { ...line.now, [side]: { num: isNumbered ? serials.length : num, serials } } }
}

/** Numbers that took the place of others do so in what leaves now, too. */
function follow(now: Lot, before: Lot, asked: Lot): Lot {
  const num = Math.min(now.num, asked.num)
  const isIn = (lot: Lot, { number }: Serial) => numbersOf(lot).includes(number)
  const kept = now.serials.filter(serial => isIn(asked, serial))
  const added = asked.serials.filter(serial => !isIn(before, serial))
  return { num, serials: [...kept, ...added].slice(0, num) }
}

/** As many pieces from another place: there they have other numbers. */
export const movedTo = (line: StockLine, holder: Holder): StockLine => ({
  ...line,
  holder,
  unmeasured: true,
  asked: {
    good: { num: line.asked.good.num, serials: [] },
    damaged: { num: line.asked.damaged.num, serials: [] },
  },
})

/** The numbers that other lines of the document hold. */
export const takenBy = (lines: StockLine[], line: StockLine) =>
  lines
    .filter(other => other.spare.id === line.spare.id && lineKey(other) !== lineKey(line))
    .flatMap(({ asked }) => [...numbersOf(asked.good), ...numbersOf(asked.damaged)])

const readNumbers = (of: 'asked' | 'now', side: Side) => (line: StockLine) => numbersOf(line[of]?.[side] ?? lotOf([]))
const readPhotos = (side: Side) => (line: StockLine) => line.asked[side].serials.map(({ photo }) => photo ?? '')

/** What each key of the wire says of a line. */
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
/** How many pieces leave in one step, and which. */
export const leavingColumns: Column[] = [
  'outbound_nums',
  'outbound_serial_arr',
  'huaijian_outbound_nums',
  'huaijian_outbound_serial_arr',
]

/** The lines as the server wants them: a list for each key, in the order of the lines. */
export const pack = (lines: StockLine[], keys: Column[]): Partial<Record<Column, unknown[]>> =>
  Object.fromEntries(keys.map(key => [key, lines.map(line => columns[key](line))]))
