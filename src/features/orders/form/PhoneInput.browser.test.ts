/*
 * Checks that the phone box keeps the caret in place while its text is edited in the middle, and
 * that it restores the grouping on leaving.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, test } from 'vitest'
import { h, ref } from 'vue'
import type { FieldDef } from '@/api/fields'
import { mount } from '@/navigation/mount'
import PhoneInput from './PhoneInput.vue'

const field: FieldDef = { id: 1, name: '电话', fieldName: 'mobile', fieldType: 'mobile', defType: 'system', display: 1 }

test('a digit is put right where one tapped, and groups come back when the box is left', async () => {
  const number = ref('13900138000')
  const update = (value?: string) => (number.value = value!)
  mount({ render: () => h(PhoneInput, { field, modelValue: number.value, 'onUpdate:modelValue': update }) })
  const box = page.getByRole('textbox', { name: '电话' }).element() as HTMLTextAreaElement
  box.focus()
  box.setSelectionRange(6, 6)
  await userEvent.keyboard('{Backspace}59')
  // The box starts as 139 0013 8000 with the caret after the fifth digit. Backspace removes a 0,
  // then 5 and 9 go in: six digits and one space before the caret make 7.
  expect([number.value, box.selectionStart]).toEqual(['139059138000', 7])
  await userEvent.keyboard('{Backspace}')
  box.blur()
  await expect.element(page.getByRole('textbox')).toHaveValue('139 0513 8000')
})
