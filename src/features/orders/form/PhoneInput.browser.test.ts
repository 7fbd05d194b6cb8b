import { page, userEvent } from 'vitest/browser'
import { expect, test } from 'vitest'
import { h, ref } from 'vue'
import type { FieldDef } from '@/api/fields'
import { mount } from '@/navigation/mount'
import PhoneInput from './PhoneInput.vue'

const field: FieldDef = { id: 1, name: '电话', fieldName: 'mobile', fieldType: 'mobile', defType: 'system', display: 1 }

test.each([
  ['a digit in the middle', 6, '{Backspace}5', '13905138000'],
  ['the digit before a blank', 4, '{Backspace}', '1300138000'],
])('%s is put right where one tapped', async (_, caret, keys, expected) => {
  const number = ref('13900138000')
  const update = (value?: string) => (number.value = value!)
  mount({ render: () => h(PhoneInput, { field, modelValue: number.value, 'onUpdate:modelValue': update }) })
  const box = page.getByRole('textbox', { name: '电话' }).element() as HTMLTextAreaElement
  box.focus()
  box.setSelectionRange(caret, caret)
  await userEvent.keyboard(keys)
  expect(number.value).toBe(expected)
})
