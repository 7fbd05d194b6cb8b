import type { FieldDef, FieldOption } from '@/api/fields'
import { is } from '@/api/flags'

type Definition = Partial<FieldDef>

/** What stands in place of an answer. Some names say by themselves that something is chosen. */
export const choicePrompt = ({ placeholder, name = '' }: Definition) =>
  placeholder || `请${name.startsWith('选择') ? '' : '选择'}${name}`

/** A field that the app itself asks, without a word of the company's. */
export const ownField = (fieldName: string, name: string, fieldType: string, more?: Definition): FieldDef => ({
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

/** 0 is an answer to what is typed; where something is chosen it stands for nothing. */
export const isTyped = ({ fieldType = '' }: Definition) => ['text', 'number', 'decimal'].includes(fieldType)

/** A list of the server, which may have become a text joined by commas, or nothing at all. */
export function listOf<Item = string>(value: unknown): Item[] {
  if (Array.isArray(value)) return value
  return typeof value === 'string' && value ? (value.split(',') as Item[]) : []
}

const verdicts: FieldOption[] = [
  { text: '正常', value: '1' },
  { text: '异常', value: '2' },
]

export const optionsOf = (field: Definition): FieldOption[] =>
  field.fieldType === 'boolean' ? verdicts : listOf(field.value).map(text => ({ text, value: text }))

/** Nobody has to choose where a custom field offers nothing to choose from, or to answer what is there to be read. */
export function isRequired(field: Definition) {
  const offersNothing = isCustom(field) && isChoice(field) && !field.value
  const unanswerable = offersNothing || field.fieldName === 'standard'
  return is(Number(field.is_require) ? field.is_require : field.require, 1) && !unanswerable
}

/**
 * Whether to choose nothing is an answer of its own. Only the company's own fields know one: what the app itself reads is
 * one thing or the other, and nothing would be saved as the opposite.
 */
export const canStayUnchosen = (field: Definition) =>
  isCustom(field) && field.fieldType !== 'boolean' && !isRequired(field)

/** The fields that any option brings in. An option without some has an empty list, or nothing. */
export const allChildrenOf = ({ rules }: FieldDef) => Object.values(rules ?? []).flatMap(rule => listOf<FieldDef>(rule))

/** The fields that the chosen option brings in; they are always shown. */
export function childrenOf(field: FieldDef, answer: unknown): FieldDef[] {
  if (!isCustom(field) || !['radio', 'select'].includes(field.fieldType)) return []
  const place = optionsOf(field).findIndex(({ value }) => value === String(answer))
  return listOf<FieldDef>(field.rules?.[place]).map(child => ({ ...child, name: child.name ?? '', display: 1 }))
}
