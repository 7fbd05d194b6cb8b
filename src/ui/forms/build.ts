import type { Answers, FieldDef, MediaItem, SelfFieldEntry } from '@/api/fields'
import { filesOf, isEmpty } from './answers'
import { allChildrenOf, childrenOf, isCustom, isMedia, isShown, optionsOf } from './definition'

/** What the server wants of a form's answers. */
export interface Shape<Own extends object = Answers> {
  /** How answers travel that go out under other names than their field, or in another form; what it gives is laid on the body. */
  encode?: { [Name in keyof Own]?: (answer: Own[Name] | undefined) => Record<string, unknown> }
  /** What travels also where the form does not show it: the server empties what does not come. */
  always?: string[]
  /** The key under which the custom answers travel. */
  custom?: 'self_fields' | 'more' | 'receipt_more'
  /** Custom answers say whether they are unique instead of which definition they answer. */
  unique?: boolean
  /** Which custom answers travel under their own key as well. */
  also?: 'all' | 'sign'
  /** A custom answer that was emptied travels under its own key: the list holds only what was answered. */
  emptied?: boolean
  /** System fields whose media travel as bare addresses. */
  urls?: (field: FieldDef) => boolean
  /** The chosen texts of a checkbox travel as one, joined by commas. */
  joined?: boolean
  /** Signatures lose the query of their address: everywhere, or only under their own key. */
  cutSign?: 'everywhere' | 'own key'
  /** Empty answers are left out, also those that the user emptied. */
  filled?: boolean
}

/**
 * The answers as they are sent: system fields under their names, custom ones with what they brought in as a list, in
 * which also hidden fields keep what they held.
 */
export function build(fields: FieldDef[], answers: Answers, shape: Shape = {}): Record<string, unknown> {
  const { custom = 'self_fields', unique, also, emptied, filled, encode = {}, always = [] } = shape
  const body: Record<string, unknown> = {}
  const entries: SelfFieldEntry[] = []

  function enter(field: FieldDef, mark: Partial<SelfFieldEntry>) {
    const value = shape.cutSign === 'everywhere' ? ownValue : plain
    const field_val = value(field, answers[field.fieldName], shape)
    // A list that the user emptied is sent, so that the server empties it too.
    if (isEmpty(field_val, true) && (filled || !Array.isArray(field_val))) return
    const { fieldName, name, fieldType } = field
    const is_array = Array.isArray(field_val)
    entries.push({ ...mark, field: fieldName, field_name: name, field_type: fieldType, field_val, is_array })
  }

  // The company may not even define such a field.
  for (const name of always) Object.assign(body, encode[name]?.(answers[name]) ?? { [name]: answers[name] })
  for (const field of fields) {
    const answer = answers[field.fieldName]
    const travels = isShown(field) || always.includes(field.fieldName)
    const encoded = encode[field.fieldName]
    if (encoded) {
      if (travels) Object.assign(body, encoded(answer))
      continue
    }
    const ownKey = !isCustom(field) || also === 'all' || also === field.fieldType || (emptied && answer === '')
    if (ownKey && travels && !(filled && isEmpty(answer, true))) body[field.fieldName] = ownValue(field, answer, shape)
    if (!isCustom(field)) continue
    enter(field, unique ? { is_unique: Number(field.is_unique) ? 1 : 0 } : { field_id: field.id })
    for (const child of fieldsBelow(field, answer)) enter(child, unique ? {} : { field_id: 0 })
  }
  return { ...body, [custom]: entries }
}

/**
 * The fields whose answers go along with this one. Once the chosen option was renamed, nobody knows which fields it brought
 * in: all that were answered stay.
 */
export function fieldsBelow(field: FieldDef, answer: unknown) {
  const isGone =
    !Array.isArray(answer) && !isEmpty(answer) && !optionsOf(field).some(({ value }) => value === String(answer))
  return isGone ? allChildrenOf(field) : childrenOf(field, answer)
}

function ownValue(field: FieldDef, answer: unknown, shape: Shape) {
  if (shape.cutSign && field.fieldType === 'sign' && answer) return String(answer).split('?')[0]
  if (!isCustom(field) && answer && shape.urls?.(field)) return filesOf(answer).map(({ url }) => url)
  return plain(field, answer, shape)
}

function plain(field: FieldDef, answer: unknown, { joined }: Shape) {
  if (!Array.isArray(answer)) return idOf(answer)
  if (joined && field.fieldType === 'checkbox') return answer.join(',')
  // The phone's own copy of a file means nothing to the server.
  return isMedia(field) ? answer.map((item: MediaItem) => ({ ...item, blob_url: undefined })) : answer
}

/** A row that was chosen goes by its id. In a list stands also what users write, such as parameters: it goes whole. */
const idOf = (answer: unknown) => (answer && typeof answer === 'object' && 'id' in answer ? answer.id : answer)
