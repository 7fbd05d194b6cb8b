import { expect, test } from 'vitest'
import type { Answers, FieldDef } from '@/api/fields'
import { prepare } from '@/ui/forms/answers'
import { answersOf, askedFields, resultOf, saidBy, sayTheSame, verdictOf, withPresentNames } from './result'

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

test('a record holds the whole template, each answer in the form of its type', () => {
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
  expect(result[2]!.fodderList?.map(({ field_val }) => field_val)).toEqual(['漏水', [sent]])
  expect(result[3]!.arr_val?.[1]).toEqual({ text: 'b', value: 'b', id: 2, indexSet: 3 })
})

test('the form goes on with what a record says', () => {
  const again = prepare(askedFields(fields), answersOf(resultOf(fields, answers)))
  expect(again).toMatchObject({
    ...answers,
    photos: [{ url: photo.url }],
    'xuanze.pic': [{ url: photo.url }],
    qian: 'https://files/s.png',
  })
})

test('two checks that bring in a field of one name have an answer each, and what is sent keeps that name', () => {
  const why = { value: '好,坏', rules: [[], [field('yuanyin', 'text')]] }
  const checks = [field('men', 'radio', why), field('deng', 'radio', why), field('beizhu', 'text')]
  const sent = resultOf(checks, { men: '坏', 'men.yuanyin': '卡住', deng: '坏', 'deng.yuanyin': '不亮' })
  const children = (result: typeof sent) =>
    result.flatMap(({ fodderList }) => (fodderList || []).map(child => [child.fieldName, child.field_val]))
  expect(children(sent)).toEqual([
    ['yuanyin', '卡住'],
    ['yuanyin', '不亮'],
  ])
  const again = prepare(askedFields(checks), answersOf(sent))
  expect(children(resultOf(checks, again))).toEqual(children(sent))

  const left = withPresentNames(checks, { men: '坏', yuanyin: '卡住', beizhu: '早上' })
  expect(left).toEqual({ men: '坏', 'men.yuanyin': '卡住', 'deng.yuanyin': '卡住', beizhu: '早上' })
  expect(withPresentNames(checks, left)).toEqual(left)
})

test.each([
  [{ answer: 2 }, '2', '异常'],
  [{ answer: '', status: 0 }, '1', '正常'],
  [{ answer: undefined, status: '1' }, '2', '异常'],
  [{}, '', ''],
])('an older verdict %o reads %s, in words %s', (saved, expected, words) => {
  const verdict = { ...fields[0]!, ...saved }
  expect([answersOf([verdict]).zongjie, saidBy(verdict)]).toEqual([expected, words])
})

test('only the verdict decides; without one the object stays what it was', () => {
  expect([verdictOf({ zongjie: '1' }, 1), verdictOf({ zongjie: '2' }, 0)]).toEqual([0, 1])
  expect([verdictOf({ fengji: '2' }, 0), verdictOf({}, '1')]).toEqual([0, 1])
})

test('a record is known again, however the server keeps it', () => {
  const sent = { is_save: 0 as const, result: resultOf(fields, answers) }
  const object = { object_type: 3, object_id: 1, object_name: '', is_xunjian: 1, is_save: 0 }
  const held = sent.result.filter(({ answer }) => String(answer)).reverse()
  expect(sayTheSame(sent, { ...object, xunjian_result: held })).toBe(true)
  expect(sayTheSame(sent, { ...object, is_save: 1, xunjian_result: held })).toBe(false)
  expect(sayTheSame(sent, { ...object, is_xunjian: 0 })).toBe(false)
  const other = resultOf(fields, { ...answers, photos: [{ ...photo, url: 'https://files/b.jpg' }] })
  expect(sayTheSame(sent, { ...object, xunjian_result: other })).toBe(false)
})
