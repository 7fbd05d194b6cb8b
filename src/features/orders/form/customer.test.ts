import { expect, test, vi } from 'vitest'
import type { Customer } from '@/api/endpoints/customer'
import type { Machine } from '@/api/endpoints/equipment'
import { takeCustomer, takeDepartment, takeMachines } from './customer'
import { enterDoor } from './destination'
import { type OrderFormAnswers, say } from './formAnswers'

const place = { address: '广州市天河区', detail: '体育东路128号', lat: '23.1', lng: '113.3' }
const customers: Record<number, Partial<Customer>> = {
  1: { ...place, contact: '李敏', mobile: '139 2288 1044' },
  2: { contact: '赵工' },
}
/** Customer 1 takes longer than customer 2. */
const detail = ({ id }: { id: number }) => new Promise(done => setTimeout(() => done(customers[id]), 20 / id))

vi.mock('@/ui/toast', () => ({ showToast: () => {} }))
vi.mock('@/ui/ask', () => ({ ask: (data: unknown) => data }))
vi.mock('@/api/endpoints/customer', () => ({
  customer_detail: (asked: { id: number }) => detail(asked),
  depart_info: async () => ({ contact: '工程部', mobile: '13500000000', address: '广州市番禺区' }),
}))

const one = { id: 1, name: '南方商业广场' }
const other = { id: 2, name: '康宁医院' }

test('another customer takes contact, place and machines along', async () => {
  const answers: OrderFormAnswers = {}
  await takeCustomer(answers, one)
  expect(answers).toMatchObject({ ...place, contact: '李敏', mobile: '13922881044' })
  answers.equipment_id = [{ id: 5, name: '' }]
  await takeCustomer(answers, other)
  expect(answers).toMatchObject({ contact: '赵工', mobile: '', address: '', lat: undefined, equipment_id: [] })
})

test('what is known of a customer counts only while it is the chosen one', async () => {
  const answers: OrderFormAnswers = {}
  await Promise.all([takeCustomer(answers, one), takeCustomer(answers, other)])
  expect(answers).toMatchObject({ custome_id: 2, contact: '赵工', address: '' })
})

test.each([
  ['a floor stays, and gets the position', '体育东路128号3楼', { detail: '体育东路128号3楼', lat: '23.1' }],
  ['another house keeps its own, without the position', '天河路1号', { detail: '天河路1号', lat: undefined }],
])('what was typed or pasted outlives the choice of a customer: %s', async (_, detail, expected) => {
  const answers: OrderFormAnswers = { contact: '前台', address: place.address, detail, lat: undefined }
  await takeCustomer(answers, one)
  expect(answers).toMatchObject({ ...expected, contact: '前台', mobile: '13922881044' })
})

test('a position holds for the house that it belongs to', () => {
  const answers: OrderFormAnswers = { ...place }
  for (const [detail, lat] of [
    ['体育东路128号3楼', place.lat],
    ['体育东路', undefined],
    ['天河路1号', undefined],
    ['体育东路128号', place.lat],
  ]) {
    enterDoor(answers, detail)
    expect(answers).toMatchObject({ detail, lat })
  }
})

test('a department says who is called and where to go, unless the user did', async () => {
  const answers: OrderFormAnswers = {}
  await takeCustomer(answers, one)
  say(answers, { contact: '前台' })
  await takeDepartment(answers, { id: 7, name: '工程部' })
  expect(answers).toMatchObject({ contact: '前台', mobile: '13500000000', address: '广州市番禺区', lat: undefined })
})

test('a machine says where to go, and whose it is', async () => {
  const answers: OrderFormAnswers = { address: '别处', detail: '', lat: '1', lng: '1' }
  const machine = { ...place, id: 9, name: '客梯', custome_id: 1, custome_name: one.name, equipment_code: 'S' }
  await takeMachines(answers, machine as Machine)
  expect(answers).toMatchObject({ ...place, custome_id: 1, contact: '李敏', equipment_id: [{ id: 9, custome_id: 1 }] })
})
