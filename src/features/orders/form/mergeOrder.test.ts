/*
 * Checks how an order's current state is merged into a draft and into an open form, with both
 * dialogs mocked. In the form tests, `known` is the order as the form last saw it, and `askFirst`
 * supplies the order as others have left it. `mergeOrderChanges` updates `known` and
 * `form.answers` in place, so a second call starts from what the first one left.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { shallowRef } from 'vue'
import type { Order } from '@/api/endpoints/order_detail'
import { enterDoor, setMachines } from './destination'
import type { OrderAnswers } from './record'
import { mergeOrderChanges, rebaseLines } from './mergeOrder'
import { orderAnswers } from './record'

/**
 * `vi.mock` calls are moved above the imports, so the mocks that their factories use must be
 * hoisted too.
 */
const { askEither, askFirst } = vi.hoisted(() => ({ askEither: vi.fn(), askFirst: vi.fn() }))
vi.mock('@/ui/dialogs', () => ({ askEither }))
vi.mock('@/ui/ask', () => ({ askFirst }))
// After the reset `askEither` returns undefined, which stands for a user who hasn't decided.
// `void` matters: Vitest would call a returned function, here the mock itself, as a cleanup after
// the test.
beforeEach(() => void askEither.mockReset())

/**
 * The order has no `id`, which works because the mocked `askFirst` never runs the callback that
 * loads it. In the answers, a cost's `id` is its `goods_id` 3, not the row's 51.
 */
const order = (num: number, machines: number[] = [], custome_id = 1) =>
  ({
    custome_id,
    order_detail: [{ id: 51, goods_id: 3, goods_name: '工时', num, price: 5, cost_price: 0 }],
    equip_list: machines.map(equip_id => ({ equip_id })),
  }) as unknown as Order
const costs = (num: number) => ({ p_list: orderAnswers(order(num)).p_list })

test('a draft with conflicting lines waits until the user decides whose to keep', async () => {
  const renew = () => rebaseLines(order(3), costs(2), costs(1))
  expect(await renew()).toBeUndefined()
  askEither.mockResolvedValue(false)
  expect(await renew()).toEqual(costs(2))
  askEither.mockResolvedValue(true)
  expect(await renew()).toEqual(costs(3))
})

test('a form with conflicting lines is not sent, and asks again, until the user decides', async () => {
  const known = shallowRef<Order | undefined>(order(1))
  const form = { work: ['edit'] as const, answers: costs(2) }
  askFirst.mockResolvedValue(order(3))
  expect(await mergeOrderChanges(known, form)).toBe(false)
  expect(form.answers).toEqual(costs(2))
  askEither.mockResolvedValue(false)
  // The first call returned before it replaced `known`, so 1 is still the base, and the conflict
  // between 2 and 3 comes up again.
  expect(await mergeOrderChanges(known, form)).toBe(true)
  expect(form.answers).toEqual(costs(2))
  expect(askEither).toHaveBeenCalledTimes(2)
})

test('machines chosen for a new customer are kept when others change the old ones', async () => {
  const typed = { custome_id: 2, equipment_id: orderAnswers(order(1, [7], 2)).equipment_id }
  const replaced = { custome_id: 1, equipment_id: orderAnswers(order(1, [3])).equipment_id }
  // The draft's customer 2 isn't the order's customer 1, so machines aren't merged and the order's
  // new machine 4 stays out.
  const { equipment_id } = (await rebaseLines(order(1, [3, 4]), typed, replaced)) as Partial<OrderAnswers>
  expect(equipment_id).toEqual(typed.equipment_id)
})

test('added machines are dropped if others have changed the customer of the order', async () => {
  const typed = { equipment_id: orderAnswers(order(1, [3, 7])).equipment_id }
  const replaced = { equipment_id: orderAnswers(order(1, [3])).equipment_id }
  // The draft names no customer, so the order's new customer 2 applies. Merging alone would drop
  // machine 3, which others removed, but keep 7 as the user's addition; it goes because it belongs
  // to customer 1.
  const { equipment_id } = (await rebaseLines(order(1, [9], 2), typed, replaced)) as Partial<OrderAnswers>
  expect(equipment_id?.map(({ id }) => id)).toEqual([9])
})

test('a form recognises its own save if the reply was lost', async () => {
  const known = shallowRef<Order | undefined>({ ...order(1), order_detail: [] })
  const form = { work: ['edit'] as const, answers: costs(1) }
  askFirst.mockResolvedValue(known.value)
  expect(await mergeOrderChanges(known, form)).toBe(true)
  // Only the property is replaced: the answers sent last are stored under the `answers` object,
  // and a new object would have none.
  form.answers.p_list = costs(2).p_list
  askFirst.mockResolvedValue(order(1))
  // The order now equals what was sent, so 1 becomes the base and 2 a later correction. With the
  // empty list as the base, both would count as added.
  expect(await mergeOrderChanges(known, form)).toBe(true)
  expect(form.answers).toMatchObject(costs(2))
})

test('a cost saved without a reply and then corrected counts once, even if others change another cost', async () => {
  const [saved] = order(1).order_detail!
  const [other, added] = [{ ...saved!, goods_id: 4 }, saved!]
  const known = shallowRef<Order | undefined>({ ...order(1), order_detail: [other] })
  const form = { work: ['edit'] as const, answers: orderAnswers({ ...known.value!, order_detail: [other, added] }) }
  askFirst.mockResolvedValue(known.value)
  expect(await mergeOrderChanges(known, form)).toBe(true)
  form.answers.p_list = orderAnswers({ ...known.value!, order_detail: [other, { ...added, num: 2 }] }).p_list
  askFirst.mockResolvedValue({ ...known.value!, order_detail: [{ ...other, num: 5 }, added] })
  // Each cost has its own base. Cost 3 matches what was sent, so the correction to 2 stands; cost
  // 4 doesn't, so it is compared with `known` and takes the 5 from others. The form's lines have
  // changed, hence false.
  expect(await mergeOrderChanges(known, form)).toBe(false)
  expect(form.answers.p_list!.map(({ id, num }) => [id, num])).toEqual([
    [4, 5],
    [3, 2],
  ])
  expect(await mergeOrderChanges(known, form)).toBe(true)
})

test('unchanged values are taken from others, and an address is never mixed', async () => {
  const found = {
    ...order(1),
    trouble_des: '不制冷',
    mobile: '1',
    address: '天河区',
    detail: '1号',
    remark: '',
  } as Order
  const known = shallowRef<Order | undefined>(found)
  const form = { work: ['edit'] as const, answers: { ...orderAnswers(found), remark: '带梯子' } }
  enterDoor(form.answers, '1号3楼')
  const changed = { trouble_des: '滴水', mobile: '2', address: '越秀区', detail: '9号', remark: '先联系' }
  askFirst.mockResolvedValue({ ...found, ...changed })
  // The user changed `detail`, so the whole address stays his: 越秀区 with 1号3楼 would be a place that
  // nobody entered. Both sides changed `remark`, where the user's text wins without holding the
  // form back.
  expect(await mergeOrderChanges(known, form)).toBe(true)
  expect(form.answers).toMatchObject({
    trouble_des: '滴水',
    mobile: '2',
    address: '天河区',
    detail: '1号3楼',
    remark: '带梯子',
  })
})

test('an address corrected by others stays, even if the user has added a machine at the former one', async () => {
  const former = { address: '天河区', detail: '体育东路1号' }
  const found = { ...order(1), ...former } as Order
  const answers = orderAnswers(found)
  setMachines(answers, [{ id: 7, name: '', custome_id: 1, place: former }])
  askFirst.mockResolvedValue({ ...found, detail: '天河路9号' })
  await mergeOrderChanges(shallowRef<Order | undefined>(found), { work: ['edit'], answers })
  expect(answers).toMatchObject({ detail: '天河路9号', equipment_id: [{ id: 7 }] })
})

test('a draft without the customer of the order can be continued', async () => {
  const draft = { custome_id: 0, customerPlace: null, address: '' }
  expect(await rebaseLines({ ...order(1), address: '天河区' }, draft, {})).toMatchObject({ custome_id: 0, address: '' })
})

test('an order is not sent at once if others have changed its customer', async () => {
  const found = { ...order(1), address: '天河区', detail: '1号' } as Order
  const known = shallowRef<Order | undefined>(found)
  const form = { work: ['edit'] as const, answers: orderAnswers(found) }
  enterDoor(form.answers, '1号3楼')
  setMachines(form.answers, [{ id: 7, name: '', custome_id: 1, place: { address: '番禺区工业路5号', detail: '' } }])
  askFirst.mockResolvedValue({ ...found, custome_id: 2, address: '越秀区', detail: '9号' })
  expect(await mergeOrderChanges(known, form)).toBe(false)
  // Door and machine belong to the former customer.
  expect(form.answers).toMatchObject({ custome_id: 2, address: '越秀区', detail: '9号', equipment_id: [] })
  // `known` has had the new customer since the first call, so nothing is left to check.
  expect(await mergeOrderChanges(known, form)).toBe(true)
})
