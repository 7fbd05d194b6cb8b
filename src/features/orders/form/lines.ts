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
import { count, type Lot, remaining } from '@/features/stock/lines'
import { hasDuplicates } from '@/features/stock/spareLines'
import type { StockRules } from '@/features/stock/stockRules'

/** A spare part on an order's form: several pieces, or one linked to a machine. */
export interface SpareLine {
  spare_id: number
  spare_name: string
  spare_code?: string
  param?: string
  model?: string
  num: number
  price: Money
  cost_price: Money
  /** Its quantity is the number of its serial numbers. */
  numbered?: boolean
  serial_arr: string[]
  /** The number of returned damaged parts. */
  recycle_num: number
  huaijian_serial_arr: string[]
  /** 1: strict, which means that every piece has a serial number. */
  is_open_spare_strict?: Flag
  /** 1: damaged parts are taken back. */
  is_recycle?: Flag
  store_id?: number
  store_name?: string
  /** The stock when it was chosen. */
  user_stock?: number | string
  /** The store of this line is chosen on the form. */
  store_flag?: boolean
  equip_id?: Id
  equip_name?: string
}

export type { ChosenCost }

/** A new line with one piece of a spare part. */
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
  (saved ?? []).map(line => {
    const { spare = line, serial_arr = line.serial_nums ?? [] } = line
    return {
      spare_id: line.spare_id,
      num: count(line.num),
      price: line.price,
      cost_price: line.cost_price,
      spare_name: spare.spare_name ?? '',
      spare_code: spare.spare_code,
      param: spare.param,
      model: spare.model,
      is_open_spare_strict: spare.is_open_spare_strict,
      is_recycle: spare.is_recycle,
      store_id: line.store_id,
      store_name: line.store_name,
      equip_id: line.equip_id,
      equip_name: line.equip_name,
      user_stock: line.user_stock,
      numbered: serial_arr.length > 0,
      serial_arr,
      recycle_num: Number(line.recycle_num ?? 0),
      huaijian_serial_arr: line.huaijian_serial_arr ?? line.huaijian_serial_nums ?? [],
    }
  })

export const costLines = (saved?: CostLine[]): ChosenCost[] =>
  (saved ?? []).map(({ goods_id, goods_name, goods, num, price, cost_price }) => ({
    id: goods_id,
    cate_id: goods?.cate_id,
    name: goods_name || goods?.name || '',
    num: count(num),
    price,
    cost_price,
  }))

/** Adds chosen costs. If a cost is listed already, the quantity of its first line grows, and its price stays. */
export function addCosts(lines: ChosenCost[] = [], chosen: ChosenCost[]): ChosenCost[] {
  const all = [...lines]
  for (const cost of chosen) {
    const index = all.findIndex(line => line.id === cost.id)
    if (index < 0) all.push(cost)
    else all[index] = { ...all[index]!, num: new Big(all[index]!.num).plus(cost.num).toNumber() }
  }
  return all
}

/** One line per piece, as each has its own serial number. */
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

/** Machines and machine parts; only parts have a `part_code`. */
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

/** Unlinks spare parts from machines removed from the order. */
export const unlinkMachines = (lines: SpareLine[], removed: ChosenMachine[]) =>
  lines.map(line =>
    removed.some(machine => !isPart(machine) && String(machine.id) === String(line.equip_id))
      ? { ...line, equip_id: undefined, equip_name: undefined }
      : line,
  )

/** A spare part as a form shows it, and its lines. */
export interface SpareRow {
  line: SpareLine
  pieces: SpareLine[]
}

/** Whether pieces have their own lines, to link them to machines; not if any line has several pieces. */
export const isLinked = (lines: SpareLine[] = [], { linked }: Pick<StockRules, 'linked'>) =>
  linked && lines.every(({ num }) => num <= 1)

/** Combines pieces linked to machines into one row per spare part. */
export function rowsOfSpares(lines: SpareLine[] = [], linked: boolean): SpareRow[] {
  if (!linked) return lines.map(line => ({ line, pieces: [line] }))
  return hasDuplicates(lines).map(line => ({
    line,
    pieces: lines.filter(({ spare_id }) => spare_id === line.spare_id),
  }))
}

/** Applies a change of a row to all its pieces. */
export const withChange = (lines: SpareLine[], { pieces }: SpareRow, change: Partial<SpareLine>) =>
  lines.map(line => (pieces.includes(line) ? { ...line, ...change } : line))

export const removeRow = (lines: SpareLine[], { pieces }: SpareRow) => lines.filter(line => !pieces.includes(line))

/** Sets a line's quantity and serial numbers. At most as many damaged parts are returned as new ones are used. */
export const resizeLine = (line: SpareLine, { num, serials }: Lot): SpareLine => ({
  ...line,
  num,
  serial_arr: serials.map(({ number }) => number),
  recycle_num: Math.min(line.recycle_num, num),
  huaijian_serial_arr: line.huaijian_serial_arr.slice(0, num),
})

/**
 * Sets the quantity and serial numbers of a spare part whose pieces have a line each. Pieces whose number is still
 * chosen stay. The others get the new numbers, and the last of them leave first. Further pieces copy `newPiece`.
 */
export function resizePieces(pieces: SpareLine[], { num, serials }: Lot, newPiece: SpareLine): SpareLine[] {
  const numbers = serials.map(({ number }) => number)
  const keepsNumber = ({ serial_arr }: SpareLine) => serial_arr.some(number => numbers.includes(number))
  const newNumbers = numbers.filter(number => !pieces.some(({ serial_arr }) => serial_arr.includes(number)))
  const further = Array.from({ length: remaining(Math.ceil(num), pieces.length) }, () => newPiece)
  let left = remaining(num, pieces.filter(keepsNumber).length)
  return [...pieces, ...further].flatMap(piece => {
    if (keepsNumber(piece)) return [piece]
    if (!left) return []
    // The last may be a fraction.
    const size = Math.min(1, left)
    left = remaining(left, size)
    const recycle_num = Math.min(piece.recycle_num, size)
    return [{ ...piece, num: size, serial_arr: newNumbers.splice(0, 1), recycle_num }]
  })
}

/** Drops serial numbers of damaged parts that exceed a spare part's pieces. Each of its lines can list them all. */
export function trimDamagedNumbers(lines: SpareLine[]) {
  const rows = rowsOfSpares(lines, true)
  return lines.map(line => {
    const { num } = rows.find(({ pieces }) => pieces.includes(line))!.line
    return { ...line, huaijian_serial_arr: line.huaijian_serial_arr.slice(0, num) }
  })
}

/** Sets a row's quantity. If its pieces have a line each, new ones copy the last. `linked`: a single line is split, too. */
export function withCount(lines: SpareLine[], { pieces }: SpareRow, num: number, linked: boolean) {
  const last = pieces.at(-1)!
  const lot = { num, serials: [] }
  const resized =
    linked || pieces.length > 1
      ? resizePieces(pieces, lot, { ...last, recycle_num: 0, huaijian_serial_arr: [] })
      : [resizeLine(last, lot)]
  const newLines = lines.flatMap(line => {
    if (!pieces.includes(line)) return [line]
    return line === pieces[0] ? resized : []
  })
  return trimDamagedNumbers(newLines)
}

/** Spreads returned damaged parts over a row's pieces, first to last. Each piece gets all their serial numbers. */
export function recycle(lines: SpareLine[], row: SpareRow, count: number, numbers = row.line.huaijian_serial_arr) {
  let left = count
  return lines.map(line => {
    if (!row.pieces.includes(line)) return line
    const recycle_num = Math.min(left, line.num)
    left = remaining(left, recycle_num)
    return { ...line, recycle_num, huaijian_serial_arr: numbers }
  })
}

/** The stock from which spare parts are added to a form. */
export interface SpareStock {
  /** The query of the page on which they are chosen. */
  query: Record<string, Id | undefined>
  /** The owner of the stock for scanned codes and serial numbers; by default the user. */
  user_id?: Id
  /** Scanned spare parts may be out of stock. */
  anyStock?: boolean
}

/** How a form treats spare parts. */
export interface SpareRule {
  /** The heading, instead of the field's name. */
  title?: string
  /** The price that is shown and can be changed. */
  price: 'price' | 'cost_price'
  /** Its name in the dialog that changes it. */
  priceName?: string
  /** The price may be 0. */
  free?: boolean
  /** The quantity can't exceed the stock. */
  capped?: boolean
  /** Shows each line by itself, with a counter or with a button to copy it. */
  apart?: 'counted' | 'copied'
  /** The right to change the price, if special; everybody sees the price then. */
  right?: string
  /** Asks for the serial numbers of returned damaged parts. */
  damagedNumbers?: boolean
  /** Lines whose store is chosen here must have one. */
  needsStore?: boolean
  /** Whether a line's store is sent, by the company's settings and by whether the line has one. */
  sendsStore?: (settings: StockRules, hasStore: boolean) => boolean
  /** Other values to send for a line. */
  sends?: (line: SpareLine) => Partial<SpareLine>
}

const costAndMachine = ({ cost_price, equip_id }: SpareLine) => ({ cost_price, equip_id })

/** The rules of each form. `node` is a step, `record` a service record, and `money` the form for an order's prices. */
export const spareRules = {
  create: {
    price: 'cost_price',
    needsStore: true,
    sendsStore: (settings, hasStore) => settings.usesStock || hasStore,
    sends: ({ cost_price, equip_id }) => ({ cost_price, equip_id: equip_id || 0 }),
  },
  edit: {
    price: 'cost_price',
    needsStore: true,
    sendsStore: (settings, hasStore) => settings.usesStock && hasStore,
    sends: ({ cost_price, equip_id }) => ({ cost_price, equip_id: equip_id || undefined }),
  },
  node: {
    title: '物料',
    price: 'cost_price',
    needsStore: true,
    sendsStore: (settings, hasStore) => settings.ownStockClosed || hasStore,
    sends: costAndMachine,
  },
  receipt: {
    price: 'cost_price',
    free: true,
    needsStore: true,
    sendsStore: settings => settings.usesStock && settings.ownStockClosed,
    sends: line => ({ ...costAndMachine(line), recycle_num: line.recycle_num }),
  },
  record: {
    price: 'price',
    damagedNumbers: true,
    sendsStore: (settings, hasStore) => settings.ownStockClosed && hasStore,
    sends: ({ equip_id }) => ({ equip_id }),
  },
  money: {
    price: 'cost_price',
    priceName: '成本价格',
    sendsStore: (settings, hasStore) => settings.ownStockClosed || hasStore,
    sends: costAndMachine,
  },
  quote: { price: 'price', right: 'edit_order_price', capped: true, apart: 'counted' },
  diagnosis: { price: 'price', apart: 'copied', sends: line => line },
} satisfies Record<string, SpareRule>

/** Returns why spare parts can't be sent, if so. */
export function spareError(lines: SpareLine[] = [], rule: SpareRule, settings: StockRules) {
  const tooMany = isLinked(lines, settings) && rowsOfSpares(lines, true).some(({ pieces }) => pieces.length > 100)
  if (tooMany) return '同一物料最多只能添加100个！'
  const lacksStore = ({ store_flag, store_id }: SpareLine) => store_flag && !Number(store_id)
  return rule.needsStore && lines.some(lacksStore) ? '请选择仓库' : undefined
}

/** Returns what is wrong with the serial numbers of damaged parts, if anything. `strictOnly`: of strict ones only. */
export function damagedError(lines: SpareLine[] = [], settings: StockRules, strictOnly?: boolean) {
  if (!settings.serialized) return undefined
  const rows = rowsOfSpares(lines, isLinked(lines, settings)).map(({ line }) => line)
  const isStrict = ({ is_open_spare_strict }: SpareLine) => is(is_open_spare_strict, 1)
  /** Whether only some numbers are given or, for a strict spare part, none. */
  function isUneven(line: SpareLine) {
    const { huaijian_serial_arr: numbers, num } = line
    const filled = numbers.filter(number => number.trim()).length
    // Every piece used needs a number, also if fewer damaged parts are returned.
    return filled !== num && (filled > 0 || (isStrict(line) && numbers.length > 0))
  }
  if (rows.some(line => (!strictOnly || isStrict(line)) && isUneven(line))) return '旧件的使用数量和序列号数量不一致'
  const lacksNumbers = (line: SpareLine) =>
    isStrict(line) && is(line.is_recycle, 1) && line.huaijian_serial_arr.length !== line.num
  return rows.some(lacksNumbers) ? '严密模式的旧件序列号未填写' : undefined
}

/** The spare parts to send: always the lines, never the rows that are shown. */
export const spareEntries = (lines: SpareLine[] = [], rule: SpareRule, settings: StockRules) =>
  lines.map(line => ({
    spare_id: line.spare_id,
    num: line.num,
    price: line.price,
    spare_serial_arr: line.serial_arr,
    spare_huaijian_serial_arr: line.huaijian_serial_arr,
    ...rule.sends?.(line),
    ...(rule.sendsStore?.(settings, !!Number(line.store_id)) && { store_id: line.store_id }),
  }))

export const productEntries = (lines: ChosenProduct[] = []) =>
  lines.map(({ id, num, product_code = '' }) => ({ product_id: id, num, product_code }))

export const machineEntries = (lines: ChosenMachine[] = []) => ({
  equip_ids: lines.filter(line => !isPart(line)).map(({ id }) => id),
  equip_part_ids: lines.filter(isPart).map(({ id }) => id),
})
