import { Field, type FieldType } from 'vant'
import 'vant/es/field/style'
import { h, ref } from 'vue'
import { confirm, confirmRemoval } from '@/platform/confirm'
import { openModal } from '@/platform/modal'
import { showToast } from './toast'

export { confirm, confirmRemoval }

interface Question {
  title: string
  placeholder?: string
  value?: string
  type?: FieldType
  /** Returns the error in the text; undefined if there is none. */
  check?: (text: string) => string | undefined
  /** Sends the text; if that fails, it returns false and the dialog stays open. */
  send?: (text: string) => Promise<boolean>
}

/** Asks the user for a text; undefined if he cancels. */
export async function askText({ title, placeholder = '请输入', value = '', type = 'textarea', check, send }: Question) {
  const text = ref(value)
  const write = (value: string) => (text.value = value)
  const style = { marginTop: '8px', padding: '10px 12px', borderRadius: '8px', background: 'var(--fill)' }
  const field = () => h(Field, { placeholder, type, style, modelValue: text.value, 'onUpdate:modelValue': write })

  async function beforeClose(action: string) {
    if (action !== 'confirm') return true
    const error = check?.(text.value)
    if (error) showToast(error)
    return !error && (!send || send(text.value))
  }
  return (await confirm(field, { title, beforeClose })) ? text.value : undefined
}

/** Asks the user to choose one of two answers: true for the first one, undefined if he goes back. */
export async function askEither(question: string, [yes, no]: [string, string], title = '提示') {
  let isAnswered = false
  const isFirst = await confirm(question, {
    title,
    confirmButtonText: yes,
    cancelButtonText: no,
    beforeClose: () => (isAnswered = true),
  })
  return isAnswered ? isFirst : undefined
}

/** Lets the user choose one of a few actions; undefined if he goes back. */
export async function askWhich<Name extends string>(...names: Name[]): Promise<Name | undefined> {
  const actions = names.map(name => ({ name }))
  return (await openModal<(typeof actions)[number]>(() => import('@/platform/ChoiceSheet.vue'), { actions }))?.name
}
