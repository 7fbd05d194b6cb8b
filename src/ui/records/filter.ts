import type { FieldOption } from '@/api/fields'
import type { Reply } from '@/api/request'
import type { Named } from '@/ui/lists/tree'
import type { Source } from '@/ui/pickers/pick'

/** The values of a filter, by the name of their control. */
export type Values = Record<string, unknown>

export type Control = {
  name: string
  title: string
  /** Shows the control only with certain other values. */
  when?: (values: Values) => boolean
  /** The message if a required value is missing. */
  missing?: string
} & (
  | { kind: 'choice'; options: FieldOption[]; many?: boolean }
  /** A text of at most `maxlength` characters, a day, or the first and the last day. */
  | { kind: 'text' | 'number' | 'day' | 'days'; maxlength?: number }
  /** Holds the chosen row, which `filterQuery` replaces by its id. */
  | { kind: 'pick'; source: Source<Named> }
  /** Searches one of the company's own fields: sets `self_field`, its name, and `self_field_val`. */
  | { kind: 'custom field'; fields: () => Promise<Reply<{ list: Named[] }>> }
)

/** Returns a control for one of a few labelled values. */
export const choice = (name: string, title: string, options: Record<string, FieldOption['value']>): Control => ({
  kind: 'choice',
  name,
  title,
  options: Object.entries(options).map(([text, value]) => ({ text, value })),
})

/** Whether a value was set: 0 counts, an empty text doesn't. */
export function isSet(value: unknown) {
  if (Array.isArray(value)) return value.length > 0
  // An order search is an object: its text is in `value`.
  if (value && typeof value === 'object') return (value as { value?: unknown }).value !== ''
  return value !== undefined && value !== null && value !== false && value !== ''
}

/** A row is sent as its id, any other value as it is. */
type SentValue<Value> = Value extends { id: infer Id } ? Id : Value

/** Returns the filter as a query: only set values, rows as their ids, and `order` as column and direction. */
export const filterQuery = <Query extends object>(values: Query) =>
  Object.fromEntries(
    Object.entries(values)
      .filter(([, value]) => isSet(value))
      .flatMap(([name, value]) => {
        if (name !== 'order') return [[name, value?.id ?? value]]
        const [order_type, sort] = value.split(' ')
        return Object.entries({ order_type, sort })
      }),
  ) as { [Name in keyof Query]: SentValue<Query[Name]> }

/** Returns the names of the values that a control sets. */
export const namesOf = ({ name, kind }: Control) =>
  kind === 'custom field' ? ['self_field', 'self_field_val'] : [name]
