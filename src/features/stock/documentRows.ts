/*
 * Turns a stock document and its lines into rows of a name and a value for display. `headRows` and
 * `moreRows` cover the document, while `lineRows` joins the smaller row functions for one line. A
 * row that doesn't apply is not removed here: its condition leaves a falsy value such as `false`
 * or undefined. Most quantities are therefore made texts, since '0' is truthy and 0 is not.
 */
import { documentTypes } from '@/api/endpoints/documentTypes'
import type { StockDocument } from '@/api/endpoints/spare'
import { can } from '@/api/rights'
import { readSaved } from '@/ui/forms/answers'
import type { ValueRow } from '@/ui/forms/rows'
import { yuan } from '@/ui/money'
import { kindOf, outboundOf, stateOf } from './documents'
import { type Lot, numbersOf, priceOf, specOf, type StockLine } from './lines'

const row = (name: string, field_value: unknown): ValueRow => ({ name, field_value })
/**
 * Rows come in the order in which the keys are written. Names must differ within one call, as a
 * repeated key would replace the earlier value.
 */
const rows = (values: Record<string, unknown>) => Object.entries(values).map(([name, value]) => row(name, value))

/** The first rows in a document's head. */
export function headRows(document: StockDocument, inSteps: boolean): ValueRow[] {
  const { type, manager_name, distribution_user_name: writer } = document
  // A return names both people. Other documents name one: the writer or, if that is empty, the
  // manager.
  const people =
    type === documentTypes.giveBack ? { 制单人: writer, 申请人: manager_name } : { 操作人: writer || manager_name }
  return rows({
    出库状态: inSteps && outboundOf(document)?.text,
    单据编号: document.order_sn,
    ...people,
    操作日期: document.create_time,
    备注信息: document.remark,
  })
}

/** The types of fields that are shown last. */
const lastTypes = ['image', 'audio', 'video', 'sign']
/**
 * A field without a type counts as '' and so stays among the earlier ones.
 */
const isLast = (field: ValueRow) => lastTypes.includes(readSaved(field).fieldType ?? '')

/** The giver and receiver, the company's own fields, and the result of the review. */
export function moreRows(document: StockDocument): ValueRow[] {
  const { type, status, self_field_list: fields = [], sh_user_name, sh_time, refund_content } = document
  // Status 2 with the reason 缺件 gives 已拒绝，缺件; without a reason, `filter` also drops the comma.
  // Status 0 would read as refused here, so the row below leaves it out.
  const verdict = [status === 1 ? '已通过' : '已拒绝', refund_content].filter(Boolean).join('，')
  return [
    ...rows({
      出货师傅: type === documentTypes.transfer && document.staff_name,
      出货仓库: type === documentTypes.allot && document.store_name,
      入货师傅: (type === documentTypes.allot || type === documentTypes.transfer) && document.manager_name,
      仓库: type === documentTypes.repair && document.store_name,
    }),
    ...fields.filter(field => !isLast(field)),
    ...fields.filter(isLast),
    ...rows({ 审核人: sh_user_name, 审核时间: sh_time, 审核意见: status !== 0 && verdict }),
  ]
}

const listNumbers = (lot: Lot) => numbersOf(lot).join('\n')
/** The issued serial numbers, unless all were issued. */
const listIssued = (asked: Lot, issued: Lot) => issued.serials.length !== asked.serials.length && listNumbers(issued)

/** A line's details, besides its quantities. A shortage has no place and no price yet. */
export function spareRows(
  { type }: StockDocument,
  { spare, holder, money }: StockLine,
  maySeePrice = can('spare', 'check_cost_price'),
): ValueRow[] {
  if (type === documentTypes.shortage) return rows({ 物料编号: spare.spare_code, '规格/型号': specOf(spare) })
  // Only a stock-in passes the line's own `money` to `priceOf`; other types show the `money` of
  // the spare part.
  const price = type === documentTypes.stockIn ? priceOf({ money, spare }) : spare.money
  return rows({
    [type === documentTypes.transfer ? '出货师傅' : '仓库']: holder?.name,
    物料编号: spare.spare_code,
    规格型号: specOf(spare),
    成本价: maySeePrice && yuan(price),
  })
}

export const remarkRows = ({ type }: StockDocument, { remark }: StockLine) =>
  rows({ 备注: type === documentTypes.stockOut && remark })

/** The stock of the line's store or engineer. */
export function heldRows({ type }: StockDocument, { held }: StockLine): ValueRow[] {
  // In returns and transfers the pieces are with an engineer, so the stock is labelled as the
  // engineer's.
  const holderName = type === documentTypes.giveBack || type === documentTypes.transfer ? '师傅' : '仓库'
  return type === documentTypes.shortage
    ? []
    : rows({ [`${holderName}良品`]: `${held.good}`, [`${holderName}损耗`]: `${held.damaged}` })
}

/** The quantities to issue now, if the document is issued in steps. */
export const issueRows = (document: StockDocument, { now }: StockLine) =>
  rows({
    本次良品: now && `${now.good.num}`,
    本次损耗: now && kindOf(document).conditions.includes('damaged') && `${now.damaged.num}`,
  })

/** The rows of a read-only line. `withHeld` adds the stock of its store or engineer. */
export function lineRows(document: StockDocument, line: StockLine, inSteps: boolean, withHeld = inSteps): ValueRow[] {
  const { asked, spare } = line
  if (document.type === documentTypes.shortage)
    return [
      ...spareRows(document, line),
      ...rows({
        缺货数量: asked.good.num && `${asked.good.num}`,
        处理状态: document.status === 1 && stateOf({ ...document, is_handle: line.is_handle })?.text,
      }),
    ]
  // Falsy unless the document is approved and issued in steps, which switches off all the 出库 rows
  // below. With three serial numbers asked and two issued, the two are listed; with three issued,
  // `listIssued` returns false, as the list would repeat the one above.
  const issued = inSteps && document.status === 1 && line.now
  const { conditions } = kindOf(document)
  // In steps, asked and issued quantities stand together, so 良品 becomes 申请良品 beside 出库良品.
  const prefix = inSteps ? '申请' : ''
  return [
    ...spareRows(document, line),
    ...rows({ 总造价: !inSteps && Number(spare.sale_price) && yuan(spare.sale_price) }),
    ...(withHeld ? heldRows(document, line) : []),
    ...rows({
      [`${prefix}良品`]: conditions.includes('good') && `${asked.good.num}`,
      [`${prefix}损耗`]: conditions.includes('damaged') && `${asked.damaged.num}`,
      出库良品: issued && `${issued.good.num}`,
      出库损耗: issued && issued.damaged.num,
      良品序列号: listNumbers(asked.good),
      出库良品序列号: issued && listIssued(asked.good, issued.good),
      损耗序列号: listNumbers(asked.damaged),
      出库损耗序列号: issued && listIssued(asked.damaged, issued.damaged),
    }),
    ...remarkRows(document, line),
  ]
}
