import { page, userEvent } from 'vitest/browser'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createApp, createCommentVNode, defineComponent, h, nextTick, type VNode } from 'vue'
import { get_spare_self_fields } from '@/api/endpoints/spare'
import type { FieldDef } from '@/api/fields'
import { mount } from '@/navigation/mount'
import { currentPage, pageKey, startStack } from '@/navigation/stack'
import { ask } from '@/ui/ask'
import FieldForm from './FieldForm.vue'
import { useFieldForm } from './form'

startStack()

const field = (fieldName: string, fieldType: string, more: Partial<FieldDef> = {}): FieldDef => ({
  id: 1,
  name: fieldName,
  fieldName,
  fieldType,
  defType: 'self',
  display: 1,
  ...more,
})

/** Each is filled in for something else: what was typed into one is not offered in the next. */
let forms = 0

async function show(fields: FieldDef[], slots: Record<string, () => string | VNode> = {}) {
  let form!: ReturnType<typeof useFieldForm>
  const page = defineComponent({
    setup() {
      form = useFieldForm(['test', ++forms], {
        load: async () => ({ fields: structuredClone(fields) }),
        defaults: 'all',
      })
      return () => h(FieldForm, { form }, slots)
    },
  })
  const place = document.body.appendChild(document.createElement('div'))
  createApp(page).provide(pageKey, currentPage.value!).mount(place)
  onTestFinished(() => place.remove())
  await vi.waitFor(() => expect(form.fields).toBeDefined())
  await nextTick()
  return { form, place, box: (name: string) => place.querySelector<HTMLElement>(`[aria-label="${name}"]`)! }
}

test('a tap on the name of a field goes to its control', async () => {
  await show([field('联系人', 'text'), field('生产日期', 'date')])
  await userEvent.click(page.getByText('联系人', { exact: true }))
  await expect.element(page.getByLabelText('联系人')).toHaveFocus()
  await userEvent.click(page.getByText('生产日期', { exact: true }))
  await userEvent.click(page.getByRole('button', { name: '确定' }))
  await expect.element(page.getByText(/^\d{4}-\d\d-\d\d$/)).toBeVisible()
})

test('a long form grows as one scrolls, and typing redraws one field of it', async () => {
  const drawOther = vi.fn(() => '')
  const fields = Array.from({ length: 200 }, (_, at) => field(`f${at}`, 'text'))
  const { box, form, place } = await show(fields, { f0: drawOther })
  expect(box('f199')).toBeNull()
  await vi.waitFor(() => {
    place.scrollIntoView(false)
    expect(box('f199')).not.toBeNull()
  })
  drawOther.mockClear()
  await userEvent.type(box('f100'), 'a')
  expect(form.answers.f100).toBe('a')
  expect(drawOther).not.toHaveBeenCalled()
})

test('a page draws fields by their name or by their type, or leaves them out', async () => {
  const fields = [field('lines', 'select'), field('total', 'decimal'), field('a', 'verdict'), field('b', 'verdict')]
  const { place } = await show(fields, {
    lines: () => '[lines]',
    total: () => createCommentVNode('v-if'),
    verdict: () => '[verdict]',
  })
  expect(place.innerText.split(/\s+/)).toEqual(['[lines]', '[verdict]', '[verdict]'])
})

test('definitions that come anew leave the answers alone, also those taken back', async () => {
  const { box, form, place } = await show([
    field('a', 'text', { defaultValue: 'preset' }),
    field('b', 'text', { defaultValue: 'preset' }),
    field('c', 'checkbox', { value: 'x,y', defaultValue: 'x' }),
  ])
  await userEvent.fill(box('a'), 'typed')
  await userEvent.clear(box('b'))
  await userEvent.click(place.querySelector('[type=checkbox]')!)
  await form.reload()
  expect(form.answers).toEqual({ a: 'typed', b: '', c: [] })
})

test('a form that cannot load says what the server said, and loads when asked again', async () => {
  const answers = ['{"code":0,"msg":"该账号已停用"}', '{"code":1,"data":{"list":[]}}']
  vi.stubGlobal('fetch', async () => new Response(answers.shift()))
  onTestFinished(() => void vi.unstubAllGlobals())
  async function load() {
    const found = await ask(get_spare_self_fields(), 'silent')
    return found && { fields: [field('名称', 'text')] }
  }
  mount(
    defineComponent(() => {
      const form = useFieldForm(['test'], { load })
      return () => h(FieldForm, { form })
    }),
  )
  await expect.element(page.getByText('该账号已停用')).toBeVisible()
  await userEvent.click(page.getByRole('button', { name: '重新加载' }))
  await expect.element(page.getByLabelText('名称')).toBeVisible()
})

test('an option brings in its fields, and what they held comes back with it', async () => {
  const rules = [[], [field('why', 'text', { display: 0 })]]
  const { box, place } = await show([field('a', 'radio', { value: 'no,yes', rules })])
  const [no, yes] = place.querySelectorAll('input')
  await userEvent.click(yes!)
  await userEvent.fill(box('why'), 'because')
  await userEvent.click(no!)
  expect(box('why')).toBeNull()
  await userEvent.click(yes!)
  expect((box('why') as HTMLTextAreaElement).value).toBe('because')
})

test('without an end there is no reminder of it', async () => {
  const { form, place } = await show([field('expire_time', 'date', { defaultValue: '2026-12-31' })])
  form.answers.tixing_time = '2026-12-01'
  await userEvent.click(place.querySelector('[aria-label=清除]')!)
  expect(form.answers).toEqual({ expire_time: '', tixing_time: '' })
})

test('a definition that makes no sense spoils nothing but itself', async () => {
  const { box, place, form } = await show([
    field('empty', 'radio', { is_require: 1 }),
    field('strange', 'hologram', { rules: null as never }),
    field('broken', 'radio', { value: 'A,B', defaultValue: 'B', rules: ['', null] as never }),
    field('hidden', 'text', { display: 0 }),
    field('line', 'text'),
  ])
  expect(place.innerText).toContain('暂无选项')
  expect(place.innerText).not.toContain('hidden')
  await userEvent.fill(box('strange'), 'text')
  await userEvent.fill(box('line'), 'one\ntwo')
  expect(form.answers).toEqual({ broken: 'B', strange: 'text', line: 'one two' })
  expect(form.check()).toBeUndefined()
})

test('where nobody has to choose, a second tap takes the choice back', async () => {
  const { form, place } = await show([
    field('free', 'radio', { value: '是,否' }),
    field('needed', 'radio', { value: '是,否', is_require: 1 }),
  ])
  const [free, , needed] = place.querySelectorAll('input')
  const tap = async (input = free!) => {
    await userEvent.click(input)
    return input.checked
  }
  expect([await tap(), await tap(), form.answers.free]).toEqual([true, false, ''])
  expect([await tap(), form.answers.free]).toEqual([true, '是'])
  expect([await tap(needed), await tap(needed), form.answers.needed]).toEqual([true, true, '是'])
})
