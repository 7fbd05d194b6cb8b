import type { Answers, FieldDef, MediaItem, SelfFieldEntry } from '@/api/fields'
import { filesOf, isEmpty } from './answers'
import { allChildrenOf, childrenOf, isCustom, isMedia, isShown, optionsOf } from './definition'

/** How the server expects a form's answers. */
export interface Shape<Own extends object = Answers> {
  /** Converts answers that are sent under other keys or in another form. The results are merged into the body. */
  encode?: { [Name in keyof Own]?: (answer: Own[Name] | undefined) => Record<string, unknown> }
  /** Fields to send even if the form hides them, since the server clears what is missing. */
  always?: string[]
  /** The key under which custom answers are sent. */
  custom?: 'self_fields' | 'more' | 'receipt_more'
  /** Custom answers are sent with `is_unique` instead of the id of their definition. */
  unique?: boolean
  /** Custom answers that are also sent under their own key. */
  also?: 'all' | 'sign'
  /** Sends cleared custom answers under their own key, since the list holds only filled ones. */
  sendCleared?: boolean
  /** System fields whose media are sent as plain addresses. */
  urls?: (field: FieldDef) => boolean
  /** Sends the chosen texts of a checkbox as one text, joined by commas. */
  joinChoices?: boolean
  /** Removes the query from signatures' addresses: everywhere, or only under their own key. */
  cutSign?: 'everywhere' | 'own key'
  /** Leaves out empty answers, even those that the user cleared. */
  omitEmpty?: boolean
}

/**
 * Returns the answers as they are sent: system fields by name, custom ones with their child fields as a list, in which
 * hidden fields keep their answers.
 */
export function build(fields: FieldDef[], answers: Answers, shape: Shape = {}): Record<string, unknown> {
  const { custom = 'self_fields', unique, also, sendCleared, omitEmpty, encode = {}, always = [] } = shape
  const body: Record<string, unknown> = {}
  const entries: SelfFieldEntry[] = []

  function addEntry(field: FieldDef, extra: Partial<SelfFieldEntry>) {
    const convert = shape.cutSign === 'everywhere' ? ownKeyValue : plainValue
    const field_val = convert(field, answers[field.fieldName], shape)
    // Cleared lists are sent, so that the server clears them too.
    if (isEmpty(field_val, true) && (omitEmpty || !Array.isArray(field_val))) return
    const { fieldName, name, fieldType } = field
    const is_array = Array.isArray(field_val)
    entries.push({ ...extra, field: fieldName, field_name: name, field_type: fieldType, field_val, is_array })
  }

  // The company may not have defined these fields.
  for (const name of always) Object.assign(body, encode[name]?.(answers[name]) ?? { [name]: answers[name] })
  for (const field of fields) {
    const answer = answers[field.fieldName]
    const isSent = isShown(field) || always.includes(field.fieldName)
    const encoded = encode[field.fieldName]
    if (encoded) {
      if (isSent) Object.assign(body, encoded(answer))
      continue
    }
    const hasOwnKey = !isCustom(field) || also === 'all' || also === field.fieldType || (sendCleared && answer === '')
    if (hasOwnKey && isSent && !(omitEmpty && isEmpty(answer, true)))
      body[field.fieldName] = ownKeyValue(field, answer, shape)
    if (!isCustom(field)) continue
    addEntry(field, unique ? { is_unique: Number(field.is_unique) ? 1 : 0 } : { field_id: field.id })
    for (const child of sentChildrenOf(field, answer)) addEntry(child, unique ? {} : { field_id: 0 })
  }
  return { ...body, [custom]: entries }
}

/**
 * Returns the child fields that are sent with an answer. If the chosen option was renamed, its child fields are
 * unknown, so those of all options are sent if answered.
 */
export function sentChildrenOf(field: FieldDef, answer: unknown) {
  const isRenamed =
    !Array.isArray(answer) && !isEmpty(answer) && !optionsOf(field).some(({ value }) => value === String(answer))
  return isRenamed ? allChildrenOf(field) : childrenOf(field, answer)
}

/** Returns an answer as it is sent under its own key. */
function ownKeyValue(field: FieldDef, answer: unknown, shape: Shape) {
  if (shape.cutSign && field.fieldType === 'sign' && answer) return String(answer).split('?')[0]
  if (!isCustom(field) && answer && shape.urls?.(field)) return filesOf(answer).map(({ url }) => url)
  return plainValue(field, answer, shape)
}

/** Returns an answer as it is sent in the list of custom answers. */
function plainValue(field: FieldDef, answer: unknown, { joinChoices }: Shape) {
  if (!Array.isArray(answer)) return idOf(answer)
  if (joinChoices && field.fieldType === 'checkbox') return answer.join(',')
  // The phone's own copy of a file means nothing to the server.
  return isMedia(field) ? answer.map((item: MediaItem) => ({ ...item, blob_url: undefined })) : answer
}

/**
 * Returns a chosen row's id. Lists are sent whole, since they may contain rows that the user typed, such as parameters.
 */
const idOf = (answer: unknown) => (answer && typeof answer === 'object' && 'id' in answer ? answer.id : answer)
