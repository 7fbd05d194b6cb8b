import type { FieldOption } from '@/api/fields'
import type { Reply } from '@/api/request'
import type { Named } from '@/ui/lists/tree'
import type { Source } from '@/ui/pickers/pick'

/** What a list is narrowed by: each control writes under its own name. */
export type Values = Record<string, unknown>

export type Control = {
  name: string
  title: string
  /** Stands only with certain answers above it. */
  when?: (values: Values) => boolean
  /** Says that it must not stay empty. */
  missing?: string
} & (
  | { kind: 'choice'; options: FieldOption[]; many?: boolean }
  /** A line of text of at most so many characters, a day, or the first and the last day. */
  | { kind: 'text' | 'number' | 'day' | 'days'; maxlength?: number }
  /** Holds the chosen row, of which `setOf` leaves the id. */
  | { kind: 'pick'; source: Source<Named> }
  /** Looks in one of the company's own fields: writes `self_field`, its name, and `self_field_val`. */
  | { kind: 'own field'; fields: () => Promise<Reply<{ list: Named[] }>> }
)

/** One of a few values, each under its words. */
export const choice = (name: string, title: string, options: Record<string, FieldOption['value']>): Control => ({
  kind: 'choice',
  name,
  title,
  options: Object.entries(options).map(([text, value]) => ({ text, value })),
})

/** Zero is a choice; a text to look for that is empty is none. */
export function isSet(value: unknown) {
  if (Array.isArray(value)) return value.length > 0
  if (value && typeof value === 'object') return (value as { value?: unknown }).value !== ''
  return value !== undefined && value !== null && value !== false && value !== ''
}

type Sent<Row> = Row extends { id: infer Id } ? Id : Row

/** What the server is asked: only what is set, rows by their id, and an `order` as its column and its direction. */
export const setOf = <Query extends object>(values: Query) =>
  Object.fromEntries(
    Object.entries(values)
      .filter(([, value]) => isSet(value))
      .flatMap(([name, value]) => {
        if (name !== 'order') return [[name, value?.id ?? value]]
        const [order_type, sort] = value.split(' ')
        return Object.entries({ order_type, sort })
      }),
  ) as { [Name in keyof Query]: Sent<Query[Name]> }

export const namesOf = ({ name, kind }: Control) => (kind === 'own field' ? ['self_field', 'self_field_val'] : [name])
