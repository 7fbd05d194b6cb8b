import { get_qr_data } from '@/api/endpoints/home'
import { my_stock, spare_all, spare_detail } from '@/api/endpoints/spare'
import { codeOnLabel } from '@/api/label'
import { type Reply, settle, succeeded } from '@/api/request'
import { scan } from '@/platform/scanner'
import { ask, fetchWithLoading } from '@/ui/ask'
import { askWhich } from '@/ui/dialogs'
import { isServerUrl } from '@/ui/media/files'
import { pick } from '@/ui/pickers/pick'
import { showToast } from '@/ui/toast'
import type { StockForm } from './forms'
import {
  addUp,
  type Holder,
  keyOf,
  lineFor,
  lotOf,
  noLots,
  type StockLine,
  numbersOnOtherLines,
  withCurrentStock,
  withLot,
} from './lines'
import { loadStockRules } from './stockRules'
import { allStores } from './loadForm'
import { editSerials } from './serials'
import { type FoundSpare, loadEngineerStock, loadStoreStock, ofEngineer } from './sources'
import { firstCondition } from './taking'

const UNKNOWN = '该物料不存在，请先录入物料信息再进行操作'

/** Returns the data of a reply. A refusal gets the caller's message, a lost connection keeps its own. */
async function dataOrThrow<Data>(call: Promise<Reply<Data>>, refused = UNKNOWN): Promise<Data> {
  const reply = await settle(call)
  if (succeeded(reply)) return reply.data
  throw new ScanError(reply.data === undefined ? reply.msg : refused)
}
/** Why a scan adds no line, as the user reads it. */
class ScanError extends Error {}

/** Finds the spare part for a scanned text, with its holder's stock. */
async function findSpare(text: string, { heldBy, source }: StockForm, holder: Holder): Promise<FoundSpare | undefined> {
  const { store_id, user_id } = holder
  const isWithEngineer = heldBy === 'user' || heldBy === 'engineer'
  if (isServerUrl(text)) {
    const qrcode_param = codeOnLabel(text)
    if (qrcode_param === text) return undefined
    const target = await dataOrThrow(get_qr_data({ type: 'scan', qrcode_param }))
    if (target.type !== 'spare') return undefined
    const spare = await dataOrThrow(spare_detail({ id: target.id }))
    // `spare` has the stock of the whole company, not the holder's.
    if (isWithEngineer) return dataOrThrow(loadEngineerStock(spare, holder, source))
    // Without a store, the spare part may be in any.
    return store_id ? dataOrThrow(loadStoreStock(spare, holder)) : { spare }
  }
  const query = { page: 1, pageSize: 10, qrcode_param: text }
  if (isWithEngineer) {
    const { list } = await dataOrThrow(my_stock({ ...query, ...(user_id && { repair_man_id: user_id }) }))
    return list[0] && ofEngineer(list[0])
  }
  // A refusal may have other reasons, but for a shortage it counts as an unknown spare part.
  const refused = heldBy === 'nobody' ? UNKNOWN : '操作失败'
  const { list } = await dataOrThrow(spare_all({ ...query, store_id: store_id ?? 0 }), refused)
  return list[0] && { spare: { ...list[0], id: list[0].spare_id || list[0].id }, holder: store_id ? holder : undefined }
}

/** Returns the message if the spare part is out of stock. */
function stockError({ isNew, heldBy, conditions }: StockForm, { held }: StockLine): string | undefined {
  if (isNew || heldBy === 'lines' || heldBy === 'nobody') return undefined
  if (!conditions.includes('good')) return held.damaged > 0 ? undefined : '该物料损耗库存为0'
  const isInStock = heldBy === 'store' ? conditions.some(condition => held[condition] > 0) : held.good > 0
  return isInStock ? undefined : '该物料库存为0，请先进行物料入库操作'
}

async function loadSpare(text: string, form: StockForm, holder: Holder) {
  const found = await findSpare(text, form, holder)
  if (!found) throw new ScanError(UNKNOWN)
  return found
}

/** Asks for the store, unless there is only one. */
async function chooseStore(): Promise<Holder | undefined> {
  const stores = await fetchWithLoading(() => dataOrThrow(allStores()))
  if (!stores) return undefined
  const store = stores.list.length === 1 ? stores.list[0] : await pick({ title: '选择仓库', all: stores.list })
  return store && { store_id: store.id, name: store.name }
}

/** Scans a spare part. Returns a new line for it, or its existing line with one more piece. */
export async function scanLine(form: StockForm, holder: Holder, lines: StockLine[]): Promise<StockLine | undefined> {
  const text = await scan()
  if (!text) return undefined
  try {
    const found = await fetchWithLoading(() => loadSpare(text.trim(), form, holder))
    if (!found) return undefined
    const rules = await ask(loadStockRules(), 'silent')
    const serialized = !form.counted && !!rules?.serialized
    const line = lineFor(found.spare, serialized, { holder: found.holder })
    const error = stockError(form, line)
    if (error) throw new ScanError(error)
    if (form.heldBy === 'lines') {
      // Without a store, the stock is that of the whole company.
      line.stockUnknown = !line.holder
      line.holder ??= await chooseStore()
      if (!line.holder) return undefined
      line.placed = true
    }
    return await withPieces(form, line, lines, serialized)
  } catch (error) {
    if (!(error instanceof ScanError)) throw error
    showToast(error.message)
    return undefined
  }
}

/** Adds a piece to the scanned line, or serial numbers that the user enters. */
async function withPieces(form: StockForm, scanned: StockLine, lines: StockLine[], serialized: boolean) {
  const condition = firstCondition(form, scanned)
  const existing = lines.find(line => keyOf(line) === keyOf(scanned))
  const line = existing ? withCurrentStock(existing, scanned) : scanned
  const method = line.strict ? '序列号输入' : serialized ? await askWhich('数量添加', '序列号输入') : '数量添加'
  if (!method) return undefined
  const numbered = method === '序列号输入'
  // If the way of counting changes, the old pieces are dropped.
  const before = existing && !!existing.numbered === numbered ? line : { ...line, numbered, asked: noLots() }
  if (!numbered) {
    const num = addUp(before.asked[condition].num, 1)
    return withLot(before, condition, { num: form.capped ? Math.min(num, line.held[condition]) : num, serials: [] })
  }
  const from = form.isNew || !line.holder ? ('new' as const) : line.holder
  const taken = numbersOnOtherLines(lines, line)
  const serials = await editSerials({
    spare: line.spare,
    condition,
    serials: before.asked[condition].serials,
    from,
    taken,
  })
  return serials?.length ? withLot(before, condition, lotOf(serials)) : undefined
}
