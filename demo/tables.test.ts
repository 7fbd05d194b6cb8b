/*
 * Drives the demo through its answer call, as a signed-in member would, and checks lists, trees,
 * contacts and departments. Each test gets a calling function from signIn and works through one
 * story, so the order of its steps matters: later expectations rely on ids, names and counts taken
 * earlier.
 */
import { expect, test } from 'vitest'
import type { Contact, Customer, Department } from '../src/api/endpoints/customer'
import type { Cost } from '../src/api/endpoints/goods'
import { type Params } from './answer.ts'
import { createDemo } from './server.ts'
import type { Branch } from './trees.ts'

/**
 * The returned function keeps the token, so tests pass only a path and parameters. A refusal comes
 * back as done false with its message, which lets tests check it without catching errors. Data is
 * a cast and isn't verified.
 */
function signIn(username: string) {
  const demo = createDemo({ today: '2026-12-22' })
  const ask = (path: string, params: Params = {}, token = '') => demo.answer({ path: `api/${path}`, params, token })
  const { token } = ask('repair_app/login/login', { username, password: 'demo1234' }).data as { token: string }
  return <Data>(path: string, params?: Params) => {
    const { code, msg, data } = ask(path, params, token)
    return { done: code === 1, msg, data: data as Data }
  }
}

/**
 * The label repeats the key, so the saved name, which is taken from field_name, can be compared
 * with the key.
 */
const entry = (field: string, field_val: string) => ({
  field_id: 1,
  field,
  field_name: field,
  field_type: 'select',
  field_val,
  is_array: false,
})

test('a table lists, searches, adds, edits only the fields sent, and deletes', () => {
  const call = signIn('admin')
  const list = (query: Params = {}) =>
    call<{ list: Cost[]; total: number }>('repair/goods/index', { data: { page: 1, pageSize: 10, ...query } }).data
  // The count before any change; the last steps must lead back to it.
  const all = list().total
  expect(list().list).toHaveLength(10)
  // Holds only while there are at most 20 rows, as the second page has room for 10.
  expect(list({ page: 2 }).list).toHaveLength(all - 10)
  expect(list({ keyword: '清洗' }).total).toBeLessThan(all)
  // The large page size brings all rows into one page, so the whole order is compared.
  const sales = list({ order_type: 'sales', sort: 'desc', pageSize: 99 }).list.map(row => row.sales)
  expect(sales).toEqual(sales.toSorted((a, b) => b - a))

  const sent = {
    name: '辅材费',
    cate_id: 12,
    price: '20',
    param: '按实收取',
    // Ignored: a new row gets its id from the server.
    id: 1,
    self_fields: [entry('zizhi', '需要')],
  }
  // The check stops at the first missing answer, so the message names the price although zhengjian
  // is missing as well.
  expect(call('repair/goods/add_post', { data: { ...sent, price: '' } }).msg).toContain('总造价为必填项')
  expect(call('repair/goods/add_post', { data: sent }).msg).toContain('证件名称为必填项')
  const complete = { ...sent, self_fields: [...sent.self_fields, entry('zhengjian', '电工证')] }
  const { id } = call<{ id: number }>('repair/goods/add_post', { data: complete }).data
  // New rows go to the front of the list, which is why the first row must be the added one.
  expect(list({ cate_id: 12 }).list[0]).toMatchObject({ id, name: '辅材费', cate_name: '附加费' })

  // Without self_fields in the request, the company's own fields are neither checked nor changed,
  // so both saved answers must survive.
  expect(call('repair/goods/edit_post', { id, param: '' }).done).toBe(true)
  const saved = call<Cost>('repair/goods/detail', { id }).data
  expect(saved).toMatchObject({ name: '辅材费', param: '', price: '20' })
  expect(saved.self_field_list.map(({ name }) => name)).toEqual(['zizhi', 'zhengjian'])
  // A required field may be left out of an edit, but not sent empty.
  expect(call('repair/goods/edit_post', { id, name: '' }).done).toBe(false)

  expect(call('repair/goods/delete', { ids: [id] }).done).toBe(true)
  expect(call('repair/goods/detail', { id }).done).toBe(false)
  expect(list().total).toBe(all)
  expect(signIn('wang')('repair/goods/delete', { ids: [1] }).msg).toContain('权限')
})

test('a tree refuses duplicates, and deleting categories in use or with children', () => {
  const call = signIn('admin')
  const names = () => call<{ list: Branch[] }>('repair/goods_category/index').data.list.map(({ name }) => name)
  const before = names()
  expect(call('repair/goods_category/add_post', { name: before[0], parent_id: '' }).done).toBe(false)
  const { id } = call<{ id: number }>('repair/goods_category/add_post', { name: '检测费', parent_id: '' }).data
  // The name refused at the top level is accepted under another parent.
  expect(call('repair/goods_category/add_post', { name: before[0], parent_id: id }).done).toBe(true)
  expect(call('repair/goods_category/delete', { ids: [id] }).done, 'it has a subcategory').toBe(false)
  expect(call('repair/goods_category/delete', { ids: [11] }).done, 'it has costs').toBe(false)
  expect(call('repair/goods_category/edit_post', { id, name: '化验费' }).done).toBe(true)
  // Relies on the subcategory having received the id after its parent's. With it gone, the parent
  // remains for the comparison of names.
  expect(call('repair/goods_category/delete', { ids: [id + 1] }).done).toBe(true)
  expect(names()).toEqual([...before, '化验费'])
  expect(signIn('wang')('repair/goods_category/delete', { ids: [id] }).done).toBe(false)
})

test('a customer always has one default contact, and departments cannot be nested in themselves', () => {
  const call = signIn('admin')
  const contacts = () =>
    call<{ list: Contact[] }>('repair/repair_customer_contact/index', { custome_id: 3, page: 1, pageSize: 99 }).data
      .list
  // Returning an empty array drops a contact, so flatMap filters and maps in one pass.
  const defaults = () => contacts().flatMap(({ id, is_cus_def }) => (is_cus_def ? id : []))
  const [other] = contacts()
  call('repair/repair_customer_contact/set_default', { customer_id: 3, id: other!.id })
  expect(defaults()).toEqual([other!.id])
  expect(call<Customer>('repair/repair_customer/detail', { id: 3 }).data.contact).toBe(other!.name)
  call('repair_app/repair_customer/del_customer_contact', { contact_id: other!.id })
  // The deleted contact was the default, so another must have taken its place.
  expect(defaults()).toHaveLength(1)

  const [top] = call<Department[]>('government/department/index', { customer_id: 3 }).data
  const [below] = top!.children!
  // Moving the parent under its own child would close a loop.
  expect(call('government/department/edit_post', { id: top!.id, parent_id: below!.id }).done).toBe(false)
  expect(call('government/department/edit_post', { id: below!.id, parent_id: '' }).done).toBe(true)
  expect(call<Department[]>('government/department/index', { customer_id: 3 }).data).toHaveLength(3)
})
