/*
 * Specifies how the user's own answers are told apart from the changes of others, for a draft
 * through `renewLines` and for an open form through `areCurrent`. Both sides are built by
 * `orderAnswers` from small orders, so they have the shape that the form uses. `areCurrent`
 * returns whether the form can be sent and may also change `form.answers`, so the order of calls
 * within a test matters.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { shallowRef } from 'vue'
import type { Order } from '@/api/endpoints/order_detail'
import type { OrderAnswers } from './record'
import { areCurrent, renewLines } from './othersLines'
import { orderAnswers } from './record'

const { askEither, askFirst } = vi.hoisted(() => ({ askEither: vi.fn(), askFirst: vi.fn() }))
vi.mock('@/ui/dialogs', () => ({ askEither }))
vi.mock('@/ui/ask', () => ({ askFirst }))
// Undefined, the mock's answer after a reset, means that the user hasn't decided. The reset also
// clears the call count, which one test checks.
beforeEach(() => void askEither.mockReset())

const order = (num: number, machines: number[] = [], custome_id = 1) =>
  ({
    custome_id,
    order_detail: [{ id: 51, goods_id: 3, goods_name: '工时', num, price: 5, cost_price: 0 }],
    equip_list: machines.map(equip_id => ({ equip_id })),
  }) as unknown as Order
const costs = (num: number) => ({ p_list: orderAnswers(order(num)).p_list })

test('a draft whose lines are disputed waits until the user says whose hold', async () => {
  // The draft started from 1, the user typed 2, and others have saved 3: the answer false keeps
  // the 2, true takes the 3.
  const renew = () => renewLines(order(3), costs(2), costs(1))
  expect(await renew()).toBeUndefined()
  askEither.mockResolvedValue(false)
  expect(await renew()).toEqual(costs(2))
  askEither.mockResolvedValue(true)
  expect(await renew()).toEqual(costs(3))
})

test('a form whose lines are disputed is not sent, and asks again, until the user says whose hold', async () => {
  const known = shallowRef<Order | undefined>(order(1))
  const form = { work: ['edit'] as const, answers: costs(2) }
  askFirst.mockResolvedValue(order(3))
  expect(await areCurrent(known, form)).toBe(false)
  // An undecided question leaves the form as it was, so the same dispute can come up at the next
  // attempt.
  expect(form.answers).toEqual(costs(2))
  askEither.mockResolvedValue(false)
  expect(await areCurrent(known, form)).toBe(true)
  expect(form.answers).toEqual(costs(2))
  expect(askEither).toHaveBeenCalledTimes(2)
})

test('an order for another customer keeps the machines that were chosen for it', async () => {
  const typed = { custome_id: 2, equipment_id: orderAnswers(order(1, [7], 2)).equipment_id }
  const replaced = { custome_id: 1, equipment_id: orderAnswers(order(1, [3])).equipment_id }
  // Machine 4 is new on the order, but the order still belongs to customer 1, so it must not join
  // machine 7 of customer 2.
  const { equipment_id } = (await renewLines(order(1, [3, 4]), typed, replaced)) as Partial<OrderAnswers>
  expect(equipment_id).toEqual(typed.equipment_id)
})

test('machines that were chosen before others gave the order to another customer do not go along', async () => {
  const typed = { equipment_id: orderAnswers(order(1, [3, 7])).equipment_id }
  const replaced = { equipment_id: orderAnswers(order(1, [3])).equipment_id }
  // Machines 3 and 7 were chosen for customer 1. The order now belongs to customer 2 and has
  // machine 9, which alone remains.
  const { equipment_id } = (await renewLines(order(1, [9], 2), typed, replaced)) as Partial<OrderAnswers>
  expect(equipment_id?.map(({ id }) => id)).toEqual([9])
})

test('what a form has saved without an answer comes from nobody else', async () => {
  const known = shallowRef<Order | undefined>({ ...order(1), order_detail: [] })
  const form = { work: ['edit'] as const, answers: costs(1) }
  askFirst.mockResolvedValue(known.value)
  // The result true counts as sending the 1, even though no reply follows.
  expect(await areCurrent(known, form)).toBe(true)
  form.answers.p_list = costs(2).p_list
  askFirst.mockResolvedValue(order(1))
  // The 1 on the order is the user's own, so his 2 corrects it. Taken for someone else's line, it
  // would be added beside the 2.
  expect(await areCurrent(known, form)).toBe(true)
  expect(form.answers).toMatchObject(costs(2))
})

test('a cost that was added without an answer and corrected counts once, whatever others have changed beside it', async () => {
  const [saved] = order(1).order_detail!
  const [other, added] = [{ ...saved!, goods_id: 4 }, saved!]
  const known = shallowRef<Order | undefined>({ ...order(1), order_detail: [other] })
  const form = { work: ['edit'] as const, answers: orderAnswers({ ...known.value!, order_detail: [other, added] }) }
  askFirst.mockResolvedValue(known.value)
  expect(await areCurrent(known, form)).toBe(true)
  form.answers.p_list = orderAnswers({ ...known.value!, order_detail: [other, { ...added, num: 2 }] }).p_list
  askFirst.mockResolvedValue({ ...known.value!, order_detail: [{ ...other, num: 5 }, added] })
  // False, because the lines on the form have changed: cost 4 takes the 5 from others, while cost
  // 3 keeps the corrected 2 and appears once.
  expect(await areCurrent(known, form)).toBe(false)
  expect(form.answers.p_list!.map(({ id, num }) => [id, num])).toEqual([
    [4, 5],
    [3, 2],
  ])
  expect(await areCurrent(known, form)).toBe(true)
})

test('what the user left as it was is sent as others have made it, and an address stays whole', async () => {
  const found = {
    ...order(1),
    trouble_des: '不制冷',
    mobile: '1',
    address: '天河区',
    detail: '1号',
    remark: '',
  } as Order
  const known = shallowRef<Order | undefined>(found)
  const form = { work: ['edit'] as const, answers: { ...orderAnswers(found), detail: '1号3楼', remark: '带梯子' } }
  const changed = { trouble_des: '滴水', mobile: '2', address: '越秀区', detail: '9号', remark: '先联系' }
  askFirst.mockResolvedValue({ ...found, ...changed })
  // The typed `detail` keeps the user's `address` with it, although others have changed both.
  // Values alone don't hold the form back, so the result is true.
  expect(await areCurrent(known, form)).toBe(true)
  expect(form.answers).toMatchObject({
    trouble_des: '滴水',
    mobile: '2',
    address: '天河区',
    detail: '1号3楼',
    remark: '带梯子',
  })
})

test('an order that others have given to another customer is looked at before it is sent', async () => {
  const found = { ...order(1), address: '天河区', detail: '1号' } as Order
  const known = shallowRef<Order | undefined>(found)
  const form = { work: ['edit'] as const, answers: { ...orderAnswers(found), detail: '1号3楼' } }
  askFirst.mockResolvedValue({ ...found, custome_id: 2, address: '越秀区', detail: '9号' })
  expect(await areCurrent(known, form)).toBe(false)
  // The customer comes from others, but the address with the typed 1号3楼 stays, so the user has to
  // see the two together before sending.
  expect(form.answers).toMatchObject({ custome_id: 2, address: '天河区', detail: '1号3楼' })
  // Nothing has changed since the previous call, so one look is enough.
  expect(await areCurrent(known, form)).toBe(true)
})
