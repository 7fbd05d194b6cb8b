import { expect, test, vi } from 'vitest'
import type { Order } from '@/api/endpoints/order_detail'
import type { Tools } from '@/ui/records/actions'
import { openReceipt, openRecord } from './forms'
import { menuOf } from './menu'

const open = vi.hoisted(() => vi.fn())
const isBegun = vi.hoisted(() => vi.fn())
vi.mock('@/ui/work', () => ({ isBegun }))
vi.mock('@/ui/ask', () => ({ askFirst: async () => ({ list: [{ id: 7, is_edit: 1 }] }) }))
vi.mock('@/navigation/stack', async actual => ({ ...(await actual<object>()), open }))
vi.mock('@/platform/storage', () => ({
  readAll: () => ({}),
  onOutsideChange: () => {},
  write: () => {},
}))

test.each(['指派', '转派', '转单'])('by %s engineers show how far they are, and what was said before', async text => {
  const known = { is_open_waixie: 1, other_price: '80', lat: '23.1', lng: '113.3', order_remark: '带梯子' }
  const order: Order = { id: 1, order_sn: 'WX1', type: 1, status: 2, network_id: 0, ...known }
  await menuOf(order)
    .find(action => action.text === text)!
    .run(order, {} as Tools)
  expect(open).toHaveBeenLastCalledWith('pages/order/order_zhipai', expect.objectContaining({ order_id: 1, ...known }))
})

const signedIn: Partial<Order> = {
  is_open_dengji_sign: 1,
  node_data: { node_data: { id: 1, name: '', trueId: 'gdhz', data: { is_open_huizhi_sign: 1 } } },
}
test.each([
  ['a service record', openRecord, 'order_record', { fuwuid: 7 }],
  ['a receipt', openReceipt, 'order_reback', {}],
])(
  '%s that was begun on the phone needs no other sign-in, and a draft is gone on with',
  async (_, openForm, form, query) => {
    const order: Order = { id: 1, order_sn: 'WX1', type: 1, status: 3, network_id: 0, ...signedIn }
    isBegun.mockResolvedValue(false)
    await openForm(order)
    expect(open).toHaveBeenLastCalledWith('pages/order/sign', expect.objectContaining({ order_id: 1, ...query }))
    isBegun.mockResolvedValue(true)
    await openForm(order)
    expect(open).toHaveBeenLastCalledWith(`pages/order/${form}`, expect.objectContaining({ order_id: 1, ...query }))
  },
)
