/*
 * Tests the rules of the machine form without drawing it: warranty dates and texts, the checks
 * before sending, the body for new and edited machines, and filling in from a product. `@/ui/ask`
 * is mocked, so a test supplies the product that `fillFromProduct` would otherwise load. The
 * remaining functions get plain answers and field definitions.
 */
import { expect, test, vi } from 'vitest'
import type { Product } from '@/api/endpoints/product'
import type { Answers, FieldDef } from '@/api/fields'
import { warrantyEnd, warrantyText, warrantyUnitError } from '@/features/machines/warranty'
import { askFirst } from '@/ui/ask'
import { answersOf } from '@/ui/forms/answers'
import { bodyOf, errorOf } from './machineBody'
import type { MachineAnswers } from './machineForm'
import { fillFromProduct, takeFromProduct } from './fillFromProduct'

vi.mock('@/ui/ask')

const field = (fieldName: string, fieldType = 'text', defType: FieldDef['defType'] = 'system'): FieldDef => ({
  id: 1,
  name: fieldName,
  fieldName,
  fieldType,
  defType,
  display: 1,
})

// Units 1, 2 and 3 are years, months and days. A day that the target month lacks runs over into
// the next: January 31 plus a month is February 31, which is March 2 in 2024 and March 3 in 2023.
// An empty term or the unknown unit 4 gives ''.
test.each([
  ['2024-01-31', 1, 2, '2024-03-02'],
  ['2023-01-31', 1, 2, '2023-03-03'],
  ['2024-02-29', 1, 1, '2025-03-01'],
  ['2024-12-25', 10, 3, '2025-01-04'],
  ['2024-12-25', '', 1, ''],
  ['2024-12-25', 2, 4, ''],
])('a warranty from %s for %s of unit %s ends on "%s"', (begin, sanbao_time, sanbao_time_type, end) => {
  // A time without a zone is local, while a bare date would be midnight UTC, which is still the
  // day before in zones west of it.
  expect(warrantyEnd(new Date(`${begin}T12:00`), { sanbao_time, sanbao_time_type })).toBe(end)
})

test.each([
  ['2', undefined, '请选择三包时间的单位'],
  ['2', 1, undefined],
  ['', undefined, undefined],
])('a warranty of "%s" in unit %s gives the error "%s"', (sanbao_time, sanbao_time_type, error) => {
  expect(warrantyUnitError({ ...field('sanbao_time'), name: '三包时间' }, { sanbao_time, sanbao_time_type })).toBe(
    error,
  )
})

test('a term is shown with its unit, and left out if it is 0', () => {
  const told = [1, 2, 3].map(sanbao_time_type => warrantyText({ sanbao_time: 6, sanbao_time_type }))
  expect([...told, warrantyText({ sanbao_time: 0, sanbao_time_type: 1 })]).toEqual(['6年', '6月', '6日', undefined])
})

// A plan needs a purchase date. A reminder on the last day of the warranty is allowed, one a day
// later is not, and without a warranty end there is nothing to compare.
test.each([
  [{ xunjian_id: { id: 1 } }, '请选择购买日期'],
  [{ xunjian_id: { id: 1 }, buy_time: '2026-01-01' }, undefined],
  [{ sanbao_time: '2026-01-01', tixing_time: '2026-01-02' }, '到期前提醒时间不能大于三包时间'],
  [{ sanbao_time: '2026-01-01', tixing_time: '2026-01-01' }, undefined],
  [{ tixing_time: '2026-01-01' }, undefined],
])('error for %j: "%s"', (answers, error) => {
  expect(errorOf({ answers, build: () => answers })).toBe(error)
})

test('a late reminder is no error if the warranty field was removed', () => {
  const answers = { sanbao_time: '2026-01-01', tixing_time: '2026-01-02' }
  expect(errorOf({ answers, build: () => ({}) })).toBeUndefined()
})

/**
 * `build` returns the same two values whatever the answers are, so everything else in a body was
 * added by `bodyOf`.
 */
const form = (answers: Partial<MachineAnswers>) => ({ answers, build: () => ({ name: '机组', self_fields: [] }) })

test('a new machine sends only known values', () => {
  // `toEqual` ignores keys whose value is undefined, so `department_id` and `xunjian_id` may be
  // present without a value.
  expect(bodyOf(form({}))).toEqual({
    name: '机组',
    self_fields: [],
    fee_standard: [],
    knowledge_ids: [],
    product_id: '',
  })
  // The department may come from an order, without a field of its own.
  expect(bodyOf(form({ depart_name: { id: 8 } }))).toMatchObject({ department_id: 8 })
  const answers = { xunjian_id: { id: 2 }, product_id: { id: 7 }, batch_code: 'QR1', tixing_time: '2026-01-01' }
  expect(bodyOf(form({ ...answers, knowledge_ids: [{ id: 4, title: '' }] }))).toMatchObject({
    xunjian_id: 2,
    product_id: 7,
    batch_code: 'QR1',
    tixing_time: '2026-01-01',
    knowledge_ids: [4],
  })
})

test('an edited machine also sends cleared values, but no product', () => {
  const body = bodyOf(form({ lat: '23.1', lng: '113.2' }), '5')
  expect(body).toMatchObject({ tixing_time: '', xunjian_id: '', xunjian_template_id: '', lat: '23.1', lng: '113.2' })
  // `toMatchObject` ignores additional keys, so the absence of `product_id` needs a check of its
  // own.
  expect(body).not.toHaveProperty('product_id')
})

test('a product fills in its values, and its warranty begins today', () => {
  const product: Product = {
    id: 7,
    name: '乘客电梯',
    code: 'CP7',
    e_cate_id: 11,
    e_cate_name: '客梯',
    img: ['https://a/1.jpg'],
    sanbao_time: 1,
    sanbao_time_type: 1,
    param: '',
    self_field_list: [{ fieldName: 'weizhi', field_value: '顶楼' }],
  }
  // `param` is empty in the product and `equipment_code` is missing from it, so neither may be
  // filled in. `weizhi` is a company field, whose value comes from `self_field_list`.
  const fields = [
    field('name'),
    field('param'),
    field('equipment_code'),
    field('imgs', 'file'),
    field('weizhi', 'text', 'self'),
  ]
  const filled = takeFromProduct(fields, product, new Date('2026-12-23T12:00'))
  expect(filled).toMatchObject({
    name: '乘客电梯',
    weizhi: '顶楼',
    e_cate_id: { id: 11, name: '客梯' },
    product_id: { id: 7 },
    buy_time: '2026-12-23',
    sanbao_time: '2027-12-23',
    imgs: [{ url: 'https://a/1.jpg' }],
  })
  // `id` and `code` are properties of the product without a field in the form, so they must not
  // leak into the answers.
  for (const name of ['param', 'equipment_code', 'id', 'code']) expect(filled).not.toHaveProperty(name)
})

test('a new product replaces the values of the old one, not typed ones', async () => {
  const fields = ['name', 'param', 'remark', 'brand'].map(name => field(name))
  const answers: Partial<MachineAnswers> & Answers = {}
  const link = (product: Partial<Product> & { id: number }) => {
    // The mock resolves to the product without calling the function it is given, so nothing is
    // requested.
    vi.mocked(askFirst).mockResolvedValue(product)
    return fillFromProduct({ answers, fields }, product.id)
  }
  const lift = { id: 1, name: '客梯', param: '两人同行', remark: '每月保养', brand: '升达' }
  await link(lift)
  answers.remark = '钥匙在保安处'
  // Linking the same product again returns early, so the typed remark isn't overwritten by the
  // product's own.
  await link(lift)
  expect(answers).toMatchObject({ name: '客梯', brand: '升达', remark: '钥匙在保安处' })
  // `brand` still equals the value filled in from product 1, so it is cleared, and product 2 has
  // none to replace it. `remark` differs from the filled value and stays; product 2 brings no
  // remark either.
  await link({ id: 2, name: '锅炉', param: '先关总阀' })
  expect(answers).toMatchObject({ name: '锅炉', param: '先关总阀', remark: '钥匙在保安处', brand: undefined })
})

test('a company field has its own answer, even if a record property has its name', () => {
  // The field is named `id` like the record's own property, whose 12 must not be taken for the
  // answer.
  const fields = [field('name'), field('id', 'text', 'self')]
  const record = { id: 12, name: '机组', self_field_list: [{ fieldName: 'id', field_value: '资产 7' }] }
  expect(answersOf(fields, record)).toEqual({ name: '机组', id: '资产 7' })
})
