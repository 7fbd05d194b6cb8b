/*
 * Checks which page a message opens, when it is reported as read, and what its row says. Page
 * opening is mocked and `fetch` only records addresses, so the tests compare calls instead of
 * navigating or reaching a server. `message` builds a complete, already read message, and each
 * case overrides the fields that decide its kind.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Message } from '@/api/endpoints/home'
import { stored } from '@/api/stored'
import { open } from '@/navigation/stack'
import { openMessage } from './routes'
import { rowOf } from './rows'

vi.mock('@/navigation/stack')

const message = (more: Partial<Message>): Message => ({
  id: 5,
  type: 1,
  type_id: 9,
  notice_type: 1,
  is_read: 1,
  content: '',
  create_time: '2026-01-05 08:00',
  ...more,
})

let sent: string[]
beforeEach(() => {
  vi.clearAllMocks()
  sent = []
  vi.stubGlobal('fetch', async (url: string) => {
    sent.push(url)
    return new Response('{"code":1}')
  })
})

/**
 * Kind 7/4, the one that needs a right to open. Its `is_read` is the text '0', which must count as
 * unread just like a number.
 */
const review = message({ type: 7, notice_type: 4, is_read: '0' })

test('messages open the record they are about', () => {
  openMessage(message({ type: 3 }))
  openMessage(message({ type: 7, notice_type: 6 }))
  // The replacement names no id, so the query stays empty although `type_id` is 9. The next two
  // kinds, 7/5 and 12, have no page and add no call.
  openMessage(message({ type: 7, notice_type: 6 }), { '7/6': ['pages/application/spare/inventory/inventory'] })
  openMessage(message({ type: 7, notice_type: 5 }))
  openMessage(message({ type: 12 }))
  expect(vi.mocked(open).mock.calls).toEqual([
    ['pages/application/customer/info', { customer_id: 9 }],
    ['pages/application/spare/spare/details', { id: 9 }],
    ['pages/application/spare/inventory/inventory', {}],
  ])
  expect(sent).toEqual([])
})

test('a review message is only marked as read without the right to review', () => {
  openMessage(review)
  expect(sent).toEqual([expect.stringMatching(/update_notice_read\?id=5$/)])
  expect(open).not.toHaveBeenCalled()

  const SpareDefault = { router: 'SpareDefault', children: [{ router: 'SpareApplyList' }] }
  // Builds the nested path that `mayReview` asks for: spare, SpareDefault, SpareApplyList. It must
  // come after the first half, which needs the right to be missing.
  stored.routes = [{ router: 'spare', children: [SpareDefault] }]
  openMessage(review)
  expect(open).toHaveBeenCalledExactlyOnceWith('pages/application/spare/apply/apply', {})
})

// Type 2 shows an empty name in its fixed text because that reads `customer.customer_name`, not
// the `customer_name` of the title.
test.each<[Partial<Message>, unknown]>([
  [{ order_type: 1 }, { title: '订单取消审核结果', lines: ['您提交的订单取消已有审核结果，请尽快点击查看。'] }],
  [
    { order_type: 5, content: '已通过' },
    { title: undefined, lines: ['已通过'] },
  ],
  [
    { type: 2, customer_name: '甲', des: '到期' },
    { title: '甲', lines: ['到期', '客户：，已到期，请及时处理'] },
  ],
  [{ type: 7, notice_type: 5 }, undefined],
  [{ type: 8 }, undefined],
  [{ type: 9, notice_type: 1 }, undefined],
])('%o shows %o', (more, row) => {
  expect(rowOf(message(more))).toEqual(row)
})
