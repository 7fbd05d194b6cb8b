import type { Answers, FieldDef } from '@/api/fields'
import { isServerUrl } from '@/ui/media/files'
import { filesOf, isEmpty } from './answers'
import { childrenOf, isChoice, isMedia, isRequired, isShown, isTyped } from './definition'

/** The checks of a form before it is sent, besides its required fields. */
export interface Rules<Own extends object = Answers> {
  /**
   * The message for a missing answer in a child field: `verb` tells the user what to do, such as 请选择, and `name` is
   * the message that other fields have. With `untested`, child fields are not checked.
   */
  children?: 'verb' | 'name' | 'untested'
  /** The page's own checks, by field name. */
  checks?: { [Name in keyof Own]?: (answer: Own[Name] | undefined, field: FieldDef) => string | undefined }
  /** Accepts files that are only on the phone. */
  offline?: boolean
}

export const missingMessage = ({ name = '' }: FieldDef) => `${name}为必填项，请输入或选择后提交`

function instructionFor(field: FieldDef) {
  const { name = '' } = field
  const isChosen = isChoice(field) || ['date', 'datetimerange'].includes(field.fieldType)
  return `${isMedia(field) ? '请上传' : isChosen ? '请选择' : '请填写'}${name}`
}

export interface FieldError {
  text: string
  /** For a child field, the name of its parent. */
  fieldName: string
}

/** Returns the errors in the answers, failed uploads first. A draft may lack required answers, except in child fields. */
export function findErrors(fields: FieldDef[], answers: Answers, rules: Rules = {}, draft = false): FieldError[] {
  const { children = 'verb', checks, offline } = rules
  const shown = fields.filter(isShown)
  const isUploaded = ({ fieldName }: FieldDef) => filesOf(answers[fieldName]).every(({ url }) => isServerUrl(url))
  const notUploaded = offline ? [] : shown.filter(field => isMedia(field) && !isUploaded(field))
  const errors: FieldError[] = notUploaded.map(({ name, fieldName }) => ({
    text: `${name}上传错误，请重新上传`,
    fieldName,
  }))

  for (const field of shown) {
    const { fieldName } = field
    const answer = answers[fieldName]
    const report = (text?: string) => text && errors.push({ text, fieldName })
    if (!draft && isRequired(field) && isEmpty(answer, isTyped(field))) report(missingMessage(field))
    report(checks?.[fieldName]?.(answer, field))
    if (children === 'untested') continue
    for (const child of childrenOf(field, answer))
      if (isRequired(child) && isEmpty(answers[child.fieldName], children === 'verb'))
        report(children === 'verb' ? instructionFor(child) : missingMessage(child))
  }
  return errors
}
