import type { Answers, FieldDef, MediaItem, SavedValue, StoredFile } from '@/api/fields'
import { addressesOf, getFileName, isServerUrl } from '@/ui/media/files'
import { allChildrenOf, isChoice, isCustom, isMedia, isShown, listOf, optionsOf } from './definition'

/** The number 0 mostly stands for nothing chosen; a typed "0" is an answer. */
export const isEmpty = (answer: unknown, zeroAnswers = false) =>
  Array.isArray(answer) ? !answer.length : !answer && !(zeroAnswers && answer === 0)

/** Lays new answers over those of a form: for controls that answer more than their own field. */
export const put = (answers: Answers, now: Answers) => void Object.assign(answers, now)

/** Saved media, of which only the addresses may be left. */
export const filesOf = (value: unknown): StoredFile[] =>
  (typeof value === 'string' ? addressesOf(value) : listOf<StoredFile | string>(value)).map(file =>
    typeof file === 'string' ? { url: file } : file,
  )

/** The address of a saved signature, which some forms keep in a list. */
export const signOf = (value: unknown) =>
  Array.isArray(value) ? filesOf(value)[0]?.url : (value as string | undefined)

/** A saved custom answer under the names of its definition. */
export const readSaved = (saved: SavedValue) => ({
  name: saved.name || saved.field_name,
  fieldName: saved.fieldName || saved.field,
  fieldType: saved.fieldType || saved.field_type,
  answer: isEmpty(saved.field_value, true) ? saved.field_val : saved.field_value,
})

/** Saved custom answers by the names of their fields, to stand beside a record's own values. */
export const savedAnswers = (list?: SavedValue[]): Answers =>
  Object.fromEntries((list ?? []).map(readSaved).map(({ fieldName, answer }) => [fieldName, answer]))

/**
 * What a record holds for a form, by the names of its fields. The company may give a field of its own the name of
 * something else on the record, such as `id`: neither stands for the other.
 */
export function answersOf(fields: FieldDef[], record: { self_field_list?: SavedValue[] }): Answers {
  const system = fields.filter(field => !isCustom(field)).map(({ fieldName }) => fieldName)
  const own = savedAnswers(record.self_field_list)
  return { ...own, ...Object.fromEntries(system.map(name => [name, record[name as keyof typeof record]])) }
}

/** How the server writes a day that there is not. */
export const isNoDay = (value: unknown) => /^(0000-00-00|1970-01-01)/.test(String(value))

/**
 * What a form starts with: what was saved, by the names of the fields, and defaults for the rest. What is no field, such
 * as a position or a right, stays for the page to read and to send.
 */
export function prepare(fields: FieldDef[], saved: Answers = {}, defaults?: 'all' | 'choice'): Answers {
  const answers: Answers = {}
  const unasked = { ...saved }
  const fill = (field: FieldDef, answer: unknown) => {
    if (!isEmpty(answer, true) && isEmpty(answers[field.fieldName], true)) answers[field.fieldName] = answer
  }
  for (const field of fields) {
    for (const each of [field, ...allChildrenOf(field)]) {
      fill(each, restore(each, saved[each.fieldName]))
      delete unasked[each.fieldName]
    }
    if (defaults && isShown(field)) fill(field, presetOf(field, defaults))
  }
  for (const [name, value] of Object.entries(unasked)) if (isNoDay(value)) delete unasked[name]
  return { ...unasked, ...answers }
}

/** A saved answer in the form that the field's control expects. */
function restore(field: FieldDef, value: unknown): unknown {
  const { fieldName, fieldType } = field
  if (isMedia(field))
    return filesOf(value).map((file, index): MediaItem => {
      // Some servers tell where a file lies beside its own name.
      const address = [file.url, file.thumbUrl, file.path].find(isServerUrl) ?? file.url
      const name = file.name || getFileName(address)
      // What was its copy on another phone is dead here.
      return { ...file, url: address, uuid: `${fieldName}_${index}`, name, blob_url: undefined }
    })
  if (fieldType === 'sign') return signOf(value)
  if (fieldType === 'checkbox' || fieldType === 'datetimerange') return listOf(value)
  if (fieldType === 'date' && (isNoDay(value) || String(value) === '0')) return undefined
  return value
}

/** A default that is none of a custom field's options counts for nothing. */
function presetOf(field: FieldDef, kinds: 'all' | 'choice') {
  const { fieldType } = field
  const defaultValue = typeof field.defaultValue === 'number' ? String(field.defaultValue) : (field.defaultValue ?? '')
  if (!isChoice(field)) return kinds === 'all' ? restore(field, defaultValue) : undefined
  const texts = optionsOf(field).map(({ value }) => value)
  const offered = (fieldType === 'checkbox' ? listOf(defaultValue) : [defaultValue]).filter(
    text => !isCustom(field) || texts.includes(text),
  )
  return fieldType === 'checkbox' ? offered : offered[0]
}
