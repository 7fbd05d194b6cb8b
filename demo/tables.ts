import type { FieldDef, SavedValue, SelfFieldEntry } from '../src/api/fields'
import { may } from './people.ts'
import { type Handlers, type Params, Refusal, Success } from './answer.ts'
import { listOf, nextId, pageOf, same } from './tools.ts'
import type { Member, World } from './world.ts'

interface Row {
  id: number
  create_time?: string
  /** Answers to the company's own fields. */
  self_field_list?: SavedValue[]
}

/** Whether a row's value matches the query's. */
type Filter<Stored> = (value: never, wanted: never, row: Stored, member: Member) => boolean

export interface Table<Stored extends Row> {
  /** Newest first. Handlers change this list in place. */
  rows: Stored[]
  /** The module with the rights to add, edit and delete; by default everybody may. */
  module?: string
  /** The suffix of these rights' names, such as `_point`. */
  rightSuffix?: string
  /** The form's fields, to check for required answers. */
  fields?: FieldDef[]
  /** Columns searched for a keyword. */
  search?: (keyof Stored & string)[]
  /** The filters, by query parameter. */
  filters?: Partial<Record<string, Filter<Stored>>>
  /** Computed columns to sort by. The outer function runs once per request, the inner one for each comparison. */
  sortBy?: Partial<Record<string, () => (row: Stored) => string | number>>
  /** Whether a member may see a row. */
  isVisible?: (row: Stored, member: Member) => boolean
  /** Further values for replies, such as the names behind ids. */
  more?: (row: Stored, member: Member) => object
  /** Defaults of a new row. */
  defaults?: Partial<Stored>
  /** Refuses invalid values, or completes them. `row`: the stored row, if it is edited. */
  check?: (sent: Partial<Stored>, member: Member, row?: Stored) => void
  /** The reason why a row can't be deleted, if any. */
  inUse?: (row: Stored) => string | undefined | false
  /** The key of a new row's id in the reply. */
  idAs?: string
  /** Full paths that differ from the usual ones. */
  paths?: Partial<Record<'index' | 'detail' | 'add' | 'edit' | 'delete', string>>
}

export const is = (value: unknown, wanted: unknown) => same(value ?? 0, wanted)
export const includesText = (value: unknown, wanted: string) => String(value ?? '').includes(wanted)
export const onDay = (value: unknown, day: string) => String(value ?? '').startsWith(day)
export const inPeriod = (value: unknown, [from = '', to = '9']: string[]) => {
  const day = String(value ?? '').slice(0, 10)
  return !!day && day >= from && day <= to
}

/** Returns the rows that a member may see and that match the query. */
export function findRows<Stored extends Row>(options: Table<Stored>, query: Params, member: Member): Stored[] {
  const { rows, search = [], filters = {}, isVisible = () => true } = options
  const tests = Object.entries(query).flatMap(([name, wanted]) => {
    const filter = filters[name]
    return filter && !isEmpty(wanted)
      ? (row: Stored) => filter(row[name as keyof Stored] as never, wanted as never, row, member)
      : []
  })
  const text = String(query.keyword || query.keywords || '').trim()
  if (text) tests.push(row => search.some(name => includesText(row[name], text)))
  const { self_field, self_field_val } = query
  if (self_field && !isEmpty(self_field_val))
    tests.push(({ self_field_list = [] }) =>
      self_field_list.some(
        ({ name, field_value }) => name === self_field && includesText(field_value, `${self_field_val}`),
      ),
    )
  return rows.filter(row => isVisible(row, member) && tests.every(test => test(row)))
}

/** Creates the endpoints of a list: search, detail, add, edit and delete. */
export function table<Stored extends Row>(world: World, path: string, options: Table<Stored>): Handlers {
  const { rows, module, fields = [], isVisible = () => true, paths = {} } = options
  const shown = (row: Stored, member: Member) => ({ ...row, ...options.more?.(row, member) })

  const requireRight = (member: Member, code: string) => {
    if (module && !may(member, module, code + (options.rightSuffix ?? ''))) throw new Refusal('您没有此操作的权限')
  }
  function find(id: unknown, member: Member) {
    const row = rows.find(one => same(one.id, id) && isVisible(one, member))
    if (!row) throw new Refusal('该记录不存在或已被删除')
    return row
  }

  return {
    [paths.index ?? `${path}/index`](query: Params, member: Member) {
      const found = findRows(options, query, member)
      const page = pageOf(sorted(found, query, options.sortBy), query)
      return { list: page.map(row => shown(row, member)), total: found.length }
    },

    [paths.detail ?? `${path}/detail`]: ({ id }: { id: unknown }, member) => shown(find(id, member), member),

    [paths.add ?? `${path}/add_post`](sent: Params, member) {
      requireRight(member, 'add')
      requireAnswers(fields, sent)
      const values = toRow<Stored>(sent)
      options.check?.(values, member)
      const id = nextId(rows)
      rows.unshift({ ...options.defaults, ...values, id, create_time: world.now() } as Stored)
      return new Success('添加成功', { [options.idAs ?? 'id']: id })
    },

    /** Changes only the values sent; an empty text clears one. */
    [paths.edit ?? `${path}/edit_post`]({ id, ...sent }: Params, member) {
      requireRight(member, 'edit')
      const row = find(id, member)
      requireAnswers(
        fields.filter(({ fieldName, defType }) => (defType === 'system' ? fieldName in sent : 'self_fields' in sent)),
        sent,
      )
      const values = toRow<Stored>(sent)
      options.check?.(values, member, row)
      Object.assign(row, values)
      return new Success('修改成功')
    },

    [paths.delete ?? `${path}/delete`]({ id, ids = id }: Params, member) {
      requireRight(member, 'delete')
      const gone = listOf(ids).map(one => find(one, member))
      for (const row of gone) {
        const reason = options.inUse?.(row)
        if (reason) throw new Refusal(reason)
      }
      for (const row of gone) rows.splice(rows.indexOf(row), 1)
      return new Success('删除成功')
    },
  }
}

const isEmpty = (value: unknown) =>
  value === undefined || value === null || value === '' || (Array.isArray(value) && !value.length)

/** Converts a form's values for storing. Ids and times can't be set. */
function toRow<Stored extends Row>({ self_fields, ...sent }: Params): Partial<Stored> {
  for (const name of ['id', 'create_time', 'self_field_list']) delete sent[name]
  if (self_fields) sent.self_field_list = savedFields(self_fields as SelfFieldEntry[])
  return sent as Partial<Stored>
}

/** Answers to the company's own fields, for replies. */
const savedFields = (entries: SelfFieldEntry[]): SavedValue[] =>
  entries.map(({ field, field_name, field_type, field_val, is_array }) => ({
    fieldName: field,
    name: field_name,
    fieldType: field_type,
    field_value: field_val,
    is_array,
  }))

/** Refuses a form without a required answer, also in fields that a chosen option shows. */
export function requireAnswers(fields: FieldDef[], sent: object) {
  const values = sent as Params
  const entries = (values.self_fields ?? values.more ?? []) as SelfFieldEntry[]
  const ownAnswers = Object.fromEntries(entries.map(({ field, field_val }) => [field, field_val]))
  const missing = firstMissing(fields, ({ fieldName, defType }) =>
    defType === 'system' ? values[fieldName] : ownAnswers[fieldName],
  )
  if (missing) throw new Refusal(`${missing.name}为必填项，请输入或选择后提交`)
}

function firstMissing(fields: FieldDef[], answerOf: (field: FieldDef) => unknown): FieldDef | undefined {
  for (const field of fields) {
    if (!Number(field.display)) continue
    const answer = answerOf(field)
    if (Number(field.is_require) && isEmpty(answer)) return field
    const children = field.rules?.[listOf(field.value).indexOf(String(answer))]
    const missing = children && firstMissing(children, answerOf)
    if (missing) return missing
  }
}

function sorted<Stored extends Row>(
  rows: Stored[],
  { order_type, sort }: Params,
  by: Table<Stored>['sortBy'] = {},
): Stored[] {
  if (!order_type || !sort) return rows
  const value = by[String(order_type)]?.() ?? ((row: Stored) => row[order_type as keyof Stored] ?? '')
  const sign = sort === 'desc' ? -1 : 1
  return rows.toSorted((one, other) => {
    const [a, b] = [value(one), value(other)]
    return a === b ? 0 : a < b ? -sign : sign
  })
}
