import { documentTypes } from '@/api/endpoints/documentTypes'
import type { FieldDef } from '@/api/fields'
import { appField } from '@/ui/forms/definition'
import {
  type Column,
  type Holder,
  isEmptyLine,
  numbersOf,
  pack,
  serialColumns,
  type Scope,
  type Condition,
  type StockLine,
} from './lines'
import { sources, type SpareSource } from './sources'

/** A store or an engineer. */
export interface Chosen {
  id: number
  name?: string
}

/** The answers of a stock form, besides those to the company's own fields. */
export interface StockAnswers {
  store_id: Chosen
  /** The engineer who gives. */
  staff_id: Chosen
  /** The engineer who receives. */
  distribution_user_id: Chosen
  /** The engineer whose pieces somebody else returns. */
  user_id: Chosen
  spare_ids: StockLine[]
}
type Answers = Partial<StockAnswers>

export interface StockForm extends Scope {
  title: string
  /** The document type whose fields the form loads. */
  fieldsOfType?: number
  /** `fixed` replaces the server's fields, `added` comes before them. */
  fixed?: FieldDef[]
  added?: FieldDef[]
  /** The server's fields that the form leaves out. */
  dropped: string[]
  /** The holder of the pieces: the form's store, a store on each line, the user, a chosen engineer, or nobody yet. */
  heldBy: 'store' | 'lines' | 'user' | 'engineer' | 'nobody'
  source: SpareSource
  /** The keys under which the lines are sent. */
  columns: Column[]
  /** The rest of the request, besides lines and fields. */
  body: (answers: Answers, lines: StockLine[]) => Record<string, unknown>
  /** Sends none of the company's own fields. At least one line is required, and each must be complete. */
  bare?: true
}

const both: Condition[] = ['good', 'damaged']
const droppedByDefault = ['distribute_type', 'staff_id']
const quantityColumns: Column[] = ['spare_ids', 'store_ids', 'nums', 'huaijian_num']

/** The stores of the lines; without lines, that of the form. */
const storesOf = (answers: Answers, lines: StockLine[]) => {
  const stores = lines.map(({ holder }) => holder?.store_id)
  return lines.length ? stores : [answers.store_id?.id]
}

const stockForm = (type: number, title: string, more: Partial<StockForm>): StockForm => ({
  title,
  fieldsOfType: type,
  dropped: droppedByDefault,
  conditions: both,
  heldBy: 'store',
  source: sources.all,
  columns: [...quantityColumns, ...serialColumns],
  body: (answers, lines) => ({ type, store_id: storesOf(answers, lines) }),
  ...more,
})

const draw = stockForm(documentTypes.draw, '我的申请', {
  dropped: [...droppedByDefault, 'store_id'],
  conditions: ['good'],
  heldBy: 'lines',
  source: sources.stores,
  columns: ['spare_ids', 'nums', 'store_ids', 'spare_serial_arr'],
  body: () => ({ type: documentTypes.draw }),
})

const giveBack = stockForm(documentTypes.giveBack, '归还物料', {
  dropped: [],
  capped: true,
  heldBy: 'user',
  choosesCondition: true,
  source: sources.own,
  columns: ['spare_ids', 'nums', 'huaijian_nums', 'spare_serial_arr', 'spare_huaijian_serial_arr'],
  body: ({ store_id }) => ({ type: String(documentTypes.giveBack), store_id: store_id?.id ?? '' }),
})

export const stockForms = {
  in: stockForm(documentTypes.stockIn, '新建入库单', {
    isNew: true,
    columns: [...quantityColumns, ...serialColumns, 'cost_price_arr'],
  }),
  out: stockForm(documentTypes.stockOut, '新建出库单', {
    capped: true,
    source: sources.store,
    columns: [...quantityColumns, ...serialColumns, 'bjremark'],
  }),
  loss: stockForm(documentTypes.loss, '报损单', { capped: true }),
  surplus: stockForm(documentTypes.surplus, '报溢单', { isNew: true }),
  draw,
  /** Edits a pending draw, with the stock of its first store or, if it has none, of all stores. */
  redraw: {
    ...draw,
    title: '编辑申请',
    source: query => (query.holder?.store_id ? sources.all : sources.stores)(query),
    body: () => ({}),
  },
  /** From a store to an engineer, with the same fields as a transfer between engineers. */
  allot: stockForm(documentTypes.transfer, '仓库调拨', {
    conditions: ['good'],
    capped: true,
    source: sources.store,
    columns: [...quantityColumns, 'spare_serial_arr'],
    body: ({ store_id, distribution_user_id }) => ({
      type: documentTypes.allot,
      store_id: store_id?.id,
      distribution_user_id: distribution_user_id?.id,
    }),
  }),
  repair: stockForm(documentTypes.repair, '新增损坏维修项目修复', {
    fixed: [
      appField('store_id', '选择仓库', 'select'),
      appField('spare_ids', '选择物料', 'select'),
      appField('remark', '备注', 'textarea'),
    ],
    conditions: ['damaged'],
    capped: true,
    source: sources.store,
    bare: true,
    columns: ['spare_ids', 'huaijian_num', 'spare_huaijian_serial_arr'],
    body: ({ store_id }) => ({ type: documentTypes.repair, store_id: store_id?.id }),
  }),
  giveBack,
  /** Gives back another engineer's pieces. */
  giveBackFor: {
    ...giveBack,
    heldBy: 'engineer',
    added: [appField('user_id', '选择师傅', 'select', { is_require: 1 })],
    body: (answers, lines) => ({ ...giveBack.body(answers, lines), user_id: answers.user_id?.id }),
  },
  /** Edits a pending return. */
  editGiveBack: {
    ...giveBack,
    title: '我的申请',
    body: ({ store_id }, lines) => ({ store_id: store_id?.id ?? '', store_ids: lines.map(() => store_id?.id ?? '') }),
  },
  transfer: stockForm(documentTypes.transfer, '师傅调拨', {
    dropped: ['distribute_type', 'store_id'],
    conditions: ['good'],
    capped: true,
    maxMessage: '数量不能再多了',
    heldBy: 'engineer',
    source: sources.usable,
    columns: ['spare_ids', 'nums'],
    body: ({ staff_id, distribution_user_id }, lines) => ({
      type: documentTypes.transfer,
      staff_id: staff_id?.id ?? 0,
      distribution_user_id: distribution_user_id?.id,
      spare_serial_arr: lines.map(({ asked, numbered }) => (numbered ? numbersOf(asked.good) : null)),
    }),
  }),
  shortage: stockForm(documentTypes.shortage, '新增缺货上报', {
    conditions: ['good'],
    heldBy: 'nobody',
    source: sources.catalogue,
    // Missing pieces have no serial numbers yet.
    counted: true,
    columns: ['spare_ids', 'nums', 'huaijian_num', ...serialColumns],
    body: () => ({ type: documentTypes.shortage }),
  }),
} satisfies Record<string, StockForm>
export type StockFormName = keyof typeof stockForms

/**
 * The forms that share a page, with their numbers in its address. These are not always the document's type: 11 edits a
 * pending draw, and 12 is a repair.
 */
export const formNumbers = {
  in: 1,
  out: 2,
  loss: 3,
  surplus: 4,
  draw: 5,
  allot: 7,
  redraw: 11,
  repair: 12,
} satisfies Partial<Record<StockFormName, number>>

/** Returns the form for a number in the address. */
export function formByNumber(number: string): StockFormName {
  const names = Object.keys(formNumbers) as (keyof typeof formNumbers)[]
  return names.find(name => String(formNumbers[name]) === number) ?? 'in'
}

const storeHolder = (store?: Chosen): Holder | undefined => store && { store_id: store.id, name: store.name ?? '' }

/** The holder of the form's pieces; undefined until chosen. For a return, `store_id` is the store that gets them. */
export function holderOf({ heldBy }: StockForm, { store_id, staff_id, user_id }: Answers): Holder | undefined {
  if (heldBy === 'store') return storeHolder(store_id)
  if (heldBy === 'lines' && store_id) return storeHolder(store_id)
  if (heldBy === 'user') return { store_id: store_id?.id, name: '' }
  if (heldBy !== 'engineer') return { name: '' }
  const engineer = staff_id ?? user_id
  return engineer && { user_id: engineer.id, store_id: user_id && store_id?.id, name: engineer.name ?? '' }
}

/** Lines from stock warnings have no store of their own, so they get the form's. */
export function withFormStore(form: StockForm, { spare_ids = [], store_id }: Answers): StockLine[] {
  const holder = form.heldBy === 'store' ? storeHolder(store_id) : undefined
  return spare_ids.map(line => (line.holder || !holder ? line : { ...line, holder }))
}

/** Builds the request. The company's fields can't overwrite the document's own keys. */
export function bodyOf(form: StockForm, answers: Answers, fields: Record<string, unknown>) {
  const lines = withFormStore(form, answers)
  return { ...fields, ...form.body(answers, lines), ...pack(lines, form.columns) }
}

/** Returns the message if the store or engineer has not been chosen yet. `first`: a word such as 先 for the message. */
export function missingHolder(form: StockForm, answers: Answers, first = '') {
  if (holderOf(form, answers)) return undefined
  if (form.heldBy === 'store') return `请${first}选择仓库`
  return form.added ? '请选择师傅' : `请${first}选择出货师傅`
}

/** Returns the error in the chosen store and engineers. */
export function partyError(form: StockForm, answers: Answers): string | undefined {
  const { staff_id, distribution_user_id } = answers
  if (form.heldBy === 'store' && !answers.store_id) return '请选择仓库'
  if (form.fieldsOfType === documentTypes.transfer && !distribution_user_id) return '请选择师傅'
  if (staff_id && staff_id.id === distribution_user_id?.id) return '出货师傅与师傅为同一人'
  return undefined
}

const nameOf = ({ spare }: StockLine) => spare.spare_name || '物料'

function repairError(line: StockLine): string | undefined {
  const { asked, held, strict } = line
  const name = nameOf(line)
  const { num, serials } = asked.damaged
  if (!num) return `${name}：修复数量为0时，不能提交`
  if (num > held.damaged) return `${name}：修复数量不能大于损耗库存`
  if (strict && serials.length !== num) return `${name}：修复数量和序列号数量不一致`
  return undefined
}

/** Returns the error in the lines. Unless the form is `bare`, only empty lines are refused here. */
export function linesError({ bare }: StockForm, { spare_ids = [] }: Answers): string | undefined {
  if (bare) return spare_ids.length ? spare_ids.map(repairError).find(Boolean) : '请选择物料'
  // Strict lines from stock warnings are empty until they get serial numbers.
  const empty = spare_ids.find(isEmptyLine)
  return empty && `${nameOf(empty)}：数量为0时，不能提交`
}

/** The lines that a form starts with, such as those from stock warnings. */
export interface StockFormGiven {
  stock_lines: StockLine[]
}
