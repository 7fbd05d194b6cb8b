import { expect, test, vi } from 'vitest'

const told = vi.hoisted(() => vi.fn())
vi.mock('vant', () => ({ showToast: told }))

const copy = new Map<string, string>()
vi.mock('@capacitor/preferences', () => ({
  Preferences: {
    set: async ({ key, value }: { key: string; value: string }) => copy.set(key, value),
    remove: async ({ key }: { key: string }) => copy.delete(key),
    keys: async () => ({ keys: [...copy.keys()] }),
    get: async ({ key }: { key: string }) => ({ value: copy.get(key) ?? null }),
  },
}))
vi.stubGlobal('Capacitor', { getPlatform: () => 'ios' })

test('a store that the phone has cleared comes back', async () => {
  const { readAll, remove, restore, write } = await import('./storage')
  write('user_name', '王芳')
  write('user_token', 'old')
  remove('user_token')
  await vi.waitFor(() => expect([...copy]).toEqual([['user_name', '"王芳"']]))

  expect(await restore()).toBe(false)
  localStorage.removeItem('user_name')
  expect(await restore()).toBe(true)
  expect(readAll()).toEqual({ user_name: '王芳' })
})

test('on a full phone the app goes on with what it has in memory, and tells once', async () => {
  const { stored } = await import('@/api/stored')
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  stored.lat = 23
  stored.lng = 113
  expect(stored).toMatchObject({ lat: 23, lng: 113 })
  expect(told).toHaveBeenCalledOnce()
})
