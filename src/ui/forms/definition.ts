import type { FieldDef, FieldOption } from '@/api/fields'
import { is } from '@/api/flags'

type Definition = Partial<FieldDef>

/** Returns the placeholder of a choice. Some field names already begin with 选择. */
export const choicePrompt = ({ placeholder, name = '' }: Definition) =>
  placeholder || `请${name.startsWith('选择') ? '' : '选择'}${name}`

/** Returns a field that is defined by the app itself, not by the company. */
export const appField = (fieldName: string, name: string, fieldType: string, more?: Definition): FieldDef => ({
  id: 0,
  fieldName,
  name,
  fieldType,
  defType: 'system',
  display: 1,
  ...more,
})

export const isShown = (field: Definition) => is(field.display, 1)
export const isCustom = (field: Definition) => field.defType !== 'system'
export const isChoice = ({ fieldType = '' }: Definition) => ['radio', 'select', 'checkbox'].includes(fieldType)
export const isMedia = ({ fieldType = '' }: Definition) => ['image', 'video', 'file', 'audio'].includes(fieldType)

/** In typed fields 0 is an answer; in choices it means nothing chosen. */
export const isTyped = ({ fieldType = '' }: Definition) => ['text', 'number', 'decimal'].includes(fieldType)

/** Returns a list of the server, which may arrive as comma-separated text, or not at all. */
export function listOf<Item = string>(value: unknown): Item[] {
  if (Array.isArray(value)) return value
  return typeof value === 'string' && value ? (value.split(',') as Item[]) : []
}

/** The options of a `boolean` field, which holds the result of a check. */
const checkResults: FieldOption[] = [
  { text: '正常', value: '1' },
  { text: '异常', value: '2' },
]

export const optionsOf = (field: Definition): FieldOption[] =>
  field.fieldType === 'boolean' ? checkResults : listOf(field.value).map(text => ({ text, value: text }))

/** Whether an answer is required: never for custom choices without options, nor for the read-only `standard`. */
export function isRequired(field: Definition) {
  const hasNoOptions = isCustom(field) && isChoice(field) && !field.value
  const isUnanswerable = hasNoOptions || field.fieldName === 'standard'
  return is(Number(field.is_require) ? field.is_require : field.require, 1) && !isUnanswerable
}

/**
 * Whether a choice may stay empty. Only custom ones can: the app reads its own choices as one of two values, and would
 * save an empty one as the opposite.
 */
export const canStayUnchosen = (field: Definition) =>
  isCustom(field) && field.fieldType !== 'boolean' && !isRequired(field)

/** Returns the child fields of all options. An option without any has an empty list, or nothing. */
export const allChildrenOf = ({ rules }: FieldDef) => Object.values(rules ?? []).flatMap(rule => listOf<FieldDef>(rule))

/** Returns the child fields of the chosen option. They are always shown, whatever their `display` says. */
export function childrenOf(field: FieldDef, answer: unknown): FieldDef[] {
  if (!isCustom(field) || !['radio', 'select'].includes(field.fieldType)) return []
  const index = optionsOf(field).findIndex(({ value }) => value === String(answer))
  return listOf<FieldDef>(field.rules?.[index]).map(child => ({ ...child, name: child.name ?? '', display: 1 }))
}
