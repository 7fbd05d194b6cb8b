/*
 * Runs the store as on an iPhone, with a map in place of the files that hold its copy. The tests
 * change `localStorage` or let a save fail, then check what the copy and `restore` make of it.
 * They share the map, the store and, after the reset in the first test, the same modules, so
 * values from one test are still there in the next.
 */
import { expect, test, vi } from 'vitest'

/**
 * Vitest moves `vi.mock` above the other code, so a function that its factory uses at once must be
 * hoisted too.
 */
const told = vi.hoisted(() => vi.fn())
vi.mock('vant', () => ({ showToast: told }))

/**
 * Needs no hoisting, since the mocked functions read it only when they are called.
 */
const copies = new Map<string, string>()
const saveValue = vi.hoisted(() => vi.fn())
saveValue.mockImplementation(async (name: string, text: string) => copies.set(name, text))
vi.mock('./nativeFileStore', () => ({
  saveValue,
  deleteSaved: async ([name]: string[]) => copies.delete(name!),
  readValues: async () => copies,
}))
// Must come before `system.ts` is loaded, which reads the platform once. That's why the tests
// import the modules themselves: in a browser, no copy would be written.
vi.stubGlobal('Capacitor', { getPlatform: () => 'ios' })

test('after a crash, the copy restores the latest values and removes deleted ones', async () => {
  const { stored: before } = await import('@/api/stored')
  Object.assign(before, { user_name: '王芳', user_token: 'old', expire_time: 1 })
  before.user_token = 'new'
  delete before.expire_time
  // The copy is written in order, and this removal was the last change, so the earlier values have
  // arrived too.
  await vi.waitFor(() => expect(copies.get('stored/expire_time')).toBe(''))

  // The phone had saved only some of the changes.
  localStorage.removeItem('user_name')
  localStorage.setItem('user_token', '"old"')
  localStorage.setItem('expire_time', '1')
  // Loads the modules anew, as a restart does, while `copies` keeps its content.
  vi.resetModules()
  const { stored } = await import('@/api/stored')
  const { readAll, restore } = await import('./storage')
  await restore()
  expect(readAll()).toEqual({ user_name: '王芳', user_token: 'new' })
  expect(stored).toEqual(readAll())
})

test('unchanged values are not written again', async () => {
  const { write } = await import('./storage')
  write('is_login', 'on')
  await vi.waitFor(() => expect(copies.has('stored/is_login')).toBe(true))
  copies.clear()
  write('is_login', 'on')
  // The name differs from the one restored above, so it's written. Copies keep their order: a
  // repeated `is_login` would have arrived before it.
  write('user_name', '陈思远')
  await vi.waitFor(() => expect([...copies.keys()]).toEqual(['stored/user_name']))
})

test('a login that ended while storage was full is not restored from its copy', async () => {
  const { readAll, restore, write } = await import('./storage')
  write('user_token', 'ended')
  await vi.waitFor(() => expect(copies.get('stored/user_token')).toBe('"ended"'))
  // Saving the removal mark fails once, so the older copy must be deleted instead. Otherwise
  // `restore` would find "ended" there and log the user in again.
  saveValue.mockRejectedValueOnce(new Error('No space left on device'))
  write('user_token')
  await vi.waitFor(() => expect(copies.has('stored/user_token')).toBe(false))
  await restore()
  expect(readAll()).not.toHaveProperty('user_token')
})

test('a logout updates the copy even if the phone has cleared its storage', async () => {
  const { write } = await import('./storage')
  write('user_token', 'mine')
  await vi.waitFor(() => expect(copies.get('stored/user_token')).toBe('"mine"'))
  localStorage.removeItem('user_token')
  write('user_token')
  await vi.waitFor(() => expect(copies.get('stored/user_token')).toBe(''))
})

test('with full storage, the app continues in memory and shows one message', async () => {
  const { stored } = await import('@/api/stored')
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  stored.lat = 23
  stored.lng = 113
  expect(stored).toMatchObject({ lat: 23, lng: 113 })
  // Both writes fail, but `hasWarned` stays set after the first. No earlier test may fill the
  // storage, or the message would already be used up.
  expect(told).toHaveBeenCalledOnce()
})
