import type { OrderQuery } from '@/api/endpoints/order'
import { normalizePhone } from '@/ui/phone'
import { filterQuery } from '@/ui/records/filter'

/** A text to search for in one of several places. */
export interface Search<Kind extends string = string> {
  kind: Kind
  value: string
  /** The field to search in, if the kind has several. */
  field?: string
  name?: string
}

/** The search criteria of an order list. Most are sent as they are; those listed here are converted. */
export interface Criteria extends OrderQuery {
  orderCate?: 'is_fuwu_order' | 'is_xunjian_order' | 'my_order'
  /** A step that is still due. */
  dueStep?: 'is_offer' | 'is_appointment' | 'is_check'
  /** A pending review. */
  review?: 'cancel_order_status' | 'receipt_shenhe' | 'zanting_shenhe' | 'huifang_shenhe'
  /** Names of marks for abnormal orders. */
  marks?: string[]
  tag?: Search<'bqlx_name' | 'cus_tags_name'>
  field?: Search<'system' | 'self'>
  /** One order type and one fault type. */
  gdlx?: number
  gzlx?: number
}

type Converted = Omit<Criteria, keyof OrderQuery>

/** Marks that are searched by a flag of the order. The server finds the others in its `tags`. */
const markFlags: Record<string, keyof OrderQuery> = { 紧急: 'is_jiaji', 暂停: 'is_stop', 已超时: 'is_overrun' }

const converters: { [Name in keyof Converted]-?: (value: NonNullable<Converted[Name]>) => OrderQuery } = {
  orderCate: name => ({ [name]: 1 }),
  // 2: due.
  dueStep: name => ({ [name]: 2 }),
  // 1: pending.
  review: name => ({ [name]: 1 }),
  marks: names => ({
    ...Object.fromEntries(names.flatMap(name => (markFlags[name] ? [[markFlags[name], 1]] : []))),
    tags: names.filter(name => !markFlags[name]).join(),
  }),
  tag: ({ kind, value }) => ({ [kind]: value }),
  field: ({ kind, field, name, value }) =>
    kind === 'system'
      ? { self_field: name, system_field: field, system_field_val: normalizePhone(value) }
      : { self_field: name, self_field_val: normalizePhone(value) },
  gdlx: id => ({ type: [id] }),
  gzlx: id => ({ gzlx_id: [id] }),
}

/** Converts criteria to the server's query, without empty values. */
export function toQuery(criteria: Criteria): OrderQuery {
  const queries = Object.entries(filterQuery(criteria)).map(([name, value]) => {
    const convert = converters[name as keyof Converted] as ((value: unknown) => OrderQuery) | undefined
    return convert ? convert(value) : { [name]: value }
  })
  return filterQuery(Object.assign({}, ...queries) as OrderQuery)
}

/** The order status for each tab's sums. 99 is the pool; orders under review have no status in common. */
const priceStatus = [undefined, 99, 1, 2, 3, undefined, 4, 5, 6]

export function priceQuery(criteria: Criteria): OrderQuery {
  const { status, ...query } = toQuery(criteria)
  return filterQuery({ ...query, status: priceStatus[status!], is_daishenhe: status === 5 ? 1 : undefined })
}
