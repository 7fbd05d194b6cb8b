/*
 * Checks the path of a form's answers without mounting a form: saved values go through `prepare`,
 * the resulting kind of answers through `findErrors`, and `build` turns them into the request
 * body. Most cases are rows of a table, with the inputs first and the expected result last, and a
 * row's title says which rule it holds. The builders `field` and `entry` belong together: the id
 * and upper-case name that one gives a definition are what the other expects in the body.
 */
import { expect, test } from 'vitest'
import type { Answers, FieldDef } from '@/api/fields'
import { prepare, savedAnswers } from './answers'
import { build, type Shape } from './build'
import { isRequired } from './definition'
import { findErrors, type Rules } from './errors'
import { isFilled } from './rows'

/**
 * Makes a custom, visible field unless `more` says otherwise, since it is spread last. `display`
 * is the text `1` here and the number 0 in hidden fields, so both types are covered.
 */
const field = (fieldName: string, fieldType: string, more: Partial<FieldDef> = {}): FieldDef => ({
  id: 7,
  name: fieldName.toUpperCase(),
  fieldName,
  fieldType,
  defType: 'self',
  display: '1',
  ...more,
})
/**
 * Spread into a field, this makes `isCustom` false: its answer then goes under its own key instead
 * of into the list, and its defaults need not be among the options.
 */
const system = { defType: 'system' } as const
const required = { is_require: 1 }

/** A has no child fields, B has a note, C has no rule. */
const branching = field('kind', 'radio', {
  value: 'A,B,C',
  rules: [[], [field('note', 'text', { ...required, display: 0 })]],
})

// Columns: title, fields, saved values, which defaults to use, expected answers. Hiding a field
// stops only its default, not its saved value. In the row of ignored defaults, `y,gone` is split
// and filtered to `['y']`, while `x ` with its space matches no option and leaves no answer. In
// the last row the empty `note` is dropped because a child field claims that name, but `lat: 0`
// has no field and passes through.
test.each<[string, FieldDef[], Answers, 'all' | 'choice' | undefined, Answers]>([
  [
    'a comma-separated text becomes the value of the control',
    [field('c', 'checkbox', { value: 'x,y,z' }), field('p', 'image'), field('t', 'datetimerange'), field('f', 'file')],
    { c: 'x,z', p: 'http://a/1.jpg,http://a/%E5%9B%BE2.jpg?w=9', t: '2026-01-01,2026-01-02', f: '' },
    undefined,
    {
      c: ['x', 'z'],
      p: [
        { url: 'http://a/1.jpg', uuid: 'p_0', name: '1.jpg' },
        { url: 'http://a/%E5%9B%BE2.jpg?w=9', uuid: 'p_1', name: '图2.jpg' },
      ],
      t: ['2026-01-01', '2026-01-02'],
    },
  ],
  [
    'a saved list is kept, without local copies of another phone',
    [field('c', 'checkbox', { value: 'x,y' }), field('p', 'video'), field('s', 'sign'), field('d', 'date')],
    {
      c: ['x'],
      p: [{ url: 'http://a/1.mp4', name: 'door', blob_url: 'blob:1' }],
      s: [{ url: 'http://a/s' }],
      d: '0000-00-00',
    },
    undefined,
    { c: ['x'], p: [{ url: 'http://a/1.mp4', uuid: 'p_0', name: 'door' }], s: 'http://a/s' },
  ],
  [
    'answers in child fields are saved beside their parent',
    [branching],
    { kind: 'B', note: 'n' },
    undefined,
    { kind: 'B', note: 'n' },
  ],
  [
    'a default fills only missing values',
    [field('a', 'text', { defaultValue: 'new' }), field('b', 'number', { defaultValue: '5', ...system })],
    { a: 'old', b: 0 },
    'all',
    { a: 'old', b: 0 },
  ],
  [
    'some forms use only the defaults of options',
    [field('a', 'text', { defaultValue: 'x' }), field('b', 'checkbox', { value: 'x,y,z', defaultValue: 'x,z' })],
    {},
    'choice',
    { b: ['x', 'z'] },
  ],
  [
    'a default is ignored if it is no option or its field is hidden',
    [
      field('a', 'radio', { value: 'x,y', defaultValue: 'x ' }),
      field('b', 'checkbox', { value: 'x,y', defaultValue: 'y,gone' }),
      field('c', 'select', { defaultValue: 'x' }),
      field('d', 'text', { defaultValue: 'x', display: 0 }),
      field('e', 'select', { defaultValue: '高', ...system }),
    ],
    {},
    'all',
    { b: ['y'], e: '高' },
  ],
  [
    'values without a field are kept, empty ones are not',
    [field('a', 'text', { display: 0 }), field('d', 'date', { defaultValue: 'x' }), branching],
    { a: 'x', d: '0000-00-00', note: '', lat: 0, lines: [{ id: 1 }] },
    undefined,
    { a: 'x', lat: 0, lines: [{ id: 1 }] },
  ],
])('prepare: %s', (_, fields, saved, defaults, answers) => {
  // `toEqual` treats a key holding undefined as absent. The expected media can therefore omit
  // `blob_url`, which `prepare` sets to undefined; a strict comparison would fail here.
  expect(prepare(fields, saved, defaults)).toEqual(answers)
})

// `field_value` wins where both keys are filled. The second item has neither `fieldName` nor
// `field_value`, so both fallbacks are used.
test('saved answers are read from both of their keys', () => {
  expect(
    savedAnswers([
      { fieldName: 'a', field_value: 'stored', field_val: 'sent' },
      { field: 'b', field_val: 'sent' },
    ]),
  ).toEqual({ a: 'stored', b: 'sent' })
})

// `require` counts only while `is_require` is 0 or missing: with 2 and 1, the 2 is compared with 1
// and the field is optional. The last two rows show that missing options excuse a custom choice,
// but not a system one.
test.each<[Partial<FieldDef>, boolean]>([
  [{ is_require: '1' }, true],
  [{ is_require: 0, require: 1 }, true],
  [{ is_require: 2, require: 1 }, false],
  [{ is_require: 1, fieldType: 'radio', defType: 'self', value: '' }, false],
  [{ is_require: 1, fieldType: 'select', defType: 'system' }, true],
])('%o is required: %s', (definition, asked) => {
  expect(isRequired(definition)).toBe(asked)
})

/**
 * Written out rather than taken from `missingMessage`, so that a change of the wording fails these
 * rows.
 */
const must = '为必填项，请输入或选择后提交'
// The note of option B is required although its `display` is 0, because `childrenOf` shows the
// children of a chosen option. B has index 1, so `rules[1]` applies; C has index 2 and finds no
// rule. A note of 0 is an answer by default but missing with `children: 'name'`. The `absent`
// check never runs, since checks are looked up by the fields of the form.
test.each<[string, FieldDef[], Answers, Rules, string[]]>([
  [
    'in the order of the form, without hidden fields',
    [field('a', 'text', required), field('b', 'image', required), field('c', 'text', { ...required, display: 0 })],
    { a: '', b: [] },
    {},
    [`A${must}`, `B${must}`],
  ],
  [
    '0 is an answer if typed, but not if chosen',
    [field('a', 'number', required), field('b', 'select', { ...required, ...system })],
    { a: 0, b: 0 },
    {},
    [`B${must}`],
  ],
  ['a chosen option requires its own fields', [branching], { kind: 'B' }, {}, ['请填写NOTE']],
  [
    'an option field with the usual message',
    [branching],
    { kind: 'B', note: 0 },
    { children: 'name' },
    [`NOTE${must}`],
  ],
  ['unchecked fields of an option', [branching], { kind: 'B' }, { children: 'untested' }, []],
  ['the number 0 answers an option field', [branching], { kind: 'B', note: 0 }, {}, []],
  ['an option without a rule requires nothing', [branching], { kind: 'C' }, {}, []],
  [
    'page checks follow the order of the fields',
    [field('a', 'text', required), field('lines', 'select', system), branching],
    { kind: 'B', lines: [{}] },
    { checks: { lines: (_, { name }) => `请选择${name}`, absent: () => 'never' } },
    [`A${must}`, '请选择LINES', '请填写NOTE'],
  ],
  [
    'media that are not uploaded come first',
    [field('a', 'text', required), field('b', 'image'), field('c', 'audio')],
    { b: [{ url: 'http://a/1' }, { url: '/storage/2' }], c: ['https://a/1'] },
    {},
    ['B上传错误，请重新上传', `A${must}`],
  ],
  ['media are not checked offline', [field('b', 'image')], { b: [{ url: 'kept-1' }] }, { offline: true }, []],
])('errors: %s', (_, fields, answers, rules, found) => {
  // The order of the texts is compared too, which is how the rows prove that failed uploads
  // precede the rest.
  expect(findErrors(fields, answers, rules).map(({ text }) => text)).toEqual(found)
})

// The rows differ only in their type, so that alone decides. `findErrors` differs: there a 0 in a
// `number` field is an answer.
test('a rating of 0 is an answer, any other 0 is empty', () => {
  const rows = ['rate', 'number'].map(fieldType => ({ name: '', fieldType, field_val: 0 }))
  expect(rows.map(isFilled)).toEqual([true, false])
})

// `draft` skips only the field's own required check, so A is not reported but the note is. The
// error carries `kind`, the parent's name, not `note`.
test('a draft may lack required answers, but not those of a chosen option', () => {
  expect(findErrors([field('a', 'text', required), branching], { kind: 'B' }, {}, true)).toEqual([
    { text: '请填写NOTE', fieldName: 'kind' },
  ])
})

const photo = { url: 'http://a/1.jpg', uuid: '1', blob_url: 'blob:1' }
/**
 * Builds an expected list entry. `mark` is replaced as a whole: child fields expect `field_id: 0`,
 * and forms with `unique` expect `is_unique` or nothing. `is_array` follows the value as sent, so
 * a checkbox joined to `x,y` has false.
 */
const entry = (name: string, type: string, value: unknown, mark: object = { field_id: 7 }) => ({
  field: name,
  field_name: name.toUpperCase(),
  field_type: type,
  field_val: value,
  is_array: Array.isArray(value),
  ...mark,
})
const sent = { url: 'http://a/1.jpg', uuid: '1' }
/**
 * One custom and one system signature, both with a query, to tell apart where `cutSign` applies.
 */
const signed = {
  fields: [field('s', 'sign'), field('t', 'sign', system)],
  answers: { s: 'http://a/s?e=1', t: 'http://a/t?e=1' },
}

// The custom list is expected even when empty. A cleared checkbox stays in it as `[]`, while an
// empty text is left out unless `sendCleared` puts it under its own key. `old B` matches none of
// A, B and C, so the children of all options are sent; with A chosen, the note is dropped. The
// hidden `h` keeps its list entry but gets no own key, even with `also: 'all'`.
test.each<[string, FieldDef[], Answers, Shape, object]>([
  [
    'system fields by name, custom ones as a list with the fields of their options',
    [field('a', 'text', system), branching, field('p', 'image'), field('c', 'checkbox'), field('e', 'text')],
    { a: 'x', kind: 'B', note: 'n', p: [photo], c: [], e: '', stray: 1 },
    {},
    {
      a: 'x',
      self_fields: [
        entry('kind', 'radio', 'B'),
        entry('note', 'text', 'n', { field_id: 0 }),
        entry('p', 'image', [sent]),
        entry('c', 'checkbox', []),
      ],
    },
  ],
  [
    'cleared custom texts under their own keys',
    [field('a', 'text'), field('b', 'text'), field('c', 'checkbox')],
    { a: '', c: [] },
    { sendCleared: true },
    { a: '', self_fields: [entry('c', 'checkbox', [])] },
  ],
  [
    'fields of an option that is no longer chosen are left out',
    [branching],
    { kind: 'A', note: 'n' },
    { custom: 'more' },
    { more: [entry('kind', 'radio', 'A')] },
  ],
  [
    'a renamed option keeps its fields',
    [branching],
    { kind: 'old B', note: 'n' },
    {},
    { self_fields: [entry('kind', 'radio', 'old B'), entry('note', 'text', 'n', { field_id: 0 })] },
  ],
  [
    'order forms: is_unique instead of ids, and the own key beside the entry',
    [{ ...branching, is_unique: '1' }, field('h', 'text', { display: 0 })],
    { kind: 'B', note: 'n', h: 'kept' },
    { custom: 'receipt_more', unique: true, also: 'all' },
    {
      kind: 'B',
      receipt_more: [
        entry('kind', 'radio', 'B', { is_unique: 1 }),
        entry('note', 'text', 'n', {}),
        entry('h', 'text', 'kept', { is_unique: 0 }),
      ],
    },
  ],
  [
    'system media of some forms as plain addresses',
    [field('p', 'image', system), field('v', 'video', system), field('q', 'image')],
    { p: [photo], v: [photo], q: [photo] },
    { urls: ({ fieldType }) => fieldType === 'image' },
    { p: ['http://a/1.jpg'], v: [sent], self_fields: [entry('q', 'image', [sent])] },
  ],
  [
    'contracts: joined texts and nothing empty',
    [field('a', 'text', system), field('b', 'checkbox', system), field('c', 'checkbox'), field('d', 'image')],
    { a: '', b: ['x', 'y'], c: ['x', 'y'], d: [] },
    { joinChoices: true, omitEmpty: true },
    { b: 'x,y', self_fields: [entry('c', 'checkbox', 'x,y')] },
  ],
  [
    'fields sent under other names, if they are visible',
    [field('item', 'select', system), field('tags', 'select'), field('gone', 'text', { ...system, display: 0 })],
    { item: { id: 3, parts: [4] }, tags: [{ id: 1 }] },
    {
      encode: {
        // The returned keys are merged into the body, so one answer can fill two keys and `item`
        // itself is not sent.
        item: item => ({
          equip_ids: [(item as { id: number }).id],
          equip_part_ids: (item as { parts: number[] }).parts,
        }),
        // `tags` is a custom field, but an encoder replaces its list entry as well, hence the
        // empty `self_fields`.
        tags: tags => ({ tags: (tags as { id: number }[]).map(({ id }) => id) }),
        // Not called, because the field is hidden; naming it in `always` would send it.
        gone: () => ({ gone: 1 }),
      },
    },
    { equip_ids: [3], equip_part_ids: [4], tags: [1], self_fields: [] },
  ],
  [
    'a chosen row as its id, and a list of rows unchanged',
    [field('row', 'text', system), field('none', 'text', system), field('more', 'textarea', system)],
    {
      row: { id: 3, name: '水泵' },
      none: { id: undefined, name: '' },
      more: [{ id: 5, title: '功率', content: '3 kW' }],
    },
    {},
    { row: 3, more: [{ id: 5, title: '功率', content: '3 kW' }], self_fields: [] },
  ],
  [
    'signatures with query',
    signed.fields,
    signed.answers,
    {},
    { t: 'http://a/t?e=1', self_fields: [entry('s', 'sign', 'http://a/s?e=1')] },
  ],
  [
    'signatures without query, own key only',
    signed.fields,
    signed.answers,
    { cutSign: 'own key', also: 'sign' },
    { s: 'http://a/s', t: 'http://a/t', self_fields: [entry('s', 'sign', 'http://a/s?e=1')] },
  ],
  [
    'signatures without query',
    signed.fields,
    signed.answers,
    { cutSign: 'everywhere' },
    { t: 'http://a/t', self_fields: [entry('s', 'sign', 'http://a/s')] },
  ],
])('build: %s', (_, fields, answers, shape, body) => {
  // An id of undefined, as in the row `none`, equals a missing key here. Any extra key with a
  // value, such as `stray`, would fail.
  expect(build(fields, answers, shape)).toEqual(body)
})
