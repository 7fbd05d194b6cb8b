import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, shallowReactive } from 'vue'
import type { Answers, FieldDef } from '@/api/fields'
import { mount } from '@/navigation/mount'
import { spareRules } from './lines'
import OrderFields from './OrderFields.vue'

test('another phone number that the company asks for leaves that of the contact alone', async () => {
  const phone = (fieldName: string): FieldDef => ({
    id: 1,
    fieldName,
    name: fieldName,
    fieldType: 'mobile',
    defType: 'self',
    display: 1,
  })
  const answers = shallowReactive<Answers>({ mobile: '13800138003', custome_id: 1 })
  const form = { fields: [phone('mobile'), phone('guard')], failed: false, fault: undefined, answers, reload() {} }
  mount({ render: () => h(OrderFields, { form: form as never, gdlx_id: 1, rule: spareRules.create }) })

  await userEvent.fill(page.getByRole('textbox', { name: 'guard' }), '139 1111 2222')
  expect(answers).toMatchObject({ mobile: '13800138003', guard: '13911112222' })
})
