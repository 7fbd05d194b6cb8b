import type { FieldDef, SavedValue } from '@/api/fields'
import type { Flag } from '@/api/stored'
import { isEmpty, isNoDay, readSaved } from './answers'
import { isCustom, isShown } from './definition'

/** A name with its value, as `slefItem` shows it. */
export interface ValueRow extends SavedValue {
  /** For type `rate`. 1: points from 0 to 10; otherwise stars. */
  star_type?: Flag
  /** The phone number to call, if the value contains more than that. */
  call?: string
  /** Makes the value a link. */
  open?: () => unknown
}

export function isFilled(row: SavedValue) {
  const { answer, fieldType } = readSaved(row)
  // 0 stars are a rating, too.
  return !isEmpty(answer, fieldType === 'rate') && !isNoDay(answer)
}

/**
 * Returns a record's values in the order of the company's form, then custom ones. Empty values get no row. `textKeys`
 * maps a field to the key of its text, as `{ cate_id: 'cate_name' }`, or to '' if the page shows it elsewhere.
 */
export function rowsOf(
  fields: FieldDef[] | undefined,
  record: { self_field_list?: SavedValue[]; more?: object[] },
  textKeys: Record<string, string> = {},
): ValueRow[] {
  const system = (fields ?? [])
    .filter(field => !isCustom(field) && isShown(field))
    .map(({ name, fieldName, fieldType }): ValueRow => {
      return { name, fieldName, fieldType, field_value: record[(textKeys[fieldName] ?? fieldName) as keyof object] }
    })
  return [...system, ...(record.self_field_list ?? (record.more as SavedValue[]) ?? [])].filter(isFilled)
}
