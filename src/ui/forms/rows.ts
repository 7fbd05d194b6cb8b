import type { FieldDef, SavedValue } from '@/api/fields'
import type { Flag } from '@/api/stored'
import { isEmpty, isNoDay, readSaved } from './answers'
import { isCustom, isShown } from './definition'

/** A name with its value, as `slefItem` shows it. */
export interface ValueRow extends SavedValue {
  /** Of type `rate`. 1: points from 0 to 10; otherwise stars. */
  star_type?: Flag
  /** The number that is called from here, where the value says more than that. */
  call?: string
  /** Makes the value a link. */
  open?: () => unknown
}

export function isFilled(row: SavedValue) {
  const { answer, fieldType } = readSaved(row)
  // The worst score is a score.
  return !isEmpty(answer, fieldType === 'rate') && !isNoDay(answer)
}

/**
 * What a record says, in the order of the company's form, then the answers to the company's own fields; without a value
 * there is no row. `elsewhere` names what the record says in other words: `{ cate_id: 'cate_name' }`, or '' for what
 * stands elsewhere on the page.
 */
export function rowsOf(
  fields: FieldDef[] | undefined,
  record: { self_field_list?: SavedValue[]; more?: object[] },
  elsewhere: Record<string, string> = {},
): ValueRow[] {
  const system = (fields ?? [])
    .filter(field => !isCustom(field) && isShown(field))
    .map(({ name, fieldName, fieldType }): ValueRow => {
      return { name, fieldName, fieldType, field_value: record[(elsewhere[fieldName] ?? fieldName) as keyof object] }
    })
  return [...system, ...(record.self_field_list ?? (record.more as SavedValue[]) ?? [])].filter(isFilled)
}
