/*
 * Checks that secrets outlast a reload of their module, lie encrypted in IndexedDB, and vanish
 * when removed or when encryption fails. Each test imports the module afresh, while the database
 * stays the same.
 */
import { entries, createStore } from 'idb-keyval'
import { expect, test, vi } from 'vitest'

/**
 * Clears the module cache, so the next import starts with a new queue and no opened store, as
 * after a restart.
 */
const load = () => {
  vi.resetModules()
  return import('./credentials')
}

test('a secret survives a restart and is stored encrypted', async () => {
  const before = await load()
  await before.writeSecret('user_pass', 'tiger-桂花')
  const after = await load()
  expect(await after.readSecret('user_pass')).toBe('tiger-桂花')

  const saved = await entries(createStore('credentials', 'credentials'))
  // The store also holds the encryption key, which has no `data` and drops out here.
  const bytes = saved.map(([, value]) => (value as { data?: ArrayBuffer }).data).filter(data => data)
  expect(bytes).toHaveLength(1)
  expect(new TextDecoder().decode(bytes[0])).not.toContain('tiger')
  const keys = saved.map(([, value]) => value).filter(value => value instanceof CryptoKey)
  expect(keys.map(key => key.extractable)).toEqual([false])
  expect(JSON.stringify(localStorage)).not.toContain('tiger')

  await after.removeSecret('user_pass')
  expect(await after.readSecret('user_pass')).toBeUndefined()
})

test('a secret removed right after writing is gone', async () => {
  const { readSecret, writeSecret, removeSecret } = await load()
  // Neither call waits for the other, so only the module's queue puts the removal last.
  await Promise.all([writeSecret('hasty', 'tiger'), removeSecret('hasty')])
  expect(await readSecret('hasty')).toBeUndefined()
})

test('nothing is saved if encryption is unavailable', async () => {
  const { readSecret, writeSecret } = await load()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(crypto, 'subtle', 'get').mockReturnValue(undefined as unknown as SubtleCrypto)
  await writeSecret('other', 'tiger')
  // Encryption must work again before reading, or a stored secret would also read as undefined.
  vi.restoreAllMocks()
  expect(await readSecret('other')).toBeUndefined()
})
