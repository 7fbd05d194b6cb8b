/*
 * Checks which page the order actions open and with what query. Navigation, storage, the draft
 * lookup and `fetch` are replaced, while the code between them runs for real. Every request gets
 * the current `replyData`, so a test sets it before running an action and then inspects the last
 * call of `open` or `show`.
 */
import { expect, test, vi } from 'vitest'
import type { Order } from '@/api/endpoints/order_detail'
import type { Reply } from '@/api/request'
import { stored, type User } from '@/api/stored'
import type { ActionContext } from '@/ui/records/actions'
import { chooseDealer } from './choices'
import { openReceipt, openRecord } from './forms'
import { menuOf } from './menu'

/** The data of the server's next reply. */
let replyData: object = {}

/**
 * `vi.mock` factories run before the imports of this file, so the mocks they use must be hoisted
 * too, or they would not exist yet.
 */
const open = vi.hoisted(() => vi.fn())
const isBegun = vi.hoisted(() => vi.fn())
vi.mock('@/ui/work', () => ({ isBegun }))
vi.mock('@/navigation/stack', async actual => ({ ...(await actual<object>()), open }))
vi.mock('@/ui/ask', async actual => ({
  ...(await actual<object>()),
  // Hands over the data of the reply directly, without checking its code, so failed requests are
  // not covered here.
  askFirst: async (call: () => Promise<Reply>) => (await call()).data,
}))
vi.mock('@/platform/storage', () => ({
  readAll: () => ({}),
  onOutsideChange: () => {},
  write: () => {},
}))
vi.stubGlobal('fetch', async () => Response.json({ code: 1, msg: '', data: replyData }))

const order: Order = { id: 1, order_sn: 'WX1', type: 1, status: 2, network_id: 0 }
/**
 * The empty default context suffices for actions that only open a page; those that show a sheet
 * need a `show`.
 */
const run = (order: Order, text: string, context = {} as ActionContext) =>
  menuOf(order)
    .find(action => action.text === text)!
    .run(order, context)

test.each(['指派', '转派', '转单'])('%s opens the form with the place, price and remark of the order', async text => {
  const known = { is_open_waixie: 1, other_price: '80', lat: '23.1', lng: '113.3', order_remark: '带梯子' }
  replyData = { ...order, ...known }
  await run({ ...order, ...known }, text)
  expect(open).toHaveBeenLastCalledWith('pages/order/order_zhipai', expect.objectContaining({ order_id: 1, ...known }))
})

test("the form with another dealer's engineers gets the order's present engineer", () => {
  const show = vi.fn()
  // Not awaited: the dealer list must be shown before the call returns, as the next line reads it.
  // The order has dealer 1, and picking dealer 2 must still pass engineer 3 as `before`.
  chooseDealer({ ...order, network_id: 1, repair_man_id: 3 }, { show } as unknown as ActionContext)
  show.mock.lastCall![1].question.beside.go([{ id: 2 }])
  expect(open).toHaveBeenLastCalledWith('pages/order/order_zhipai', expect.objectContaining({ id: 2, before: 3 }))
})

/**
 * Holds the sign-in settings of both forms: the first is read by `openRecord`, the one in the
 * step's data by `openReceipt`.
 */
const requiresSignIn: Partial<Order> = {
  is_open_dengji_sign: 1,
  node_data: { node_data: { id: 1, name: '', trueId: 'gdhz', data: { is_open_huizhi_sign: 1 } } },
}
test.each([
  ['a service record', openRecord, 'order_record', { fuwuid: 7 }],
  ['a receipt', openReceipt, 'order_reback', {}],
])('%s with a draft on the phone opens without a new sign-in', async (_, openForm, form, query) => {
  const underWay: Order = { ...order, status: 3, ...requiresSignIn }
  // The record has no engineer's name, and it counts as the user's own only because `stored.user`
  // has no name either. A test that sets the user must therefore come later.
  replyData = { list: [{ id: 7, is_edit: 1 }] }
  isBegun.mockResolvedValue(false)
  await openForm(underWay)
  expect(open).toHaveBeenLastCalledWith('pages/order/sign', expect.objectContaining({ order_id: 1, ...query }))
  isBegun.mockResolvedValue(true)
  await openForm(underWay)
  expect(open).toHaveBeenLastCalledWith(`pages/order/${form}`, expect.objectContaining({ order_id: 1, ...query }))
})

// The first record with the user's name decides, which is 7. As a draft it is continued; once
// submitted, `fuwuid` stays undefined, and the older draft 6 is not picked up instead.
test.each([
  ['his draft, even if colleagues have added records since', 7, 1],
  ['with a new record if his last one was submitted', undefined, 0],
])('an engineer continues %s', async (_, fuwuid, is_edit) => {
  stored.user = { name: '王海波' } as User
  replyData = {
    list: [
      { id: 8, is_edit: 1, repair_man_name: '刘志强' },
      { id: 7, is_edit, repair_man_name: '王海波' },
      { id: 6, is_edit: 1, repair_man_name: '王海波' },
    ],
  }
  await openRecord(order)
  expect(open).toHaveBeenLastCalledWith('pages/order/order_record', expect.objectContaining({ fuwuid }))
})

// The order passed in has neither tags nor coworkers, so the expected values can only come from
// the reloaded one.
test('coworkers and tags that a colleague has added meanwhile are preselected', async () => {
  const tags_list = [{ id: 5, name: '加急' }]
  replyData = {
    ...order,
    tags_list,
    coordination_data: [{ repair_man_id: 4, repair_man_name: '刘志强', repair_man_mobile: '' }],
  }
  await run(order, '转单')
  expect(open).toHaveBeenLastCalledWith('pages/order/order_zhipai', expect.objectContaining({ xietong_man_ids: '4' }))

  const show = vi.fn()
  await run(order, '选择标签', { show } as unknown as ActionContext)
  expect(show.mock.lastCall![1]).toMatchObject({ question: { chosen: tags_list } })
})
