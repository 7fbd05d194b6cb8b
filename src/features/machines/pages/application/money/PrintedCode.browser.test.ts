/*
 * Checks that the choice between a generated and a linked code follows the value when it arrives
 * after mounting, as a restored draft does.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { h, ref } from 'vue'
import type { FieldDef } from '@/api/fields'
import { mount } from '@/navigation/mount'
import PrintedCode from './PrintedCode.vue'

test('a printed code restored from a draft is shown as linked', async () => {
  const code = ref<string>()
  const field: FieldDef = {
    id: 1,
    name: '二维码',
    fieldName: 'batch_code',
    fieldType: 'text',
    display: 1,
    defType: 'system',
  }
  // The render function reads `code.value`, so setting it later passes a new `modelValue` to the
  // component already on the page.
  mount(() => h(PrintedCode, { field, modelValue: code.value }))
  await expect.element(page.getByRole('radio', { name: '自动生成二维码' })).toBeChecked()
  code.value = 'QR2612101'
  await expect.element(page.getByRole('radio', { name: '关联二维码' })).toBeChecked()
  await expect.element(page.getByText('QR2612101')).toBeVisible()
})
