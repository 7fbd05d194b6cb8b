/*
 * Checks with a fake clock that each progress event restarts the upload's time limit.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { sendForm } from './sendForm'

afterEach(() => void vi.useRealTimers())

test('an upload may take long, but not stand still', async () => {
  vi.useFakeTimers()
  // Nothing is really sent; the test plays the progress events itself.
  const send = vi.spyOn(XMLHttpRequest.prototype, 'send').mockReturnValue()
  const onProgress = vi.fn()
  const failed = vi.fn()
  sendForm(`${location.origin}/x`, { file: new File(['x'], 'x') }, {}, { onProgress }).catch(failed)
  const { upload } = send.mock.contexts[0] as XMLHttpRequest
  for (let loaded = 0; loaded < 5; loaded++) {
    upload.dispatchEvent(new ProgressEvent('progress', { loaded, total: 8 }))
    await vi.advanceTimersByTimeAsync(59_000)
  }
  // Shares are rounded down: 1 of 8 is 12.5 and becomes 12.
  expect(onProgress.mock.calls.flat()).toEqual([0, 12, 25, 37, 50])
  expect(failed).not.toHaveBeenCalled()
  // The last event is now 59 + 1 seconds old.
  await vi.advanceTimersByTimeAsync(1000)
  expect(failed.mock.lastCall![0].message).toContain('上传超时')
})
