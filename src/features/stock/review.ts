import { documentTypes } from '@/api/endpoints/documentTypes'
import {
  getSpareStockOutboundLog,
  type OutboundStep,
  spare_shenhe_detail,
  type StockDocument,
} from '@/api/endpoints/spare'
import { is } from '@/api/flags'
import type { Id } from '@/api/id'
import { type Reply, settle, succeeded } from '@/api/request'
import { refuseChanged } from '@/ui/records/unchanged'
import { isFromMall, kindOf } from './documents'
import {
  type Column,
  type Holder,
  keyOf,
  type Lots,
  numbersOf,
  issueColumns,
  pack,
  serialColumns,
  type Condition,
  conditionNames,
  type StockLine,
  withLot,
  withoutNumbers,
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

const NO_RULES: Reply<never> = { code: 0, msg: '加载失败，请稍后重试', data: undefined as never }

/**
 * Moves a line to another place, without its serial numbers. New and returned pieces keep theirs. Back in the saved
 * place with the saved quantity, the line gets them again.
 */
export function moveLine(
  { document, lines }: Pick<Review, 'document' | 'lines'>,
  line: StockLine,
  holder: Holder,
  held: StockLine['held'],
): StockLine {
  if (kindOf(document).isNew || document.type === documentTypes.giveBack) return { ...line, holder, held }
  const moved = { ...line, holder, held, asked: withoutNumbers(line.asked), now: line.now && withoutNumbers(line.now) }
  const saved = lines.find(({ id }) => id === line.id)
  if (!saved || keyOf(saved) !== keyOf(moved)) return moved
  return conditions
    .filter(condition => saved.asked[condition].num === moved.asked[condition].num)
    .reduce((restored: StockLine, condition) => withLot(restored, condition, saved.asked[condition]), moved)
}

/** Loads a document with its log, or fails: without the log, pieces could be issued twice. */
export async function loadReview(id: Id): Promise<Reply<Review>> {
  const [documentReply, logReply, rules] = await Promise.all([
    settle(spare_shenhe_detail({ id })),
    settle(getSpareStockOutboundLog({ spare_inout_id: id })),
    loadStockRules(),
  ])
  if (!succeeded(documentReply)) return documentReply as Reply<never>
  if (!succeeded(logReply)) return logReply as Reply<never>
  if (!rules) return NO_RULES
  const document = documentReply.data
  const log = logReply.data.list
  const inSteps = isInSteps(document, log, rules)
  const saved = savedLines(document, rules)
  const issued = issuedOf(saved, log)
  const lines = saved.map((line, index): StockLine => {
    return inSteps ? { ...line, now: is(document.status, 0) ? line.asked : issued[index] } : line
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
  return !!kindOf(document).steps && hasSteps && (is(document.status, 0) || progress !== 0)
}

/** The lines of an approved document with the pieces that are not issued yet. By default, all are issued now. */
export const linesToIssue = ({ lines, log }: Review): StockLine[] => {
  const left = unissuedOf(lines, log)
  return lines.map((line, index) => ({ ...line, asked: left[index]!, now: left[index] }))
}

const conditions: Condition[] = ['good', 'damaged']
const MISMATCH = '开启严密模式后，数量与序列号数量必须保持一致'

/**
 * Returns the last error in a step, with the spare part's name. `strictly`: strict spare parts need a serial number for
 * every piece or, with `issued`, for every piece issued now.
 */
export function outboundError(lines: StockLine[], strictly: boolean | 'issued'): string | undefined {
  return lines
    .flatMap(({ spare, strict, asked, now = asked }) => {
      const differs = ({ num, serials }: Lots[Condition]) => num !== serials.length
      const checked = strictly === 'issued' ? [now] : [asked, now]
      const isMismatched =
        strictly && strict && checked.some(lots => conditions.some(condition => differs(lots[condition])))
      const findUnrequested = (condition: Condition) =>
        numbersOf(now[condition]).filter(number => !numbersOf(asked[condition]).includes(number))
      const errors = [
        isMismatched && MISMATCH,
        ...conditions.map(
          condition =>
            now[condition].num > asked[condition].num &&
            `本次${conditionNames[condition]}数量不能大于申请${conditionNames[condition]}数量`,
        ),
        ...conditions.map(condition => {
          const numbers = findUnrequested(condition)
          return (
            numbers.length > 0 &&
            `本次${conditionNames[condition]}序列号中：${numbers}，不存在于申请${conditionNames[condition]}序列号`
          )
        }),
      ]
      return errors
        .filter(error => error !== false && error !== undefined)
        .map(message => `${spare.spare_name ?? ''} 物料：${message}`)
    })
    .at(-1)
}

/** Returns the error in a review without a work flow. */
export function reviewError(review: Review, lines: StockLine[], agreed: boolean): string | undefined {
  const { document, inSteps } = review
  const error = inSteps ? outboundError(lines, false) : undefined
  if (error || !agreed) return error
  if (kindOf(document).needsStore && lines.some(({ holder }) => !holder?.store_id)) return '部分物料未选择仓库'
  return movedError(review, lines)
}

/** Returns the error if a strict spare part was moved and lacks its new serial numbers. */
export function movedError({ lines: saved }: Review, lines: StockLine[]): string | undefined {
  const lacksNumbers = ({ strict, asked }: StockLine) =>
    strict && conditions.some(condition => asked[condition].num > asked[condition].serials.length)
  const lacking = lines.find((line, index) => lacksNumbers(line) && !lacksNumbers(saved[index]!))
  return lacking && `${lacking.spare.spare_name ?? ''} 物料：${MISMATCH}`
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
