import type { Answers, FieldDef } from '@/api/fields'
import { isServerUrl } from '@/ui/media/files'
import { filesOf, isEmpty } from './answers'
import { childrenOf, isChoice, isMedia, isRequired, isShown, isTyped } from './definition'

/** What a form asks of its answers before it sends them, beside an answer to every required field. */
export interface Rules<Own extends object = Answers> {
  /** How a missing answer of a field that an option brought in is told: by what to do, like any other, or not at all. */
  children?: 'verb' | 'name' | 'untested'
  /** What else the page asks of an answer, by the name of the field. */
  checks?: { [Name in keyof Own]?: (answer: Own[Name] | undefined, field: FieldDef) => string | undefined }
  /** Photos and videos may still lie on the phone. */
  offline?: boolean
}

/** How a required answer is asked for. */
export const missingMessage = ({ name = '' }: FieldDef) => `${name}为必填项，请输入或选择后提交`

function whatToDo(field: FieldDef) {
  const { name = '' } = field
  const choose = isChoice(field) || ['date', 'datetimerange'].includes(field.fieldType)
  return `${isMedia(field) ? '请上传' : choose ? '请选择' : '请填写'}${name}`
}

export interface Fault {
  text: string
  /** The field at which it stands. */
  fieldName: string
}

/** What is wrong with the answers, in the order of the form. A draft may lack required ones. */
export function findFaults(fields: FieldDef[], answers: Answers, rules: Rules = {}, draft = false): Fault[] {
  const { children = 'verb', checks, offline } = rules
  const shown = fields.filter(isShown)
  const isStored = ({ fieldName }: FieldDef) => filesOf(answers[fieldName]).every(({ url }) => isServerUrl(url))
  const unstored = offline ? [] : shown.filter(field => isMedia(field) && !isStored(field))
  const found: Fault[] = unstored.map(({ name, fieldName }) => ({ text: `${name}上传错误，请重新上传`, fieldName }))

  for (const field of shown) {
    const { fieldName } = field
    const answer = answers[fieldName]
    const note = (text?: string) => text && found.push({ text, fieldName })
    if (!draft && isRequired(field) && isEmpty(answer, isTyped(field))) note(missingMessage(field))
    note(checks?.[fieldName]?.(answer, field))
    if (children === 'untested') continue
    for (const child of childrenOf(field, answer))
      if (isRequired(child) && isEmpty(answers[child.fieldName], children === 'verb'))
        note(children === 'verb' ? whatToDo(child) : missingMessage(child))
  }
  return found
}
