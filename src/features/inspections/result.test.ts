/*
 * Checks the way from a form to a record and back: `resultOf` writes answers into the fields of a
 * template, `answersOf` reads them again, and `formFields` gives the form the names that both rely
 * on. Most tests share one template and one set of answers, with fields below an option, files, a
 * signature and fields left empty. The last ones cover how a verdict is read and how a record is
 * compared with the server's.
 */
import { expect, test } from 'vitest'
import type { Answers, FieldDef } from '@/api/fields'
import { prepare } from '@/ui/forms/answers'
import { answersOf, formFields, isSameRecord, resultOf, verdictOf, checkText } from './result'

const field = (fieldName: string, fieldType: string, more: Partial<FieldDef> = {}): FieldDef => ({
  id: 1,
  name: fieldName,
  fieldName,
  fieldType,
  defType: 'self',
  display: 1,
  ...more,
})
const photo = { url: 'https://files/a.jpg', uuid: '1', blob_url: 'blob:x' }

const fields = [
  field('zongjie', 'boolean'),
  field('fengji', 'boolean'),
  field('xuanze', 'radio', { value: '是,否', rules: [[field('yuanyin', 'text'), field('pic', 'image')], []] }),
  field('duoxuan', 'checkbox', { value: 'a,b' }),
  field('photos', 'image'),
  field('fujian', 'file', { display: 0 }),
  field('qian', 'sign'),
  field('beizhu', 'textarea'),
]
const answers: Answers = {
  zongjie: '2',
  fengji: '1',
  xuanze: '是',
  'xuanze.yuanyin': '漏水',
  'xuanze.pic': [photo],
  duoxuan: ['b'],
  photos: [photo],
  qian: 'https://files/s.png?t=1',
}

test('a record has every template field, each answer in the format of its type', () => {
  const result = resultOf(fields, answers)
  const sent = { url: photo.url, uuid: '1', blob_url: '' }
  const kept = result.map(({ fieldName, answer, status }) => [fieldName, answer, status])
  expect(kept).toEqual([
    ['zongjie', 2, '1'],
    ['fengji', '1', '1'],
    ['xuanze', '是', undefined],
    ['duoxuan', ['b'], undefined],
    ['photos', [sent], undefined],
    ['fujian', [], undefined],
    ['qian', [{ url: 'https://files/s.png' }], undefined],
    ['beizhu', '', undefined],
  ])
  // Only the fields below the chosen 是 are sent, with their answers in the same format as those of
  // the other fields.
  expect(result[2]!.fodderList?.map(({ field_val }) => field_val)).toEqual(['漏水', [sent]])
  // `id` counts the options from 1 and `indexSet` the fields from 0: `b` is the second option of
  // the fourth field.
  expect(result[3]!.arr_val?.[1]).toEqual({ text: 'b', value: 'b', id: 2, indexSet: 3 })
})

// The way back isn't exact: the signature has lost its `?t=1` and the photos their local copy, so
// just the addresses are compared.
test('a form can be filled from its record', () => {
  const again = prepare(formFields(fields), answersOf(resultOf(fields, answers)))
  expect(again).toMatchObject({
    ...answers,
    photos: [{ url: photo.url }],
    'xuanze.pic': [{ url: photo.url }],
    qian: 'https://files/s.png',
  })
})

// The name of an answer below a check holds the check but not the option, so `xuanze.yuanyin`
// still fits after 是 has become 漏.
test('answers below an option are kept when the option is renamed', () => {
  const renamed = fields.map(one => (one.fieldName === 'xuanze' ? { ...one, value: '漏,不漏' } : one))
  const again = prepare(formFields(renamed), answersOf(resultOf(fields, answers)))
  expect(resultOf(renamed, again)[2]!.fodderList).toMatchObject([
    { field_val: '漏水' },
    { field_val: [{ url: photo.url }] },
  ])
})

test('checks with the same name keep separate answers, and are sent under that name', () => {
  const reasons = [field('yuanyin', 'text'), field('yuanyin', 'text')]
  const door = field('men', 'radio', { value: '好,坏', rules: [[], reasons] })
  const checks = [door, field('deng', 'radio', { ...door, fieldName: 'deng' }), door]
  // `#2` marks the second use of a name, counted among the checks and again below each check.
  // `deng.yuanyin#2` is left out, so it is sent as an empty text.
  const given = {
    men: '坏',
    'men.yuanyin': '卡住',
    'men.yuanyin#2': '生锈',
    deng: '坏',
    'deng.yuanyin': '不亮',
    'men#2': '好',
  }
  const sent = resultOf(checks, given)
  expect(
    sent.map(({ fieldName, answer, fodderList }) => [fieldName, answer, fodderList?.map(one => one.field_val)]),
  ).toEqual([
    ['men', '坏', ['卡住', '生锈']],
    ['deng', '坏', ['不亮', '']],
    ['men', '好', []],
  ])
  const asked = formFields(checks)
  expect(new Set(asked.map(({ fieldName }) => fieldName)).size).toBe(3)
  // The record holds `men` twice without a number. `answersOf` counts them again in the order of
  // the list, so this works only while that order is kept.
  expect(resultOf(checks, prepare(asked, answersOf(sent)))).toEqual(sent)
})

// Without an answer, the status of the verdict counts from 0, so 0 is read as '1' and '1' as '2'.
// With neither, the verdict stays empty.
test.each([
  [{ answer: 2 }, '2', '异常'],
  [{ answer: '', status: 0 }, '1', '正常'],
  [{ answer: undefined, status: '1' }, '2', '异常'],
  [{}, '', ''],
])('the verdict %o of an older record is read as %s and shown as %s', (saved, expected, words) => {
  const verdict = { ...fields[0]!, ...saved }
  expect([answersOf([verdict]).zongjie, checkText(verdict)]).toEqual([expected, words])
})

test('only the verdict sets the result; without one, it stays as it was', () => {
  expect([verdictOf({ zongjie: '1' }, 1), verdictOf({ zongjie: '2' }, 0)]).toEqual([0, 1])
  // An abnormal `fengji` doesn't count, since it isn't the verdict: the earlier state 0 stays, as
  // does '1' without any answers.
  expect([verdictOf({ fengji: '2' }, 0), verdictOf({}, '1')]).toEqual([0, 1])
})

test('a record is recognised, however the server stores it', () => {
  const sent = { is_save: 0 as const, result: resultOf(fields, answers) }
  const object = { object_type: 3, object_id: 1, object_name: '', is_xunjian: 1, is_save: 0 }
  // Empty answers are dropped and the order is reversed, which must not matter to the comparison.
  // Reversing works here because no name is repeated; otherwise the numbers would move to other
  // fields.
  const held = sent.result.filter(({ answer }) => String(answer)).reverse()
  expect(isSameRecord(sent, { ...object, xunjian_result: held })).toBe(true)
  expect(isSameRecord(sent, { ...object, is_save: 1, xunjian_result: held })).toBe(false)
  expect(isSameRecord(sent, { ...object, is_xunjian: 0 })).toBe(false)
  // Files are compared by address, so one other photo makes it another record.
  const other = resultOf(fields, { ...answers, photos: [{ ...photo, url: 'https://files/b.jpg' }] })
  expect(isSameRecord(sent, { ...object, xunjian_result: other })).toBe(false)
})
