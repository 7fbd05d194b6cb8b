/*
 * Checks with a fake fetch that `cached` keeps only a useful answer.
 */
import { expect, test, vi } from 'vitest'
import { cached } from './cached'

test('an answer is cached; the server is asked again after a failure or an empty answer', async () => {
  const fetch = vi.fn()
  for (const [code, data] of [
    [0, undefined],
    [1, null],
    [1, 'a'],
  ])
    fetch.mockResolvedValueOnce({ code, msg: '', data })
  const settings = cached<string>(fetch)
  for (const wanted of [undefined, null, 'a', 'a']) expect((await settings.loaded()).data).toBe(wanted)
  // Four calls make three requests: the last 'a' comes from the cache.
  expect(fetch).toHaveBeenCalledTimes(3)
})
