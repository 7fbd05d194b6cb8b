import { documentTypes } from '@/api/endpoints/documentTypes'
import type { StockDocument, StockDocumentRow } from '@/api/endpoints/spare'
import { is } from '@/api/flags'
import { listOf } from '@/ui/forms/definition'
import type { Condition } from './lines'

interface Kind {
  name: string
  /** The conditions of its pieces. */
  conditions: Condition[]
  /** The holder that the reviewer can change on a line. */
  holder?: 'store' | 'engineer'
  /** For an approval, each line needs a store. */
  needsStore?: true
  /** The pieces can be issued in steps. */
  steps?: true
  /** Choosing people for the next step of a work flow also sends the lines. */
  sentWithPeople?: true
  /** The pieces are new: no stock limits them, and their serial numbers are new, too. */
  isNew?: true
}

const both: Condition[] = ['good', 'damaged']

/** The stock documents by their type. */
export const kinds: Record<number, Kind> = {
  [documentTypes.stockIn]: { name: '入库', conditions: both, holder: 'store', needsStore: true, isNew: true },
  [documentTypes.stockOut]: { name: '出库', conditions: both, holder: 'store', steps: true, sentWithPeople: true },
  [documentTypes.loss]: { name: '盘点报损', conditions: both },
  [documentTypes.surplus]: { name: '盘点报溢', conditions: both, isNew: true },
  [documentTypes.draw]: { name: '师傅领料', conditions: ['good'], holder: 'store', needsStore: true, steps: true },
  [documentTypes.giveBack]: { name: '师傅归还', conditions: both, holder: 'store', needsStore: true },
  [documentTypes.allot]: {
    name: '师傅调拨(仓库)',
    conditions: ['good'],
    holder: 'store',
    steps: true,
    sentWithPeople: true,
  },
  [documentTypes.transfer]: {
    name: '师傅调拨(师傅)',
    conditions: ['good'],
    holder: 'engineer',
    steps: true,
    sentWithPeople: true,
  },
  [documentTypes.recovery]: { name: '损耗回收', conditions: ['damaged'] },
  [documentTypes.scrap]: { name: '损耗废弃', conditions: ['damaged'] },
  [documentTypes.repair]: { name: '损坏维修项目修复', conditions: ['damaged'] },
  [documentTypes.shortage]: { name: '缺货上报', conditions: ['good'] },
}

export const kindOf = ({ type }: Pick<StockDocumentRow, 'type'>): Kind => kinds[type] ?? { name: '', conditions: both }

export const isFromMall = ({ type, apply_mall_order_id }: Pick<StockDocument, 'type' | 'apply_mall_order_id'>) =>
  type === documentTypes.stockOut && Number(apply_mall_order_id) > 0

export const typeName = (document: Pick<StockDocument, 'type' | 'apply_mall_order_id'>) =>
  kindOf(document).name + (isFromMall(document) ? '(商城)' : '')

export interface State {
  text: string
  color: string
}

const pending = (text: string): State => ({ text, color: 'var(--orange)' })
const done = (text: string): State => ({ text, color: 'var(--blue)' })
const refused = (text: string): State => ({ text, color: 'var(--red)' })

/** The state of a document's review; for approved shortages, whether they were handled. */
export function stateOf({ type, status, is_handle }: Pick<StockDocumentRow, 'type' | 'status' | 'is_handle'>) {
  if (status === 0) return pending('待审核')
  if (status === 2) return refused('已拒绝')
  if (type !== documentTypes.shortage) return done('已审核')
  return [undefined, done('已处理'), pending('待处理')][Number(is_handle)]
}

/** The progress of issuing; undefined if not issued in steps. */
export const outboundOf = ({ is_all_outbound }: Pick<StockDocumentRow, 'is_all_outbound'>): State | undefined =>
  [undefined, done('已出库'), pending('部分出库'), pending('待出库')][Number(is_all_outbound)]

/** Whether some (2) or all (3) pieces are not issued yet. */
export const hasUnissued = ({ is_all_outbound }: Pick<StockDocumentRow, 'is_all_outbound'>) =>
  is(is_all_outbound, 2) || is(is_all_outbound, 3)

/** A shortage can await its review and its handling at the same time. */
export const shortageStates = ({ status, is_handle }: Pick<StockDocumentRow, 'status' | 'is_handle'>): State[] => [
  ...(status === 0 ? [pending('待审核')] : []),
  ...(is(is_handle, 2) ? [pending('待处理')] : []),
  ...(is(is_handle, 1) ? [done('已处理')] : []),
  ...(status === 2 ? [refused('已拒绝')] : []),
]

/** Converts a filter's days to times, from the start of the first to the end of the last. */
export function momentsOf(days: unknown): string[] | undefined {
  const [start, end] = listOf(days)
  return start ? [`${start} 00:00:00`, `${end} 23:59:59`] : undefined
}

export interface Documents {
  list: StockDocumentRow[]
  total?: number
}

/** The query of a list, besides its filters. */
export interface DocumentQuery extends Record<string, unknown> {
  page: number
  pageSize: number
  keyword: string
}
