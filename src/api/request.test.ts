/*
 * Checks how endpoints turn parameters into requests and replies into results, with `fetch`
 * replaced by a stub. `answer` sets the reply for the requests that follow and records the latest
 * of them in `sent`; `ended` counts the reports of an ended login. The tests share this state, so
 * `beforeEach` restores the token, the counter and a plain successful reply. The tests for a
 * timeout and for being offline stub `fetch` themselves, which leaves `sent` untouched.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { get_article } from './endpoints/home'
import { login } from './endpoints/login'
import { edit_order } from './endpoints/order'
import { order_detail, order_sign } from './endpoints/order_detail'
import { get_spare_self_fields } from './endpoints/spare'
import { onLoginEnded, RequestError, settle } from './request'
import { stored } from './stored'

const ended = vi.fn()
onLoginEnded(ended)

let sent: { url: URL; headers: Headers; body: unknown }
/**
 * `before` runs once the request has been sent but before its reply arrives, so a test can change
 * the login in between.
 */
const answer = (body: string, status = 200, before = () => {}) =>
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const { headers, body: text } = init
    sent = { url: new URL(url), headers: new Headers(headers), body: text && JSON.parse(text as string) }
    before()
    // Built anew for each request, because the body of a `Response` can be read only once and some
    // tests send several requests per answer.
    return new Response(body, { status })
  })

beforeEach(() => {
  stored.user_token = 'mine'
  stored.device_type = 'android'
  ended.mockClear()
  answer('{"code":"1","msg":"ok","data":[]}')
})

describe('requests', () => {
  test('the current token is sent, except to endpoints without login', async () => {
    await edit_order({ id: 7 })
    expect(sent.headers.get('XX-Token')).toBe('mine')
    expect(sent.body).toEqual({ data: { id: 7 } })

    await login({ username: 'a', password: 'b&c' })
    expect(sent.headers.get('XX-Token')).toBe('')
    // Unless the query is encoded, the `&` would cut the password off after `b`.
    expect(sent.url.searchParams.get('password')).toBe('b&c')

    answer('{"code":10001}')
    await get_article({ article_id: 1 })
    expect(sent.headers.has('XX-Token')).toBe(false)
    // A request without a login can't tell if the login has ended.
    expect(ended).not.toHaveBeenCalled()
  })

  test('lists in a query stay lists, and endpoints without parameters send none', async () => {
    await order_sign({ order_id: 1, img: ['a', 'b'], address: undefined })
    // `%5B%5D` is `[]` encoded: the key is repeated for each item, and the undefined address is
    // left out instead of being sent as text.
    expect(sent.url.search).toBe('?order_id=1&img%5B%5D=a&img%5B%5D=b')
    await get_spare_self_fields({ id: 1 })
    expect(sent.url.search).toBe('')
  })
})

describe('replies', () => {
  test.each([
    ['an HTML page', '<html></html>'],
    ['an empty reply', ''],
    ['a bare value', '5'],
  ])('%s becomes an error message for the user', async (_, body) => {
    answer(body)
    expect(await edit_order()).toMatchObject({ code: 0, msg: expect.stringContaining('网络或服务器异常') })
  })

  test.each([
    ['an empty reply', '', 200],
    ["a gateway's page", '<html></html>', 200],
    ["a gateway's error page", '<html></html>', 502],
    ['the error page of a crashed server', '<html></html>', 500],
  ])('after %s, it is unknown whether a write succeeded, by query or body', async (_, body, status) => {
    answer(body, status)
    expect(await settle(edit_order())).toMatchObject({ code: 0, unanswered: true })
    // This endpoint sends its parameters in the query, but still counts as a write.
    expect(await settle(order_sign({ order_id: 1, img: [] }))).toMatchObject({ code: 0, unanswered: true })
    expect((await settle(order_detail({ id: 1 }))).unanswered).toBeFalsy()
  })

  test('ids, types and states arrive as numbers, amounts without commas, and all else unchanged', async () => {
    // Each of these looks convertible but must stay text: the first, second and fourth keys are
    // exceptions, `store_ids` is converted only as a list, 007 would lose its zeros, and `remark`
    // is no amount.
    const texts = {
      nfc_id: '12',
      repair_gdlx_id: '3',
      store_ids: '4',
      is_type: '0',
      order_id: '007',
      remark: '2,532.00',
    }
    // The id has 16 digits, one more than is converted; up to 15 digits a number is sure to be
    // exact.
    const more = { work_flow_id: '1234567890123456', approval_method: '0' }
    // Items of a list under `equip_ids` are judged as if their key were `equip_id`, one by one, so
    // '4' becomes 4 while 'a' stays.
    const ids = { id: '7', store_id: '-1', task_status: '0', equip_ids: ['4', 'a'], gzlx_id: ['5'] }
    const data = { ...ids, total_price: '1,002,532.00', ...texts, ...more }
    answer(JSON.stringify({ code: 1, data: [data] }))
    const numbers = {
      id: 7,
      store_id: -1,
      task_status: 0,
      equip_ids: [4, 'a'],
      gzlx_id: [5],
      total_price: '1002532.00',
    }
    expect((await get_article({ article_id: 1 })).data).toStrictEqual([{ ...numbers, ...texts, ...more }])
  })

  test.each([null, ''])('a missing value is undefined, not %j, and a missing list is empty', async nothing => {
    answer(
      JSON.stringify({
        code: 1,
        data: {
          list: nothing,
          rows: [{ id: 1, files: nothing }],
          codes: ['', 'A2'],
          none: [nothing],
          more: [{ content: '' }],
        },
      }),
    )
    // Strict equality also tells a key with the value undefined from an absent one. In `codes` the
    // empty text stays, which keeps 'A2' at its index; a list with nothing but one empty item
    // becomes empty.
    expect((await get_article({ article_id: 1 })).data).toStrictEqual({
      list: [],
      rows: [{ id: 1, files: undefined }],
      codes: ['', 'A2'],
      none: [],
      more: [{ content: '' }],
    })
    answer(JSON.stringify({ code: 1, data: nothing }))
    expect((await get_article({ article_id: 1 })).data).toBeNull()
  })

  test('an ended login is reported only for the current token', async () => {
    answer('{"code":10001,"msg":"ended"}')
    await edit_order()
    expect(ended).toHaveBeenCalledOnce()

    // The request leaves with 'mine', but by the time of the reply the stored token is 'newer', so
    // the report is skipped.
    answer('{"code":10001,"msg":"ended"}', 200, () => (stored.user_token = 'newer'))
    await edit_order()
    // Here the tokens match; the status alone makes the call throw before the code in the body is
    // read.
    answer('{"code":10001,"msg":"ended"}', 500)
    await expect(edit_order()).rejects.toThrow(RequestError)
    expect(ended).toHaveBeenCalledOnce()
  })

  test('a request without a reply fails after a minute', async () => {
    // The fake clock must be in place before the call, or the timeout would run on the real one.
    vi.useFakeTimers()
    vi.stubGlobal('fetch', () => new Promise(() => {}))
    const heard = vi.fn()
    edit_order().catch((error: Error) => heard(error.message))
    await vi.advanceTimersByTimeAsync(59_999)
    expect(heard).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(1)
    expect(heard).toHaveBeenCalledWith('服务器响应超时，请稍后重试')
    vi.useRealTimers()
  })

  test('an error report has the path but never the data sent', async () => {
    vi.stubGlobal('fetch', async () => Promise.reject(new TypeError('offline')))
    const error: unknown = await login({ username: 'a', password: 'secret' }).catch(failure => failure)
    expect(error).toMatchObject({ path: 'api/repair_app/login/login', message: expect.stringContaining('网络') })
    // `JSON.stringify` skips the message and the stack of an error, so the stack is checked
    // separately.
    expect(JSON.stringify(error) + String((error as Error).stack)).not.toContain('secret')
  })
})
