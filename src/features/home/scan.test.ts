/*
 * Runs usingScan with a fake scanner and a fake server, and checks what is sent, which page opens
 * and when a message appears. The request code in between is real, so the replies have the
 * server's shape.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { open } from '@/navigation/stack'
import { showToast } from '@/ui/toast'
import { usingScan } from './scan'

/**
 * Mock factories run before the module's other code, so the function they share has to be hoisted
 * too.
 */
const scan = vi.hoisted(() => vi.fn())
vi.mock('@/navigation/stack')
vi.mock('@/platform/scanner', () => ({ scan }))
vi.mock('@/ui/toast', () => ({ showToast: vi.fn(), withLoadingToast: (_: string, work: unknown) => work }))

let asked: string | null
const answer = (reply: object) =>
  vi.stubGlobal('fetch', async (url: string) => {
    // searchParams decodes the value and reads a bare plus as a space, so the first case also
    // proves that the plus was escaped.
    asked = new URL(url).searchParams.get('qrcode_param')
    return new Response(JSON.stringify(reply))
  })

// Clears the recorded calls, as the tests count them exactly.
beforeEach(vi.clearAllMocks)

test.each([
  ['https://a.cn/customer/index/index/c3BhcmU+aWQ9NQ==', 'c3BhcmU+aWQ9NQ=='],
  ['https://a.cn/customer/index/index/customer/index/index/7', '7'],
  ['6901234567892', '6901234567892'],
])('the code %s is sent as %s', async (text, sent) => {
  answer({ code: 1, data: { type: 'depart', id: 3, depart_id: 8 } })
  scan.mockResolvedValue(text)
  await usingScan()
  expect(asked).toBe(sent)
  expect(open).toHaveBeenCalledExactlyOnceWith('pages/application/customer/info', { customer_id: 3, depart_id: 8 })
})

// The first message comes from findTarget, the second from openTarget, which has no page for the
// type. Neither case may show both.
test.each([
  ['an unknown code', { code: 0, msg: '' }],
  ['a record of a new type', { code: 1, data: { type: 'robot', id: 1 } }],
])('%s opens nothing and shows a message', async (_, reply) => {
  answer(reply)
  scan.mockResolvedValue('5')
  await usingScan()
  expect(open).not.toHaveBeenCalled()
  expect(showToast).toHaveBeenCalledExactlyOnceWith('未查到相关信息')
})

test('a double tap opens one scanner, and cancelling shows no message', async () => {
  scan.mockResolvedValue(undefined)
  await Promise.all([usingScan(), usingScan()])
  expect(scan).toHaveBeenCalledOnce()
  expect(showToast).not.toHaveBeenCalled()
})
