import { documentTypes } from '@/api/endpoints/documentTypes'
import {
  getSpareStockOutboundLog,
  type OutboundStep,
  spare_shenhe_detail,
  type StockDocument,
} from '@/api/endpoints/spare'
import type { Id } from '@/api/id'
import { type Reply, settle, succeeded } from '@/api/request'
import { refuseChanged } from '@/ui/records/refuseChanged'
import { isFromMall, kindOf } from './documents'
import {
  type Column,
  numbersOf,
  issueColumns,
  pack,
  serialColumns,
  type Condition,
  conditionNames,
  type StockLine,
} from './lines'
import { issuedOf, lineOf, unissuedOf } from './saved'
import { loadStockRules, type StockRules } from './stockRules'

/** A document with all data for its review. */
export interface Review {
  document: StockDocument
  lines: StockLine[]
  log: OutboundStep[]
  rules: StockRules
  /** The pieces are issued in steps. */
  inSteps: boolean
}

/**
 * Loads a document with its log, or fails: without the log, pieces could be issued twice. `read-only`: the user may lack
 * the right to read the log.
 */
export async function loadReview(id: Id, mode?: 'read-only'): Promise<Reply<Review>> {
  const [documentReply, logReply, rulesReply] = await Promise.all([
    settle(spare_shenhe_detail({ id })),
    settle(getSpareStockOutboundLog({ spare_inout_id: id })),
    loadStockRules(),
  ])
  if (!succeeded(documentReply)) return documentReply as Reply<never>
  const isRefused = mode && !succeeded(logReply) && logReply.data !== undefined
  if (!succeeded(logReply) && !isRefused) return logReply as Reply<never>
  if (!succeeded(rulesReply)) return rulesReply as Reply<never>
  const document = documentReply.data
  const log = isRefused ? [] : logReply.data.list
  const rules = rulesReply.data
  const inSteps = isInSteps(document, log, rules)
  const saved = savedLines(document, rules)
  const issued = isRefused ? [] : issuedOf(saved, log)
  const lines = saved.map((line, index): StockLine => {
    return inSteps ? { ...line, now: document.status === 0 ? line.asked : issued[index] } : line
  })
  return { ...documentReply, data: { document, lines, log, rules, inSteps } }
}

const savedLines = (document: StockDocument, { serialized }: StockRules) =>
  (document.detail_data ?? []).map(line => lineOf(line, document, serialized))

/**
 * The values that a document has saved for a line. Photos are left out, since their addresses may change with each
 * load.
 */
export const savedValues = ({ spare, holder, asked, money, remark }: StockLine) => [
  spare.id,
  holder,
  ...conditions.flatMap(condition => [asked[condition].num, numbersOf(asked[condition])]),
  money,
  remark,
]

/** Refuses a decision about lines that have changed since they were read. */
export const refuseChangedLines = ({ document, rules }: Review) =>
  refuseChanged(
    document,
    () => spare_shenhe_detail({ id: document.id }),
    current => savedLines(current, rules).map(savedValues),
    '物料',
  )

/** Whether a document is issued in steps. If not, it has `is_all_outbound` 0 after its approval. */
function isInSteps(document: StockDocument, log: OutboundStep[], rules: StockRules) {
  const progress = Number(document.is_all_outbound)
  const hasSteps = rules.inSteps || progress > 0 || log.length > 0
  return !!kindOf(document).steps && hasSteps && (document.status === 0 || progress !== 0)
}

/** The lines of an approved document with the pieces that are not issued yet. By default, all are issued now. */
export const linesToIssue = ({ lines, log }: Review): StockLine[] => {
  const left = unissuedOf(lines, log)
  return lines.map((line, index) => ({ ...line, asked: left[index]!, now: left[index] }))
}

const conditions: Condition[] = ['good', 'damaged']

/** Whether a strict spare part lacks serial numbers for its requested pieces, or for those to issue now. */
const lacksNumbers = ({ strict, ...line }: StockLine, pieces: 'asked' | 'now') =>
  strict && conditions.some(condition => line[pieces]![condition].num !== line[pieces]![condition].serials.length)

/** Returns the error for lines that lack serial numbers. It names the last of them. */
function numbersError(lines: StockLine[]) {
  const last = lines.at(-1)
  return last && `${last.spare.spare_name ?? ''} 物料：开启严密模式后，数量与序列号数量必须保持一致`
}

/** Returns the error if a strict spare part lacks serial numbers. */
export const strictError = (lines: StockLine[], pieces: 'asked' | 'now') =>
  numbersError(lines.filter(line => lacksNumbers(line, pieces)))

/** Returns the error if a strict spare part lacks serial numbers since its line was moved. */
export const movedError = ({ lines: saved }: Review, lines: StockLine[]) =>
  numbersError(lines.filter((line, index) => lacksNumbers(line, 'asked') && !lacksNumbers(saved[index]!, 'asked')))

/** Returns the error in an approval without a work flow. */
export function approvalError(review: Review, lines: StockLine[]): string | undefined {
  const lacksStore = kindOf(review.document).needsStore && lines.some(({ holder }) => !holder?.store_id)
  return lacksStore ? '部分物料未选择仓库' : movedError(review, lines)
}

const placeColumnOf = ({ type }: StockDocument): Column => (type === documentTypes.transfer ? 'staff_ids' : 'store_ids')

/** Converts the reviewed lines for the server. */
export function reviewBody({ document, inSteps }: Pick<Review, 'document' | 'inSteps'>, lines: StockLine[]) {
  const { type } = document
  const keys: Column[] = ['spare_ids', 'nums', 'huaijian_num', ...serialColumns, placeColumnOf(document)]
  if (type === documentTypes.stockIn) keys.push('cost_price_arr')
  if (inSteps) keys.push(...issueColumns)
  return pack(lines, keys)
}

/** Converts the lines of a further step: all of them, even those without pieces to issue. */
export const issueBody = (document: StockDocument, lines: StockLine[]) =>
  pack(lines, [
    'spare_ids',
    ...issueColumns,
    placeColumnOf(document),
    ...(document.type === documentTypes.stockOut ? (['bjremark'] as const) : []),
  ])

/** Returns a check that a mall order has as many serial numbers as pieces. */
export function mallError(document: StockDocument, condition: Condition, num: number) {
  if (!isFromMall(document)) return undefined
  return (serials: unknown[]) =>
    serials.length === num ? undefined : `商城购买数量与${conditionNames[condition]}序列号数量不符`
}
