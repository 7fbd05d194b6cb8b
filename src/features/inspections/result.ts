import type { Answers, FieldDef, MediaItem } from '@/api/fields'
import { is } from '@/api/flags'
import type { AcceptanceObject, AcceptanceRecord, AnsweredField } from '@/api/endpoints/xunjian_task'
import { isEmpty, signOf, filesOf } from '@/ui/forms/answers'
import { sentChildrenOf } from '@/ui/forms/build'
import { isChoice, isMedia, listOf, optionsOf } from '@/ui/forms/definition'

/** The name of the field for the verdict. */
const VERDICT = 'zongjie'

type Named = Pick<FieldDef, 'fieldName'>

/** Returns the fields with their names in the form. Repeated names get a number. */
function withUniqueNames<Field extends Named>(fields: Field[]): [field: Field, name: string][] {
  const counts = new Map<string, number>()
  return fields.map(field => {
    const count = (counts.get(field.fieldName) ?? 0) + 1
    counts.set(field.fieldName, count)
    return [field, count > 1 ? `${field.fieldName}#${count}` : field.fieldName]
  })
}

/** Several checks may add a field of the same name, so the check becomes part of the name. */
const nameBelow = (check: string, child: string) => `${check}.${child}`

/** Converts the fields of a template for the form. */
export const formFields = (fields: FieldDef[]): FieldDef[] =>
  withUniqueNames(fields).map(([field, fieldName]) => ({
    ...field,
    fieldName,
    // One entry for each option, even if the server leaves out those that add no fields.
    rules: optionsOf(field).map((_, index) =>
      withUniqueNames(listOf<FieldDef>(field.rules?.[index])).map(([child, name]) => ({
        ...child,
        fieldName: nameBelow(fieldName, name),
      })),
    ),
  }))

/** Converts answers for a record, together with the template as it was at that time. */
export const resultOf = (fields: FieldDef[], answers: Answers): AnsweredField[] =>
  withUniqueNames(fields).map(([field, name], indexSet) => {
    const answer = answers[name]
    return {
      ...field,
      ...(isChoice(field) && {
        arr_val: optionsOf(field).map((option, index) => ({ ...option, id: index + 1, indexSet })),
      }),
      ...writeAnswer(field, answer),
      ...(['radio', 'select'].includes(field.fieldType) && {
        fodderList: withUniqueNames(sentChildrenOf(field, answer)).map(([child, childName]) => ({
          ...child,
          field_val: writeAnswer(child, answers[nameBelow(name, childName)]).answer,
        })),
      }),
    }
  })

/**
 * Converts an answer for a record. A `boolean` is 1 (normal) or 2 (abnormal). The status repeats it; only the status of
 * the verdict is 0 or 1.
 */
function writeAnswer(field: FieldDef, answer: unknown): Pick<AnsweredField, 'answer' | 'status'> {
  if (isEmpty(answer)) return { answer: isMedia(field) ? [] : '' }
  if (field.fieldType === 'boolean') {
    const isAbnormal = is(answer, 2)
    return field.fieldName === VERDICT
      ? { answer: isAbnormal ? 2 : 1, status: isAbnormal ? '1' : '0' }
      : { answer: String(answer), status: String(answer) }
  }
  if (field.fieldType === 'sign') return { answer: [{ url: String(answer).split('?')[0] }] }
  if (field.fieldType === 'file' || field.fieldType === 'audio')
    return { answer: filesOf(answer).map(({ name, url }) => ({ name, url })) }
  // The phone's own copy of a file is useless to the server.
  if (isMedia(field)) return { answer: (answer as MediaItem[]).map(({ url, uuid }) => ({ url, uuid, blob_url: '' })) }
  return { answer }
}

/** Converts a record to the answers of its form. */
export function answersOf(result?: AnsweredField[]): Answers {
  const answers: Answers = {}
  for (const [field, name] of withUniqueNames(result ?? [])) {
    const { fieldName, fieldType, answer, status, fodderList } = field
    for (const [child, childName] of withUniqueNames(fodderList || []))
      answers[nameBelow(name, childName)] = child.field_val
    if (fieldType === 'boolean') answers[name] = booleanOf(fieldName, answer, status)
    else answers[name] = fieldType === 'sign' ? signOf(answer) : answer
  }
  return answers
}

/** Returns a `boolean` as '1' or '2'; empty if there is none. Some records lack the answer, others the status. */
function booleanOf(fieldName: string, answer: unknown, status: unknown) {
  if (!isEmpty(answer)) return String(answer)
  if (isEmpty(status, true)) return ''
  return fieldName === VERDICT ? String(Number(status) + 1) : String(status)
}

/** Returns the answer to a `boolean` as a word; empty if there is none. */
export function checkText({ fieldName, answer, status }: AnsweredField) {
  const value = booleanOf(fieldName, answer, status)
  return value && (value === '2' ? '异常' : '正常')
}

/** Returns 1 if an object is abnormal. Without a verdict, its state stays as it was. */
export function verdictOf(answers: Answers, before: unknown): 0 | 1 {
  const verdict = answers[VERDICT]
  return is(isEmpty(verdict) ? before : Number(verdict) - 1, 1) ? 1 : 0
}

/** Whether the server already has exactly this record, as a lost answer may have been a success. */
export const isSameRecord = (sent: Pick<AcceptanceRecord, 'is_save' | 'result'>, object: AcceptanceObject) =>
  is(object.is_xunjian, 1) &&
  is(object.is_save || 0, sent.is_save) &&
  answersAsText(sent.result) === answersAsText(object.xunjian_result)

/** The answers as text, without anything that the server has added. */
const answersAsText = (result?: AnsweredField[]) =>
  JSON.stringify(
    Object.entries(answersOf(result))
      .filter(([, answer]) => !isEmpty(answer))
      .map(([name, answer]) => [name, answerAsText(answer)])
      .sort(),
  )

const answerAsText = (answer: unknown) =>
  Array.isArray(answer) ? answer.map(item => (item as Partial<MediaItem>).url ?? String(item)) : String(answer)
