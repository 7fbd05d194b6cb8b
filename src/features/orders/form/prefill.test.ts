/*
 * Checks which day rate each machine of a copied order gets, with the order's endpoint replaced by
 * fixed data.
 */
import { expect, test, vi } from 'vitest'
import type { OrderMachine } from '@/api/endpoints/order_detail'
import { loadCopy } from './prefill'

const fee_standard = [
  { title: '中级', content: 480 },
  { title: '高级', content: 0 },
  { title: '专项', content: '300' },
  { title: '专项', content: '450' },
]
const machine = (equip_id: number, fee_title: string): OrderMachine => ({
  equip_id,
  equip_name: '',
  equip: { fee_standard },
  fee_title,
  price: 450,
  days: 2,
})
vi.mock('@/ui/ask', () => ({ askRequired: (data: unknown) => data }))
// Vitest moves this mock above the imports; `machine` is read only when `order_detail` is called,
// after it has been defined.
vi.mock('@/api/endpoints/order_detail', () => ({
  order_detail: () => ({
    equip_list: [machine(1, '中级'), machine(2, '高级'), machine(3, '专家'), machine(4, '专项')],
  }),
}))

test('a copied order has the current day rates, and a removed level must be chosen again', async () => {
  // Level 中级 now costs 480 instead of 450 and is found by title alone; of the two 专项, the price
  // 450 picks the second.
  expect(await loadCopy('1')).toMatchObject({
    equipment_id: [
      { id: 1, days: 2, fee: fee_standard[0] },
      { id: 2, days: 2, fee: undefined },
      { id: 3, days: 2, fee: undefined },
      { id: 4, days: 2, fee: fee_standard[3] },
    ],
  })
})
