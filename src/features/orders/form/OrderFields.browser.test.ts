/*
 * Mounts the order form's fields in a real browser and checks how typing and choosing change the
 * shared `answers`. Some tests pass a hand-made form with just the properties they need; the one
 * about departments uses the real `useFieldForm`, because it tests `check()`. The answers are
 * shallowly reactive, so a test sees a change once a top-level key is replaced.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, shallowReactive } from 'vue'
import { login } from '@/api/endpoints/login'
import type { Answers, FieldDef } from '@/api/fields'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import { appField } from '@/ui/forms/definition'
import { useFieldForm } from '@/ui/forms/form'
import { spareRules } from './lines'
import { machineRules } from './machines'
import OrderFields from './OrderFields.vue'

test('a phone field of the company does not change the number of the contact', async () => {
  // Both fields have the type `mobile`, so a component that went by the type instead of
  // `fieldName` would write into the contact's number.
  const phone = (fieldName: string): FieldDef => ({
    id: 1,
    fieldName,
    name: fieldName,
    fieldType: 'mobile',
    defType: 'self',
    display: 1,
  })
  const answers = shallowReactive<Answers>({ mobile: '13800138003', custome_id: 1 })
  const form = { fields: [phone('mobile'), phone('guard')], failed: false, error: undefined, answers, reload() {} }
  mount({ render: () => h(OrderFields, { form: form as never, gdlx_id: 1, rule: spareRules.create }) })

  // The number is typed in groups but must be stored without spaces, under the key of its own
  // field.
  await userEvent.fill(page.getByRole('textbox', { name: 'guard' }), '139 1111 2222')
  expect(answers).toMatchObject({ mobile: '13800138003', guard: '13911112222' })
})

test('a department is required if the customer has any', async () => {
  stored.user_token = (await login({ username: 'diaodu', password: 'demo1234' })).data.token
  const required = { is_require: 1 }
  const fields = [appField('custome_id', '客户', 'select'), appField('depart_id', '门店', 'select', required)]
  // Assigned in `setup`, which runs during `mount`, so the test can use it right afterwards.
  let form!: ReturnType<typeof useFieldForm>
  mount({
    setup() {
      form = useFieldForm(['departments'], { load: async () => ({ fields }) })
      return () => h(OrderFields, { form: form as never, gdlx_id: 1, rule: spareRules.create })
    },
  })
  // Without a customer, the department isn't demanded, although its field has `is_require`. The
  // checks are repeated until they pass, since the fields and the customer's departments arrive
  // later.
  await vi.waitFor(() => expect(form.check()).toBeUndefined())
  form.answers.custome_id = 1
  await vi.waitFor(() => expect(form.check()).toBe('门店为必填项，请输入或选择后提交'))
  await expect.element(page.getByRole('group', { name: '门店' })).toHaveTextContent('门店*')
  // Customer 2 has no departments, so the same field stops being required.
  form.answers.custome_id = 2
  await vi.waitFor(() => expect(form.check()).toBeUndefined())
})

test('of two daily fees with the same title, the chosen one is charged', async () => {
  // Equal titles with different amounts: a choice remembered by title would always find the first
  // one, 300.
  const fee_standard = ['300', '480'].map(content => ({ title: '工程师', content }))
  const answers = shallowReactive<Answers>({ equipment_id: [{ id: 1, name: '冷水机', fee_standard }] })
  const form = { fields: [appField('equipment_id', '维修项目', 'select')], answers, reload() {} }
  const rules = { machineRule: machineRules.create, rule: spareRules.create }
  mount({ render: () => h(OrderFields, { form: form as never, gdlx_id: 1, prepaid: true, ...rules }) })
  const second = page.getByRole('radio', { name: '工程师--480' })
  await userEvent.click(second)
  await expect.element(second).toBeChecked()
  expect(answers.equipment_id).toMatchObject([{ fee: fee_standard[1] }])
})

test('without a field for the address, a typed street replaces the one in it', async () => {
  // The street is part of `address` here, and only `detail` has a field. The box therefore shows
  // the address without its region, followed by the detail: 体育东路128号 and 5楼.
  const answers = shallowReactive<Answers>({ address: '广州市天河区体育东路128号', detail: '5楼' })
  const form = { fields: [appField('detail', '详细地址', 'text')], answers, reload() {} }
  mount({ render: () => h(OrderFields, { form: form as never, gdlx_id: 1, rule: spareRules.create }) })
  const door = page.getByRole('textbox', { name: '详细地址' })
  await expect.element(door).toHaveValue('体育东路128号5楼')
  await userEvent.fill(door, '天河路1号')
  // The old street must leave `address`, or the order would name two streets.
  expect(answers).toMatchObject({ address: '广州市天河区', detail: '天河路1号' })
})

test('a form without an address does not say that it has changed when a machine is removed', async () => {
  const machines = ['天河区体育东路128号', '越秀区东风西路9号'].map((street, index) => {
    const place = { address: '广东省广州市', detail: street }
    return { id: index + 1, name: `冷水机${index + 1}`, place }
  })
  // The form starts at the place of the second machine. Removing that one leaves a machine
  // elsewhere, which is the situation where a form that shows the address would report a change.
  const answers = shallowReactive<Answers>({ equipment_id: machines, ...machines[1]!.place })
  const form = { fields: [appField('equipment_id', '维修项目', 'select')], answers, reload() {} }
  const rules = { machines: machineRules.receipt, rule: spareRules.receipt }
  mount({ render: () => h(OrderFields, { form: form as never, gdlx_id: 1, ...rules }) })
  await userEvent.click(page.getByRole('button', { name: '删除冷水机2' }))
  // Waits for the removal first. Otherwise the check for a missing message could pass before
  // anything had happened.
  await vi.waitFor(() => expect(answers.equipment_id).toHaveLength(1))
  await expect.element(page.getByText('地址已改为维修项目所在位置')).not.toBeInTheDocument()
})
