/*
 * Drives a mounted phone box in a browser and compares what reaches the model with the text and
 * caret in the box. The tests share the `field` definition, but each has its own ref.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, test } from 'vitest'
import { h, ref } from 'vue'
import type { FieldDef } from '@/api/fields'
import { mount } from '@/navigation/mount'
import PhoneInput from './PhoneInput.vue'

const field: FieldDef = {
  id: 1,
  name: '电话',
  fieldName: 'mobile',
  fieldType: 'mobile',
  defType: 'system',
  display: 1,
  byte_limit: 11,
}

function mountWith(start: string) {
  const number = ref(start)
  const update = (value?: string) => (number.value = value!)
  // `render` reads the ref, so an emitted value comes back as `modelValue`, as with `v-model`.
  mount({ render: () => h(PhoneInput, { field, modelValue: number.value, 'onUpdate:modelValue': update }) })
  return number
}

test('digits can be corrected at the caret, and are grouped again when the box loses focus', async () => {
  const number = mountWith('13900138000')
  const box = page.getByRole('textbox').element() as HTMLTextAreaElement
  box.focus()
  box.setSelectionRange(6, 6)
  await userEvent.keyboard('{Backspace}59')
  // The box shows `139 0013 8000` with the caret after `139 00`. Backspace leaves `139 0`, and
  // `59` makes it `139 059`, so the caret is at 7 and the old spaces stay until blur.
  expect([number.value, box.selectionStart]).toEqual(['139 05913 8000', 7])
  await userEvent.keyboard('{Backspace}')
  box.blur()
  await expect.element(page.getByRole('textbox')).toHaveValue('139 0513 8000')
})

test('two numbers can be typed', async () => {
  const number = mountWith('')
  const box = page.getByRole('textbox')
  await userEvent.type(box, '13800138000 020-38761234')
  await userEvent.tab()
  expect(number.value).toBe('13800138000 020-38761234')
  await expect.element(box).toHaveValue('13800138000 020-38761234')
})

test('a pasted number is cleaned, and a new value is shown even while the box has the focus', async () => {
  const number = mountWith('')
  await page.getByRole('textbox').fill('\u202D+86 139 0013 8000\u202C')
  expect(number.value).toBe('13900138000')
  number.value = '13922881044'
  await expect.element(page.getByRole('textbox')).toHaveValue('139 2288 1044')
})
