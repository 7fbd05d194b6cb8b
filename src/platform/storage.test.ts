import { expect, test, vi } from 'vitest'

const told = vi.hoisted(() => vi.fn())
vi.mock('vant', () => ({ showToast: told }))

const copies = new Map<string, string>()
vi.mock('./keptFiles', () => ({
  keepValue: async (name: string, text: string) => copies.set(name, text),
  forget: async ([name]: string[]) => copies.delete(name!),
  keptValues: async () => copies,
}))
vi.stubGlobal('Capacitor', { getPlatform: () => 'ios' })

test('a store that the phone has cleared comes back', async () => {
  const { readAll, remove, restore, write } = await import('./storage')
  write('user_name', '王芳')
  write('user_token', 'old')
  remove('user_token')
  await vi.waitFor(() => expect([...copies]).toEqual([['stored/user_name', '"王芳"']]))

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
