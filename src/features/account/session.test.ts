/*
 * Tests the login state from sign-in to logout, and the checks of rights, menu paths and
 * administrators that read it. The tests share the one `stored` object, which is emptied before
 * each of them. Server replies come from a stubbed `fetch`, so a test can change the state while a
 * request is under way.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { can, hasRoute, isAdmin } from '@/api/rights'
import { stored, type User } from '@/api/stored'
import { relaunch } from '@/navigation/stack'
import { loadRights, loginOut, signIn } from './session'

// `currentPage` has no value here, so a logout never finds itself on the login page and does
// relaunch.
vi.mock('@/navigation/stack', () => ({ relaunch: vi.fn(), currentPage: {} }))

const user = (id: number, more: Partial<User> = {}): User => ({
  id,
  name: '',
  mobile: '',
  merchant_id: 1,
  network_id: 0,
  is_open_location: 0,
  user_type: 2,
  roler_type: '2',
  network_roler_type: 2,
  ...more,
})

/**
 * Every request gets the same data. `before` runs after the request has started and before its
 * reply exists.
 */
const answer = (data: unknown, before = () => {}) =>
  vi.stubGlobal('fetch', async () => {
    await Promise.resolve()
    before()
    return new Response(JSON.stringify({ code: 1, data }))
  })

beforeEach(() => {
  for (const key of Object.keys(stored)) Reflect.deleteProperty(stored, key)
  answer([])
})

test('a right needs the exact operation code in its own module', () => {
  expect(can('repair_order', 'edit')).toBe(false)
  stored.using = [
    { name: 'repair_order', operation: 'edit_cate,scope_zhipai' },
    { name: 'spare', operation: 'edit' },
  ]
  // `edit_cate` merely begins with `edit`, and the plain `edit` belongs to another module.
  expect(can('repair_order', 'edit')).toBe(false)
  // One granted code out of those asked for is enough.
  expect(can('repair_order', 'zhipai', 'scope_zhipai')).toBe(true)
  expect(can('spare', 'edit')).toBe(true)
})

test('a menu path is matched from the module down', () => {
  expect(hasRoute('spare')).toBe(false)
  stored.routes = [
    { router: 'repair_order' },
    { router: 'spare', children: [{ router: 'SpareDefault', children: [{ router: 'SpareList' }] }] },
  ]
  const found = (path: string) => hasRoute(...path.split('/'))
  expect(['repair_order', 'spare/SpareDefault/SpareList'].every(found)).toBe(true)
  // These fail for a missing child, a skipped level and a start below the module.
  expect(['repair_order/RepOrderList', 'spare/SpareList', 'SpareDefault'].some(found)).toBe(false)
})

test.each([
  [undefined, false],
  [user(1), false],
  [user(1, { roler_type: '1' }), true],
  [user(1, { network_roler_type: 1 }), true],
])('whether %o is an administrator: %s', (someone, expected) => {
  if (someone) stored.user = someone
  expect(isAdmin()).toBe(expected)
})

test('a logout keeps only what belongs to the phone', async () => {
  signIn({ token: 'a', user: user(1), expireAt: '' })
  // `lng` is a kept key, but its empty value is dropped; `card` and `network_id` are not kept at
  // all.
  Object.assign(stored, { device_type: 'ios', user_name: 'wang', lat: 23, lng: '', card: [], network_id: 4 })
  // The list names further keys to keep, here the voice switch of user 1.
  Object.assign(stored, { user_audio_play_permmision: ['1audio_play_permmision'], '1audio_play_permmision': 1 })
  await loginOut()

  expect(relaunch).toHaveBeenCalledWith('pages/login/login')
  expect(Object.keys(stored).sort()).toEqual(
    ['1audio_play_permmision', 'device_type', 'lat', 'user_audio_play_permmision', 'user_name'].sort(),
  )
  expect(Object.keys(localStorage).sort()).toEqual(Object.keys(stored).sort())
})

test('rights that arrive after a change of user are ignored', async () => {
  stored.user_token = 'a'
  // The token changes from a to b during the first request, so its reply is dropped. The second
  // starts and ends with b.
  answer([{ name: 'spare', operation: 'add' }], () => (stored.user_token = 'b'))
  await loadRights()
  expect(stored.using).toBeUndefined()
  await loadRights()
  expect(can('spare', 'add')).toBe(true)
})

test('a user without rights has an empty list, even if the server leaves it out', async () => {
  // JSON leaves out an undefined value, so the reply is just {"code":1}.
  answer(undefined)
  await loadRights()
  expect(stored.using).toEqual([])
})

test('a new login has none of the rights of the previous one', () => {
  signIn({ token: 'a', user: user(1), expireAt: '' })
  Object.assign(stored, { using: [{ name: 'spare', operation: 'add' }], routes: [{ router: 'spare' }] })
  signIn({ token: 'b', user: user(2), expireAt: '' })
  // Checked in the same tick as the sign-in, before any new reply can arrive.
  expect([can('spare', 'add'), hasRoute('spare')]).toEqual([false, false])
})

test('the previous user is removed for other windows even if the storage is full', () => {
  // Stored while writing still works, so that there is an old entry to remove.
  stored.user = user(5)
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  // The ids differ, 5 and 6, so the old user is deleted before the new one is written, which fails
  // here.
  signIn({ token: 'new', user: user(6), expireAt: 0 })
  expect(localStorage.getItem('user')).toBeNull()
  full.mockRestore()
})
