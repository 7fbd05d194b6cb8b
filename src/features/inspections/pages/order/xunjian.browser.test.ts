/*
 * Runs the inspection form of a machine in a browser, with the record endpoints replaced by mocks
 * and the rest of the app real. Each test sets what the server will answer, mounts the page, fills
 * in or submits the form, and then checks what is shown or sent. The mocked machine is shared
 * state that a test can change halfway, which is how a record appears on the server between two
 * loads. The tests use different equip_id values.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { addXunRecord, get_xj_recorde_log, getDataDetail, getXunEquipOrderList } from '@/api/endpoints/xunjian_record'
import { RequestError } from '@/api/request'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import { back, currentPage } from '@/navigation/stack'
import xunjian from './xunjian.vue'

vi.mock('@/api/endpoints/xunjian_record', async load => ({
  ...(await load<object>()),
  getDataDetail: vi.fn(),
  getXunEquipOrderList: vi.fn(async () => ({
    code: 1,
    msg: '',
    data: [{ repair_order_id: 96, plan_name: '商场月检' }],
  })),
  get_xj_recorde_log: vi.fn(),
  addXunRecord: vi.fn(),
}))
const operationpoint = [{ id: 1, name: '噪音', fieldName: 'zaoyin', fieldType: 'text', defType: 'self', display: 1 }]
/**
 * Fields in found override the defaults. The empty xj_plan_data is needed because loading a
 * machine destructures it.
 */
const machineIs = (found: object) =>
  vi.mocked(getDataDetail).mockResolvedValue({
    code: 1,
    msg: '',
    data: { operationpoint, xj_plan_data: {}, ...found } as never,
  })
beforeEach(() => {
  machineIs({})
  // Null means that there are no answers yet, so the fields come from operationpoint. Undefined
  // would count as a failed load.
  vi.mocked(get_xj_recorde_log).mockResolvedValue({ code: 1, msg: '', data: null })
})

/**
 * The exact match keeps 提交 from also finding 提交并报修.
 */
const tap = (name: string) => userEvent.click(page.getByRole('button', { name, exact: true }).last())

test('an inspection draft keeps its linked order', async () => {
  const first = mount(xunjian, { equip_id: '5' })
  await userEvent.fill(page.getByRole('textbox', { name: '噪音' }), '62')
  await userEvent.click(page.getByText('关联验收订单', { exact: true }))
  await userEvent.click(page.getByText('商场月检'))
  // The draft has to be stored before the form is left, since the second mount continues from it.
  await new Promise(done => setTimeout(done, 400))
  first.leave()

  vi.mocked(addXunRecord).mockResolvedValue({ code: 0, msg: '收到', data: null })
  mount(xunjian, { equip_id: '5' })
  await tap('继续填写')
  await tap('提交')
  await vi.waitFor(() => expect(addXunRecord).toHaveBeenCalled())
  expect(vi.mocked(addXunRecord).mock.lastCall![0]).toMatchObject({ repair_order_id: 96 })
})

test('a machine can be inspected even if its orders fail to load', async () => {
  vi.mocked(getXunEquipOrderList).mockRejectedValueOnce(new RequestError('网络连接失败', 'orders'))
  mount(xunjian, { equip_id: '8' })
  await expect.element(page.getByRole('textbox', { name: '噪音' })).toBeVisible()
})

test('findings that fail to load are not treated as empty', async () => {
  // This rejection fails the whole load, unlike that of the orders, which falls back to an empty
  // list.
  vi.mocked(get_xj_recorde_log).mockRejectedValue(new RequestError('网络连接失败', 'getrecordmsg'))
  mount(xunjian, { equip_id: '6' })
  await expect.element(page.getByText('网络连接失败')).toBeVisible()
  expect(page.getByText('噪音').query()).toBeNull()
})

test('the form is replaced by the user’s own record, but not by that of a colleague', async () => {
  stored.user = { name: '王海波' } as typeof stored.user
  mount(xunjian, { equip_id: '9' })
  const answer = page.getByRole('textbox', { name: '噪音' })
  await userEvent.fill(answer, '62')
  vi.mocked(addXunRecord).mockResolvedValueOnce({ code: 0, msg: '该维修项目已由同事验收', data: null })
  machineIs({ record_status: 1, merchant_user_name: '刘志强', addtime: '13:00' })
  await tap('提交')
  await expect.element(page.getByText('该维修项目已由同事验收')).toBeVisible()
  // The old value is there from the start, so without this pause the check could pass before a
  // wrong replacement happens.
  await new Promise(done => setTimeout(done, 200))
  await expect.element(answer).toHaveValue('62')

  // The record is stored although the request fails, so the page can learn of it only by loading
  // the machine again.
  vi.mocked(addXunRecord).mockImplementation(async () => {
    machineIs({ record_status: 1, merchant_user_name: '王海波', addtime: '14:00' })
    throw new RequestError('网络连接失败', 'addpost', undefined, true)
  })
  await tap('提交')
  await expect.element(page.getByText('王海波 14:00')).toBeVisible()
  await expect.element(answer).not.toBeInTheDocument()
})

test('the user is asked before submitting an inspection again after reporting a repair', async () => {
  vi.mocked(addXunRecord).mockResolvedValue({ code: 1, msg: '提交成功', data: { equip_id: 7, custome_id: 1 } })
  mount(xunjian, { equip_id: '7' })
  await userEvent.fill(page.getByRole('textbox', { name: '噪音' }), '62')
  await tap('提交并报修')
  await vi.waitFor(() => expect(currentPage.value!.route).toBe('pages/order/add_default'))
  await back()
  await tap('提交')
  // The second tap only brings up this question, so there is still a single request.
  await expect.element(page.getByText('上次提交的内容已经保存成功')).toBeVisible()
  expect(addXunRecord).toHaveBeenCalledOnce()
})
