import type { Answers, FieldDef, MediaItem, SavedValue, StoredFile } from '@/api/fields'
import { addressesOf, getFileName, isServerUrl } from '@/ui/media/files'
import { allChildrenOf, isChoice, isCustom, isMedia, isShown, listOf, optionsOf } from './definition'

/** Whether an answer is missing. The number 0 mostly means nothing chosen; with `zeroCounts` it is an answer. */
export const isEmpty = (answer: unknown, zeroCounts = false) =>
  Array.isArray(answer) ? !answer.length : !answer && !(zeroCounts && answer === 0)

/** Changes some answers of a form, for code that gets all of them instead of a `v-model`. */
export const put = (answers: Answers, changes: Answers) => void Object.assign(answers, changes)

/** Returns saved media, which may be plain addresses. */
export const filesOf = (value: unknown): StoredFile[] =>
  (typeof value === 'string' ? addressesOf(value) : listOf<StoredFile | string>(value)).map(file =>
    typeof file === 'string' ? { url: file } : file,
  )

/** Returns the address of a saved signature, which some forms keep in a list. */
export const signOf = (value: unknown) =>
  Array.isArray(value) ? filesOf(value)[0]?.url : (value as string | undefined)

/** Returns a saved custom answer with its definition's keys. */
export const readSaved = (saved: SavedValue) => ({
  name: saved.name || saved.field_name,
  fieldName: saved.fieldName || saved.field,
  fieldType: saved.fieldType || saved.field_type,
  answer: isEmpty(saved.field_value, true) ? saved.field_val : saved.field_value,
})

/** Returns saved custom answers by field name, like a record's own values. */
export const savedAnswers = (list?: SavedValue[]): Answers =>
  Object.fromEntries((list ?? []).map(readSaved).map(({ fieldName, answer }) => [fieldName, answer]))

/**
 * Returns a record's answers by field name. A custom field may have the name of another value of the record, such as
 * `id`: the two don't mix.
 */
export function answersOf(fields: FieldDef[], record: { self_field_list?: SavedValue[] }): Answers {
  const systemNames = fields.filter(field => !isCustom(field)).map(({ fieldName }) => fieldName)
  const customAnswers = savedAnswers(record.self_field_list)
  return {
    ...customAnswers,
    ...Object.fromEntries(systemNames.map(name => [name, record[name as keyof typeof record]])),
  }
}

/** Whether the server means "no date" by this value. */
export const isNoDay = (value: unknown) => /^(0000-00-00|1970-01-01)/.test(String(value))

/**
 * Returns a form's first answers: the saved ones by field name, and defaults for the rest. Saved values without a
 * field, such as a position or a right, stay for the page to read and send.
 */
export function prepare(fields: FieldDef[], saved: Answers = {}, defaults?: 'all' | 'choice'): Answers {
  const answers: Answers = {}
  const withoutField = { ...saved }
  const fill = (field: FieldDef, answer: unknown) => {
    if (!isEmpty(answer, true) && isEmpty(answers[field.fieldName], true)) answers[field.fieldName] = answer
  }
  for (const field of fields) {
    for (const each of [field, ...allChildrenOf(field)]) {
      fill(each, restore(each, saved[each.fieldName]))
      delete withoutField[each.fieldName]
    }
    if (defaults && isShown(field)) fill(field, defaultOf(field, defaults))
  }
  for (const [name, value] of Object.entries(withoutField)) if (isNoDay(value)) delete withoutField[name]
  return { ...withoutField, ...answers }
}

/** Converts a saved answer to what the field's control expects. */
function restore(field: FieldDef, value: unknown): unknown {
  const { fieldName, fieldType } = field
  if (isMedia(field))
    return filesOf(value).map((file, index): MediaItem => {
      // Some servers put the file's address into another key.
      const address = [file.url, file.thumbUrl, file.path].find(isServerUrl) ?? file.url
      const name = file.name || getFileName(address)
      // `blob_url` only works on the phone that made it.
      return { ...file, url: address, uuid: `${fieldName}_${index}`, name, blob_url: undefined }
    })
  if (fieldType === 'sign') return signOf(value)
  if (fieldType === 'checkbox' || fieldType === 'datetimerange') return listOf(value)
  if (fieldType === 'date' && (isNoDay(value) || String(value) === '0')) return undefined
  return value
}

/** Returns a field's default. For custom choices, it must be an option. */
function defaultOf(field: FieldDef, kinds: 'all' | 'choice') {
  const { fieldType } = field
  const defaultValue = typeof field.defaultValue === 'number' ? String(field.defaultValue) : (field.defaultValue ?? '')
  if (!isChoice(field)) return kinds === 'all' ? restore(field, defaultValue) : undefined
  const texts = optionsOf(field).map(({ value }) => value)
  const defaults = (fieldType === 'checkbox' ? listOf(defaultValue) : [defaultValue]).filter(
    text => !isCustom(field) || texts.includes(text),
  )
  return fieldType === 'checkbox' ? defaults : defaults[0]
}
