/*
 * Imitates a browser that freezes the page and brings it back, and records how `appVisible`
 * changes.
 */
import { expect, test, vi } from 'vitest'
import { watch } from 'vue'
import { appVisible } from './system'

test('an app frozen by the browser counts as visible, and is hidden for a moment when it returns', async () => {
  const seen: boolean[] = []
  // With `sync`, each change is recorded at once, and none are merged.
  const stop = watch(appVisible, now => seen.push(now), { flush: 'sync' })
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  dispatchEvent(new PageTransitionEvent('pagehide', { persisted: true }))
  document.dispatchEvent(new Event('visibilitychange'))
  expect(seen).toEqual([])

  hidden.mockRestore()
  // The app counts as frozen until `pageshow`, so this event changes nothing yet.
  document.dispatchEvent(new Event('visibilitychange'))
  dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }))
  await vi.waitFor(() => expect(seen).toEqual([false, true]))
  stop()
})
