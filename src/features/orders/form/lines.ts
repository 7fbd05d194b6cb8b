import Big from 'big.js'
import type { ChosenMachine } from '@/api/endpoints/equipment'
import type { ChosenProduct } from '@/api/endpoints/install'
import type {
  ChosenCost,
  CostLine,
  Money,
  OrderMachine,
  ProductLine,
  SavedSpareLine,
} from '@/api/endpoints/order_detail'
import type { SpareItem } from '@/api/endpoints/spare'
import { is } from '@/api/flags'
import type { Id } from '@/api/id'
import type { Flag } from '@/api/stored'
import { count, less } from '@/features/stock/lines'
import type { StockRules } from '@/features/stock/options'
import { hasDuplicates } from '@/features/stock/spareLines'

/** A spare part on a form of an order: several pieces, or one that belongs to a machine. */
export interface SpareLine {
  spare_id: number
  spare_name: string
  spare_code?: string
  param?: string
  model?: string
  num: number
  price: Money
  cost_price: Money
  /** Pieces are counted by their serial numbers. */
  numbered?: boolean
  serial_arr: string[]
  /** Damaged parts that come back. */
  recycle_num: number
  huaijian_serial_arr: string[]
  is_open_spare_strict?: Flag
  is_recycle?: Flag
  store_id?: number
  store_name?: string
  /** How many there were when it was chosen. */
  user_stock?: number | string
  /** The store of this line is chosen on the form. */
  store_flag?: boolean
  equip_id?: Id
  equip_name?: string
}

export type { ChosenCost }

/** One piece of a spare part that was chosen just now. */
export const newSpareLine = (spare: SpareItem): SpareLine => ({
  spare_id: spare.spare_id || spare.id,
  spare_name: spare.spare_name,
  spare_code: spare.spare_code,
  param: spare.param,
  model: spare.model,
  num: 1,
  price: spare.sale_price ?? 0,
  cost_price: spare.money ?? 0,
  serial_arr: [],
  recycle_num: 0,
  huaijian_serial_arr: [],
  is_open_spare_strict: spare.is_open_spare_strict,
  is_recycle: spare.is_recycle,
})

export const spareLines = (saved?: SavedSpareLine[]): SpareLine[] =>
  (saved ?? []).map(({ spare, serial_nums, huaijian_serial_nums, recycle_num, ...line }) => ({
    spare_id: line.spare_id,
    num: count(line.num),
    price: line.price,
    cost_price: line.cost_price,
    spare_name: spare?.spare_name ?? '',
    spare_code: spare?.spare_code,
    param: spare?.param,
    model: spare?.model,
    is_open_spare_strict: spare?.is_open_spare_strict,
    is_recycle: spare?.is_recycle,
    store_id: line.store_id,
    store_name: line.store_name,
    equip_id: line.equip_id,
    equip_name: line.equip_name,
    user_stock: line.user_stock,
    numbered: !!serial_nums?.length,
    serial_arr: serial_nums ?? [],
    recycle_num: Number(recycle_num ?? 0),
    huaijian_serial_arr: huaijian_serial_nums ?? [],
  }))

export const costLines = (saved?: CostLine[]): ChosenCost[] =>
  (saved ?? []).map(({ goods_id, goods_name, goods, num, price, cost_price }) => ({
    id: goods_id,
    cate_id: goods?.cate_id,
    name: goods_name || goods?.name || '',
    num: count(num),
    price,
    cost_price,
  }))

/** Costs with others that were chosen: the first line of the same cost counts more, and keeps its price. */
export function addCosts(lines: ChosenCost[] = [], chosen: ChosenCost[]): ChosenCost[] {
  const all = [...lines]
  for (const cost of chosen) {
    const place = all.findIndex(line => line.id === cost.id)
    if (place < 0) all.push(cost)
    else all[place] = { ...all[place]!, num: new Big(all[place]!.num).plus(cost.num).toNumber() }
  }
  return all
}

/** Every piece has a number of its own, and so a line. */
export const productLines = (saved?: ProductLine[]): ChosenProduct[] =>
  (saved ?? []).flatMap(
    ({ product_id, product_name, name = product_name, num, product_code, code, sn, model, brand }) =>
      Array.from({ length: Math.max(1, count(num)) }, () => ({
        id: product_id,
        name: name ?? '',
        num: 1,
        product_code,
        code,
        sn,
        model,
        brand,
      })),
  )

/** Machines and, with a code of their own, their parts. */
export const machineLines = (saved?: OrderMachine[], custome_id?: number): ChosenMachine[] =>
  (saved ?? []).map(({ equip_id, equip_name, equip_code, equip, equip_part_id, equip_part_name, part, ...line }) => {
    const { price, days, fee_title } = line
    if (equip_part_id)
      return { id: equip_part_id, name: equip_part_name ?? '', part_code: part?.equip_part_code ?? '', custome_id }
    const fee = fee_title ? { title: fee_title, content: price ?? 0 } : undefined
    return {
      id: equip_id,
      name: equip_name,
      equipment_code: equip_code ?? equip?.equipment_code,
      custome_id,
      fee_standard: equip?.fee_standard,
      fee,
      days,
    }
  })

export const isPart = ({ part_code }: ChosenMachine) => part_code !== undefined

/** What was used on a machine that left the order was used on none of them. */
export const withoutMachines = (lines: SpareLine[], gone: ChosenMachine[]) =>
  lines.map(line =>
    gone.some(machine => !isPart(machine) && String(machine.id) === String(line.equip_id))
      ? { ...line, equip_id: undefined, equip_name: undefined }
      : line,
  )

/** A spare as a form shows it, and the lines behind it. */
export interface SpareRow {
  line: SpareLine
  pieces: SpareLine[]
}

/** Whether each line is a piece that belongs to a machine. A line with several pieces says that it does not. */
export const isLinked = (lines: SpareLine[] = [], { linked }: Pick<StockRules, 'linked'>) =>
  linked && lines.every(({ num }) => num <= 1)

/** Pieces that belong to machines are shown together, a row for each spare. */
export function rowsOfSpares(lines: SpareLine[] = [], linked: boolean): SpareRow[] {
  if (!linked) return lines.map(line => ({ line, pieces: [line] }))
  return hasDuplicates(lines).map(line => ({
    line,
    pieces: lines.filter(({ spare_id }) => spare_id === line.spare_id),
  }))
}

/** What changes on a row changes on all its pieces. */
export const withChange = (lines: SpareLine[], { pieces }: SpareRow, change: Partial<SpareLine>) =>
  lines.map(line => (pieces.includes(line) ? { ...line, ...change } : line))

export const without = (lines: SpareLine[], { pieces }: SpareRow) => lines.filter(line => !pieces.includes(line))

/** So many pieces on a line each; what is left over is a part of one. Those that were there come first. */
export const inPieces = (num: number, known: SpareLine[], fresh: SpareLine): SpareLine[] =>
  Array.from({ length: Math.ceil(num) }, (_, place) => ({
    ...(known[place] ?? fresh),
    num: Math.min(1, less(num, place)),
  }))

/** Lines of which pieces have gone: no more damaged parts have numbers than there are pieces. */
export function fitDamaged(lines: SpareLine[], linked: boolean) {
  const rows = rowsOfSpares(lines, isLinked(lines, { linked }))
  return lines.map(line => {
    const { num } = rows.find(({ pieces }) => pieces.includes(line))!.line
    return { ...line, huaijian_serial_arr: line.huaijian_serial_arr.slice(0, num) }
  })
}

/** So many pieces of a row, each on its line where they belong to machines. A new one is like the last. */
export function withCount(lines: SpareLine[], row: SpareRow, num: number) {
  const last = row.pieces.at(-1)!
  if (row.line === last) return fitDamaged(withChange(lines, row, { num }), false)
  const pieces = inPieces(num, row.pieces, { ...last, serial_arr: [], huaijian_serial_arr: [], recycle_num: 0 })
  const now = lines.flatMap(line => {
    const place = row.pieces.indexOf(line)
    if (place < 0) return [line]
    return line === last ? pieces.slice(place) : pieces.slice(place, place + 1)
  })
  return fitDamaged(now, true)
}

/** So many damaged parts of a row come back: the first pieces give theirs. All know the numbers of all. */
export function recycle(lines: SpareLine[], row: SpareRow, count: number, numbers = row.line.huaijian_serial_arr) {
  let left = count
  return lines.map(line => {
    if (!row.pieces.includes(line)) return line
    const recycle_num = Math.min(left, line.num)
    left = less(left, recycle_num)
    return { ...line, recycle_num, huaijian_serial_arr: numbers }
  })
}

/** Where a form finds the spare parts that are added to it. */
export interface SpareStock {
  /** What the page on which they are chosen is opened with. */
  query: Record<string, Id | undefined>
  /** Whose stock scanned codes and serial numbers are looked up in; without it, the user's. */
  user_id?: Id
  /** A scanned spare may be one that this person has none of. */
  anyStock?: boolean
}

/** What a form does with spare parts in a way of its own. */
export interface SpareRule {
  /** What heads them, whatever the company calls their field. */
  title?: string
  /** The price that it shows, and that can be changed. */
  price: 'price' | 'cost_price'
  /** What it is called while it is changed. */
  priceName?: string
  /** A part may cost nothing. */
  free?: boolean
  /** No more can be counted than there were. */
  capped?: boolean
  /** Every line is shown by itself, to be counted there, or copied for one piece more. */
  apart?: 'counted' | 'copied'
  /** Who may change it, where that is a right of its own; everybody sees it there. */
  right?: string
  /** The numbers of damaged parts that come back are entered below them. */
  damagedNumbers?: boolean
  /** A line whose store is chosen here must have one. */
  needsStore?: boolean
  /** Whether a line says where it comes from; `known` when that was chosen. */
  sendsStore?: (stock: StockRules, known: boolean) => boolean
  /** What it sends beside the spare, its number and its sale price. */
  sends?: (line: SpareLine) => Partial<SpareLine>
}

const asHeld = ({ cost_price, equip_id }: SpareLine) => ({ cost_price, equip_id })

export const spareRules = {
  create: {
    price: 'cost_price',
    needsStore: true,
    sendsStore: (stock, known) => stock.fromStores || known,
    sends: ({ cost_price, equip_id }) => ({ cost_price, equip_id: equip_id || 0 }),
  },
  edit: {
    price: 'cost_price',
    needsStore: true,
    sendsStore: (stock, known) => stock.fromStores && known,
    sends: ({ cost_price, equip_id }) => ({ cost_price, equip_id: equip_id || undefined }),
  },
  node: {
    title: '物料',
    price: 'cost_price',
    needsStore: true,
    sendsStore: (stock, known) => stock.ownStockClosed || known,
    sends: asHeld,
  },
  receipt: {
    price: 'cost_price',
    free: true,
    needsStore: true,
    sendsStore: stock => stock.fromStores && stock.ownStockClosed,
    sends: line => ({ ...asHeld(line), recycle_num: line.recycle_num }),
  },
  record: {
    price: 'price',
    damagedNumbers: true,
    sendsStore: (stock, known) => stock.ownStockClosed && known,
    sends: ({ equip_id }) => ({ equip_id }),
  },
  money: {
    price: 'cost_price',
    priceName: '成本价格',
    sendsStore: (stock, known) => stock.ownStockClosed || known,
    sends: asHeld,
  },
  quote: { price: 'price', right: 'edit_order_price', capped: true, apart: 'counted' },
  diagnosis: { price: 'price', apart: 'copied', sends: line => line },
} satisfies Record<string, SpareRule>

/** What keeps spare parts from being sent. */
export function spareFault(lines: SpareLine[] = [], rule: SpareRule, stock: StockRules) {
  const tooMany = isLinked(lines, stock) && rowsOfSpares(lines, true).some(({ pieces }) => pieces.length > 100)
  if (tooMany) return '同一物料最多只能添加100个！'
  const lacksStore = ({ store_flag, store_id }: SpareLine) => store_flag && !Number(store_id)
  return rule.needsStore && lines.some(lacksStore) ? '请选择仓库' : undefined
}

/** What is wrong with the numbers of damaged parts. A receipt counts them for strict spares only. */
export function damagedFault(lines: SpareLine[] = [], stock: StockRules, strictOnly?: boolean) {
  if (!stock.serialized) return undefined
  const rows = rowsOfSpares(lines, isLinked(lines, stock)).map(({ line }) => line)
  const isStrict = ({ is_open_spare_strict }: SpareLine) => is(is_open_spare_strict, 1)
  /** Damaged parts may have no numbers, unless their spare is strict. */
  function isUneven(line: SpareLine) {
    const { huaijian_serial_arr: numbers, num } = line
    const filled = numbers.filter(number => number.trim()).length
    return filled !== num && (filled > 0 || (isStrict(line) && numbers.length > 0))
  }
  if (rows.some(line => (!strictOnly || isStrict(line)) && isUneven(line))) return '旧件的使用数量和序列号数量不一致'
  const lacksNumbers = (line: SpareLine) =>
    isStrict(line) && is(line.is_recycle, 1) && line.huaijian_serial_arr.length !== line.num
  return rows.some(lacksNumbers) ? '严密模式的旧件序列号未填写' : undefined
}

/** The spare parts as they are sent: always the lines, never the rows that are shown. */
export const spareEntries = (lines: SpareLine[] = [], rule: SpareRule, stock: StockRules) =>
  lines.map(line => ({
    spare_id: line.spare_id,
    num: line.num,
    price: line.price,
    spare_serial_arr: line.serial_arr,
    spare_huaijian_serial_arr: line.huaijian_serial_arr,
    ...rule.sends?.(line),
    ...(rule.sendsStore?.(stock, !!Number(line.store_id)) && { store_id: line.store_id }),
  }))

export const productEntries = (lines: ChosenProduct[] = []) =>
  lines.map(({ id, num, product_code = '' }) => ({ product_id: id, num, product_code }))

export const machineEntries = (lines: ChosenMachine[] = []) => ({
  equip_ids: lines.filter(line => !isPart(line)).map(({ id }) => id),
  equip_part_ids: lines.filter(isPart).map(({ id }) => id),
})
