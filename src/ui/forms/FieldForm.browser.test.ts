/*
 * Renders forms from field definitions in a real browser and compares what the user sees with the
 * answers stored in `form`. `show` runs `useFieldForm` inside a component, waits for the fields to
 * load and hands out the form, its element and a lookup for text boxes. Most tests then tap or
 * type in the page and read `form.answers`; others reload the form or replace fields through
 * slots.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createApp, createCommentVNode, defineComponent, h, nextTick, ref, type VNode } from 'vue'
import { get_spare_self_fields } from '@/api/endpoints/spare'
import type { FieldDef } from '@/api/fields'
import { mount } from '@/navigation/mount'
import { currentPage, pageKey, startStack } from '@/navigation/stack'
import { askRequired } from '@/ui/ask'
import ChoiceInput from './ChoiceInput.vue'
import FieldForm from './FieldForm.vue'
import { useFieldForm } from './form'

// `show` provides `currentPage.value` to each form, so the stack has to be started before the
// first test.
await startStack()

/**
 * The same word serves as label and as key of the answer, so a test can find a control and its
 * answer by one name.
 */
const field = (fieldName: string, fieldType: string, more: Partial<FieldDef> = {}): FieldDef => ({
  id: 1,
  name: fieldName,
  fieldName,
  fieldType,
  defType: 'self',
  display: 1,
  ...more,
})

/** Each form has its own piece of work, so that none offers the draft of another. */
let forms = 0

async function show(fields: FieldDef[], slots: Record<string, () => string | VNode> = {}) {
  let form!: ReturnType<typeof useFieldForm>
  const page = defineComponent({
    setup() {
      form = useFieldForm(['test', ++forms], {
        // Each load hands out fresh copies, so a reload cannot return objects that the form has
        // changed.
        load: async () => ({ fields: structuredClone(fields) }),
        defaults: 'all',
      })
      return () => h(FieldForm, { form }, slots)
    },
  })
  const place = document.body.appendChild(document.createElement('div'))
  createApp(page).provide(pageKey, currentPage.value!).mount(place)
  onTestFinished(() => place.remove())
  // The fields arrive asynchronously; the tick after that lets Vue draw them.
  await vi.waitFor(() => expect(form.fields).toBeDefined())
  await nextTick()
  // Despite the `!`, `box` gives null for a field that is not drawn, and several tests rely on
  // that.
  return { form, place, box: (name: string) => place.querySelector<HTMLElement>(`textarea[aria-label="${name}"]`)! }
}

test('a tap on the name of a field goes to its control', async () => {
  await show([field('联系人', 'text'), field('生产日期', 'date')])
  await userEvent.click(page.getByText('联系人', { exact: true }))
  await expect.element(page.getByRole('textbox', { name: '联系人' })).toHaveFocus()
  await userEvent.click(page.getByText('生产日期', { exact: true }))
  // Confirming the picker without choosing anything is enough to fill in a date.
  await userEvent.click(page.getByRole('button', { name: '确定' }))
  await expect.element(page.getByText(/^\d{4}-\d\d-\d\d$/)).toBeVisible()
})

test('a long form grows while scrolling, and typing redraws only one field', async () => {
  // This slot draws field f0 and counts how often that happens, which reveals needless redraws.
  const drawOther = vi.fn(() => '')
  const fields = Array.from({ length: 200 }, (_, at) => field(`f${at}`, 'text'))
  const { box, form, place } = await show(fields, { f0: drawOther })
  expect(box('f199')).toBeNull()
  // The end of the form moves down as more fields are drawn, so scrolling is repeated until the
  // last one exists.
  await vi.waitFor(() => {
    place.scrollIntoView(false)
    expect(box('f199')).not.toBeNull()
  })
  // Forgets the draws made while loading and scrolling, so that the final check covers typing
  // alone.
  drawOther.mockClear()
  await userEvent.type(page.getByRole('textbox', { name: 'f100' }), 'a')
  expect(form.answers.f100).toBe('a')
  expect(drawOther).not.toHaveBeenCalled()
})

test('a page draws fields by their name or by their type, or leaves them out', async () => {
  const fields = [field('lines', 'select'), field('total', 'decimal'), field('a', 'verdict'), field('b', 'verdict')]
  // `lines` and `total` match a field's name, `verdict` matches the type of two fields. A slot
  // that returns a comment node, as a false `v-if` does, removes the field together with its
  // label.
  const { place } = await show(fields, {
    lines: () => '[lines]',
    total: () => createCommentVNode('v-if'),
    verdict: () => '[verdict]',
  })
  expect(place.innerText.split(/\s+/)).toEqual(['[lines]', '[verdict]', '[verdict]'])
})

test('reloading the fields keeps the answers, including cleared ones', async () => {
  const { box, form, place } = await show([
    field('a', 'text', { defaultValue: 'preset' }),
    field('b', 'text', { defaultValue: 'preset' }),
    field('c', 'checkbox', { value: 'x,y', defaultValue: 'x' }),
  ])
  await userEvent.fill(box('a'), 'typed')
  await userEvent.clear(box('b'))
  // The default x is ticked at first, so this tap empties the list. The reload must not bring back
  // x or the preset of b, since an emptied answer counts as an answer.
  await userEvent.click(place.querySelector('[type=checkbox]')!)
  await form.reload()
  expect(form.answers).toEqual({ a: 'typed', b: '', c: [] })
})

test('a form that fails to load shows the server message, and can be reloaded', async () => {
  // Each request takes the next entry: the first is a refusal whose message the form shows, the
  // second lets the reload succeed.
  const answers = ['{"code":0,"msg":"该账号已停用"}', '{"code":1,"data":{"list":[]}}']
  vi.stubGlobal('fetch', async () => new Response(answers.shift()))
  onTestFinished(() => void vi.unstubAllGlobals())
  async function load() {
    await askRequired(get_spare_self_fields())
    return { fields: [field('名称', 'text')] }
  }
  mount(
    defineComponent(() => {
      const form = useFieldForm(['test'], { load })
      return () => h(FieldForm, { form })
    }),
  )
  await expect.element(page.getByText('该账号已停用')).toBeVisible()
  await userEvent.click(page.getByRole('button', { name: '重新加载' }))
  await expect.element(page.getByRole('textbox', { name: '名称' })).toBeVisible()
})

test('an option shows its fields, and restores their answers when chosen again', async () => {
  // Some servers leave out options without fields: the keys are the indexes of the others.
  const rules = { 1: [field('why', 'text', { display: 0 })] } as never
  const { box, place } = await show([field('a', 'radio', { value: 'no,yes', rules })])
  const [no, yes] = place.querySelectorAll('input')
  await userEvent.click(yes!)
  await userEvent.fill(box('why'), 'because')
  await userEvent.click(no!)
  // The field disappears with its option, but its text is kept and returns below.
  expect(box('why')).toBeNull()
  await userEvent.click(yes!)
  expect((box('why') as HTMLTextAreaElement).value).toBe('because')
})

test('clearing an expiry date clears its reminder', async () => {
  const { form, place } = await show([field('expire_time', 'date', { defaultValue: '2026-12-31' })])
  // The form has no field for this answer; clearing `expire_time` must empty it all the same.
  form.answers.tixing_time = '2026-12-01'
  await userEvent.click(place.querySelector('[aria-label=清除]')!)
  expect(form.answers).toEqual({ expire_time: '', tixing_time: '' })
})

test('an invalid field definition does not break the others', async () => {
  const { box, place, form } = await show([
    field('empty', 'radio', { is_require: 1 }),
    field('strange', 'hologram', { rules: null as never }),
    field('broken', 'radio', { value: 'A,B', defaultValue: 'B', rules: ['', null] as never }),
    field('hidden', 'text', { display: 0 }),
    field('line', 'text'),
  ])
  expect(place.innerText).toContain('暂无选项')
  expect(place.innerText).not.toContain('hidden')
  // A field of an unknown type falls back to a text box.
  await userEvent.fill(box('strange'), 'text')
  await userEvent.fill(box('line'), 'one\ntwo')
  // A line break typed into a single-line field becomes a space. The fields without options and
  // without display leave no answer.
  expect(form.answers).toEqual({ broken: 'B', strange: 'text', line: 'one two' })
  // The required field has no options to choose from, so it must not block the form.
  expect(form.check()).toBeUndefined()
})

test('a second tap clears a choice only if the field may be empty', async () => {
  const { form, place } = await show([
    field('free', 'radio', { value: '是,否' }),
    field('needed', 'radio', { value: '是,否', is_require: 1 }),
    field('is_customer_visible', 'radio', { value: '可见,不可见', defType: 'system' }),
    field('zongjie', 'boolean'),
  ])
  // Each field has two inputs. The gaps pick the first of the first three fields and the second of
  // `zongjie`, whose value is '2'.
  const [free, , needed, , visible, , , abnormal] = place.querySelectorAll('input')
  const tap = async (input: Element | undefined) => {
    await userEvent.click(input!)
    return (input as HTMLInputElement).checked
  }
  // The array is evaluated from left to right, so the answer is read after both taps.
  expect([await tap(free), await tap(free), form.answers.free]).toEqual([true, false, ''])
  expect([await tap(free), form.answers.free]).toEqual([true, '是'])
  // The second tap leaves the choice in place: one field is marked as required, one is a system
  // field, and one is a boolean.
  for (const input of [needed, visible, abnormal]) expect([await tap(input), await tap(input)]).toEqual([true, true])
  expect(form.answers).toMatchObject({ needed: '是', is_customer_visible: '可见', zongjie: '2' })
})

test('tapping the chosen option in an open list only closes the list', async () => {
  const value = Array.from({ length: 20 }, (_, index) => `第${index + 1}种情况`).join()
  const { form } = await show([field('long', 'select', { value })])
  const option = (name: string) => page.getByRole('button', { name, exact: true })
  // The first round opens the list by its placeholder, the second by the chosen text that has
  // replaced it. That text then also stands on the field itself, so `last` picks the option in the
  // list.
  for (const button of ['请选择long', '第2种情况']) {
    await userEvent.click(option(button))
    await userEvent.click(option('第2种情况').last())
    // Another option's absence shows that the list has closed.
    await vi.waitFor(() => expect(option('第3种情况').query()).toBeNull())
    expect(form.answers.long).toBe('第2种情况')
  }
})

test('the option 全部 is marked whenever no other one is', async () => {
  const options = [
    { text: '全部', value: '' },
    { text: '已跟进', value: '3' },
  ]
  const answer = ref<string>()
  const { container } = mount({
    setup: () => () =>
      h(ChoiceInput, {
        options,
        clearable: true,
        modelValue: answer.value,
        'onUpdate:modelValue': now => (answer.value = now as string),
      }),
  })
  const [all, followed] = container.querySelectorAll('input')
  const marked = () => [all!.checked, followed!.checked]
  await userEvent.click(all!)
  expect(marked()).toEqual([true, false])
  await userEvent.click(followed!)
  expect(marked()).toEqual([false, true])
  // Tapping the marked option again clears the answer, which marks 全部 once more.
  await userEvent.click(followed!)
  expect(marked()).toEqual([true, false])
})
