/*
 * Compares whole request bodies for contacts, departments, customers, contracts and follow-ups
 * with what the forms should send. Each case takes two steps: `build` turns the answers into a
 * body by the form's fields and shape, then a body function adds what no field provides, such as
 * the customer's id. The schedule of settlement reminders and the check of the reminder's date are
 * tested on their own below, without `build`.
 */
import { expect, test } from 'vitest'
import type { Answers, FieldDef } from '@/api/fields'
import { build, type Shape } from '@/ui/forms/build'
import {
  contactBody,
  contactShape,
  contractBody,
  contractShape,
  customerBody,
  type CustomerExtras,
  departmentBody,
  departmentShape,
  followUpShape,
  reminderError,
} from './bodies'
import { encodePeriod, periodError, readPeriod } from './period'

/**
 * Defaults to a visible text field of the system, whose answer is sent under its own name. A case
 * passes `more` only where the kind of field matters.
 */
const field = (fieldName: string, more: Partial<FieldDef> = {}): FieldDef => ({
  id: 1,
  name: fieldName,
  fieldName,
  fieldType: 'text',
  defType: 'system',
  display: 1,
  ...more,
})
const fields = (...names: string[]) => names.map(name => field(name))
/**
 * A field of type 'self' is sent inside `self_fields` instead of under its own key. In the
 * contract case its two choices arrive as one text, '春,秋'.
 */
const visits = field('visits', { fieldType: 'checkbox', defType: 'self' })

/**
 * The values are out of order on purpose. The week ['1', '0'] is sent as '0,1', while tags and
 * types keep their order. The month is filled in although a schedule of type 1 needs only the
 * week, so it must not appear in the body.
 */
const extras: CustomerExtras = {
  dealer: { id: 2 },
  tags: [{ id: 4 }, { id: 1 }],
  types: [{ id: 9 }, { id: 3 }],
  users: [{ id: 7 }],
  period: { type: '1', week: ['1', '0'], month: ['2'], day: [] },
}
const place = { address: '东风西路9号', detail: '3楼', lat: '23.1', lng: '113.2' }

type Case = [what: string, fields: FieldDef[], answers: Answers, shape: Shape, body: Body, expected: object]
/**
 * The body functions expect different types of answers. With `never` as the parameter's type, all
 * of them fit into one table, but the call has to cast its argument.
 */
type Body = (built: Record<string, unknown>, answers: never) => object

/**
 * In the department case, the parent's floor '7' and its id 8 give the path ['7', 8]; the answer
 * `floor: ['4']` is ignored. Emptied contacts go out as `contact_id`, chosen ones as
 * `contact_ids`. In the contract case, the reminder is cleared along with the expiry date, since
 * it depends on it.
 */
const cases: Case[] = [
  [
    'a contact without department and picture, both always sent',
    fields('name'),
    { name: '赵工', id: 5 },
    contactShape as Shape,
    built => contactBody(built, '3'),
    { name: '赵工', depart_ids: [], avatar: '', custome_id: '3', self_fields: [] },
  ],
  [
    'a contact with both',
    fields('depart_ids', 'avatar'),
    { depart_ids: [{ id: 1 }, { id: 2 }], avatar: [{ url: 'a.png' }, { url: 'b.png' }] },
    contactShape as Shape,
    built => contactBody(built, '3'),
    { depart_ids: [1, 2], avatar: 'a.png,b.png', custome_id: '3', self_fields: [] },
  ],
  [
    'a department two levels down, its contacts removed',
    fields('parent_id', 'contact_id', 'expire_time'),
    { parent_id: { id: 8, floor: '7' }, contact_id: [], lat: '1', lng: '2', floor: ['4'] },
    departmentShape as Shape,
    (built, answers) => departmentBody(built, answers, '3'),
    {
      parent_id: 8,
      floor: ['7', 8],
      contact_id: [],
      customer_id: '3',
      expire_time: '',
      lat: '1',
      lng: '2',
      self_fields: [],
    },
  ],
  [
    'a department on the first level, with contacts',
    fields('parent_id', 'contact_id'),
    { contact_id: [{ id: 5 }], expire_time: '2027-01-31' },
    departmentShape as Shape,
    (built, answers) => departmentBody(built, answers, '3'),
    { floor: [], contact_ids: [5], customer_id: '3', expire_time: '2027-01-31', self_fields: [] },
  ],
  [
    'a customer with all extras',
    fields('name', 'address'),
    { name: '康宁医院', ...place, tixing_time: '2027-01-01', sn: 'KH1' },
    {},
    (built, answers) => customerBody(built, answers, extras),
    {
      name: '康宁医院',
      ...place,
      tixing_time: '2027-01-01',
      more: [],
      self_fields: [],
      network_id: 2,
      tags_list: [4, 1],
      repair_gdlx_id: '9,3',
      user_list: [7],
      type: 1,
      week: '0,1',
    },
  ],
  [
    'a customer without an address field: its place is not sent',
    fields('name'),
    { name: '陈女士', ...place },
    {},
    (built, answers) =>
      customerBody(built, answers, { tags: [], types: [], users: [], period: readPeriod({ type: 0, week: '1' }) }),
    {
      name: '陈女士',
      more: [],
      self_fields: [],
      network_id: '',
      tags_list: [],
      repair_gdlx_id: '',
      user_list: [],
    },
  ],
  [
    'a customer whose street was typed without a place on the map',
    fields('name', 'address'),
    { name: '陈女士', detail: '体育东路128号' },
    {},
    (built, answers) => customerBody(built, answers, { tags: [], types: [], users: [], period: readPeriod() }),
    {
      name: '陈女士',
      detail: '体育东路128号',
      more: [],
      self_fields: [],
      network_id: '',
      tags_list: [],
      repair_gdlx_id: '',
      user_list: [],
    },
  ],
  [
    'a contract whose end and remark were cleared',
    [...fields('customer_id', 'fujian_link', 'expire_time', 'remark'), visits],
    {
      customer_id: { id: 3 },
      fujian_link: [{ url: 'a.pdf' }, { url: 'b.pdf' }],
      expire_time: '',
      remark: '',
      tixing_time: '2027-01-01',
      visits: ['春', '秋'],
    },
    contractShape as Shape,
    contractBody,
    {
      customer_id: 3,
      fujian_link: 'a.pdf,b.pdf',
      expire_time: '',
      remark: '',
      tixing_time: '',
      self_fields: [expect.objectContaining({ field: 'visits', field_val: '春,秋', is_array: false })],
    },
  ],
  [
    'a follow-up about a machine',
    fields('customer_id', 'equip_id', 'content'),
    { customer_id: { id: 3 }, equip_id: { id: 300 }, content: '已续约' },
    followUpShape as Shape,
    built => built,
    { customer_id: 3, equip_id: 300, content: '已续约', self_fields: [] },
  ],
]

test.each(cases)('%s', (_, fields, answers, shape, body, expected) => {
  const sent = body(build(fields, answers, shape), answers as never)
  // The round trip through JSON leaves what a serialized request would contain: keys whose value
  // is undefined are gone.
  expect(JSON.parse(JSON.stringify(sent))).toEqual(expected)
})

test('a period is sent only if complete', () => {
  // Units are checked in the order month, day, so with both missing the message is about the
  // month.
  expect(periodError(readPeriod({ type: 3, month: '1,6' }))).toBe('请选择天')
  expect(periodError(readPeriod({ type: 3 }))).toBe('请选择月份')
  // Days are sorted as numbers: as texts, '25' would come before '3'. The week is dropped because
  // type 2 needs only days.
  expect(encodePeriod(readPeriod({ type: 2, day: '25,3', week: '1' }))).toEqual({ type: 2, day: '3,25' })
  expect(encodePeriod(readPeriod({ type: 0, day: '3' }))).toEqual({})
})

test('a reminder on the expiry day is refused for customers only', () => {
  const end = { expire_time: '2027-01-31' }
  const last = { tixing_time: '2027-01-31' }
  expect(reminderError(end, last)).toBeTruthy()
  // With the third argument, the expiry day itself is allowed, but the day after is still refused.
  // Without an expiry date there is nothing to compare with, so any reminder passes.
  expect(reminderError(end, last, true)).toBeUndefined()
  expect(reminderError(end, { tixing_time: '2027-02-01' }, true)).toBeTruthy()
  expect(reminderError({}, last)).toBeUndefined()
})
