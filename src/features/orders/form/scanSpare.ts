import { spare_all, spare_detail, type SpareItem } from '@/api/endpoints/spare'
import { is } from '@/api/flags'
import type { Id } from '@/api/id'
import { codeOnLabel } from '@/api/label'
import { settle, succeeded } from '@/api/request'
import { allStores } from '@/features/stock/loadForm'
import { editSerialsInSheet, type SerialAsk } from '@/features/stock/serials'
import { stockRules } from '@/features/stock/stockRules'
import { scan } from '@/platform/scanner'
import { fetchWithLoading } from '@/ui/ask'
import { isServerUrl } from '@/ui/media/files'
import { pick } from '@/ui/pickers/pick'
import { showToast } from '@/ui/toast'
import { newSpareLine, type SpareLine } from './lines'

const UNKNOWN = '该物料不存在，请先录入物料信息再进行操作'
const NOT_A_SPARE = '未获取正确的物料信息，请检查是物料码吗'

/** Reads the spare part's id from a label. */
function spareOnLabel(text: string): string | undefined {
  try {
    const [name, id] = atob(codeOnLabel(text)).split('=')
    return name === 'spare_id' ? id : undefined
  } catch {
    return undefined
  }
}

interface SearchResult {
  spare?: SpareItem
  /** The spare part was found by its code, and that reply doesn't tell the user's stock. */
  stockUnknown?: boolean
  error?: string
}

/** Finds a spare part by the address on its label or, unless `byLabel`, by its code. */
async function findSpare(text: string, { user_id, byLabel }: ScanOptions): Promise<SearchResult> {
  if (byLabel || isServerUrl(text)) {
    const id = spareOnLabel(text)
    if (!id) return { error: NOT_A_SPARE }
    const reply = await settle(spare_detail({ id, user_id }))
    return succeeded(reply) && reply.data ? { spare: reply.data } : { error: reply.msg || UNKNOWN }
  }
  const reply = await settle(spare_all({ page: 1, pageSize: 10, qrcode_param: text }))
  // Without a reply, the spare part may still exist.
  if (!succeeded(reply) && reply.data === undefined) return { error: reply.msg || UNKNOWN }
  const spare = reply.data?.list[0]
  return spare ? { spare, stockUnknown: true } : { error: UNKNOWN }
}

interface ScanOptions {
  user_id?: Id
  /** Accepts spare parts that are out of stock. */
  anyStock?: boolean
  /** Each piece gets its own line. */
  linked: boolean
  /** Accepts only labels, no codes. */
  byLabel?: boolean
  /** Each line needs a store. */
  fromStores: boolean
}

/** Asks for the store of a spare part, whose serial numbers are then offered. */
async function chooseStore(): Promise<Partial<SpareLine> | undefined> {
  const store = await pick({ title: '选择仓库', all: allStores })
  return store && { store_id: store.id, store_name: store.name }
}

/** Scans a spare part and returns its new lines, unless it is listed already. */
export async function scanSpare(lines: SpareLine[], options: ScanOptions): Promise<SpareLine[] | undefined> {
  const { user_id, anyStock, linked, fromStores } = options
  const text = (await scan())?.trim()
  if (!text) return undefined
  const result = await fetchWithLoading(() => findSpare(text, options), '查询中')
  if (!result) return undefined
  const { spare, stockUnknown, error } = result
  if (!spare) return void showToast(error)
  const { usesStock, ownStockClosed } = stockRules()
  const needsStock = !anyStock && !stockUnknown && usesStock && !ownStockClosed
  if (needsStock && Number(spare.stock) <= 0) return void showToast('物料库存不足')
  const { store_id, store_name } = spare
  const line = { ...newSpareLine(spare), ...(fromStores && Number(store_id) && { store_id, store_name }) }
  const lacksStore = fromStores && !line.store_id
  if (lines.some(({ spare_id }) => spare_id === line.spare_id)) return void showToast('物料已存在')
  if (!stockRules().serialized || !is(spare.is_open_spare_strict, 1)) return [{ ...line, store_flag: lacksStore }]
  // Strict spare parts need a serial number for each piece.
  const store = lacksStore ? await chooseStore() : {}
  if (!store) return undefined
  Object.assign(line, store)
  const serials = await editSerialsInSheet(serialSettings(line, user_id))
  const numbers = serials?.map(({ number }) => number) ?? []
  if (linked) return numbers.map(number => ({ ...line, numbered: true, serial_arr: [number] }))
  return numbers.length ? [{ ...line, numbered: true, num: numbers.length, serial_arr: numbers }] : undefined
}

/** The settings for entering a line's serial numbers: typed, scanned, or chosen from the stock. */
export const serialSettings = (line: SpareLine, user_id?: Id): SerialAsk => ({
  spare: { id: line.spare_id, spare_name: line.spare_name, spare_code: line.spare_code ?? '' },
  condition: 'good',
  min: 1,
  serials: line.serial_arr.map(number => ({ number })),
  from: { name: '', ...(Number(line.store_id) ? { store_id: line.store_id } : { user_id: Number(user_id) }) },
})
