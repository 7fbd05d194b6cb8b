import { expect, test, vi } from 'vitest'
import type { Order } from '@/api/endpoints/order_detail'
import type { Tools } from '@/ui/records/actions'
import { menuOf } from './menu'

const open = vi.hoisted(() => vi.fn())
vi.mock('@/navigation/stack', async actual => ({ ...(await actual<object>()), open }))
vi.mock('@/platform/storage', () => ({
  readAll: () => ({}),
  onOutsideChange: () => {},
  write: () => {},
  remove: () => {},
}))

test.each(['指派', '转派', '转单'])('by %s engineers show how far they are, and what a contractor gets', async text => {
  const known = { is_open_waixie: 1, other_price: '80', lat: '23.1', lng: '113.3' }
  const order: Order = { id: 1, order_sn: 'WX1', type: 1, status: 2, network_id: 0, ...known }
  await menuOf(order)
    .find(action => action.text === text)!
    .run(order, {} as Tools)
  expect(open).toHaveBeenLastCalledWith('pages/order/order_zhipai', expect.objectContaining({ order_id: 1, ...known }))
})
