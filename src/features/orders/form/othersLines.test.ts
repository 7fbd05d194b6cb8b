import { expect, test, vi } from 'vitest'
import type { Order } from '@/api/endpoints/order_detail'
import type { Answers } from '@/api/fields'
import { renewLines } from './othersLines'
import { priceAnswers } from './priceEdit'
import { orderAnswers } from './record'

const confirm = vi.hoisted(() => vi.fn())
vi.mock('@/ui/dialogs', () => ({ confirm }))

const cost = (goods_id: number, num = 1) => ({ id: goods_id, goods_id, goods_name: '', num, price: 5, cost_price: 0 })
const order = (costs: ReturnType<typeof cost>[], machines: number[] = [], custome_id = 1) =>
  ({ custome_id, order_detail: costs, equip_list: machines.map(equip_id => ({ equip_id })) }) as unknown as Order

/** What is left of a draft, begun on one order, when that has become another. */
async function taken(from: Order, to: Order, typed: Answers) {
  const replaced = orderAnswers(from)
  const names = Object.keys(typed) as (keyof typeof replaced)[]
  const { p_list, equipment_id } = await renewLines(
    to,
    typed,
    Object.fromEntries(names.map(name => [name, replaced[name]])),
  )
  return { costs: p_list?.map(({ id, num }) => [id, num]), machines: equipment_id?.map(({ id }) => id) }
}
const mine = { p_list: orderAnswers(order([cost(1, 2)])).p_list }

test.each([
  ['of an order that stayed the same', order([cost(1)]), undefined, [[1, 2]]],
  ['that are on the order by now', order([cost(1, 2)]), undefined, [[1, 2]]],
  ['that hold', order([cost(1), cost(2)]), false, [[1, 2]]],
  ['that yield to those of the order', order([cost(1), cost(2)]), true, [[1, 1], [2, 1]]], // prettier-ignore
])('typed costs %s', async (_, now, yields, costs) => {
  confirm.mockReset().mockResolvedValue(yields)
  expect((await taken(order([cost(1)]), now, mine)).costs).toEqual(costs)
  expect(confirm).toHaveBeenCalledTimes(yields === undefined ? 0 : 1)
})

test('an order for another customer keeps the machines that were chosen for it', async () => {
  const typed = { custome_id: 2, equipment_id: orderAnswers(order([], [7], 2)).equipment_id }
  expect((await taken(order([], [3]), order([], [3, 4]), typed)).machines).toEqual([7])
  expect(confirm).not.toHaveBeenCalled()
})

test('a cost that was added to the prices is the same once its line has an id', async () => {
  const saved = [cost(1), cost(2)].map((line, place) => ({ ...line, id: 51 + place }))
  const { p_list = [] } = priceAnswers(order(saved.slice(0, 1)))
  const typed = { p_list: [...p_list, { id: 2, name: '', num: 1, price: '5', cost_price: 0 }] }
  confirm.mockReset()
  await renewLines(order(saved), typed, { p_list }, priceAnswers)
  expect(confirm).not.toHaveBeenCalled()
})
