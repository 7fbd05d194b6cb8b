/*
 * Runs the recorder with the browser's own microphone interface, once through the mounted
 * component and once through the composable alone. Both tests concern a recording that ends, or
 * must not end, without the user.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { effectScope } from 'vue'
import { mount } from '@/navigation/mount'
import { useSoundRecorder } from './soundRecorder'
import soundRecording from './soundRecording.vue'

test('a phone call ends the recording, which can still be played', async () => {
  const listen = vi.spyOn(navigator.mediaDevices, 'getUserMedia')
  mount(soundRecording)
  await page.getByRole('button', { name: '点击开始录制' }).click()
  await expect.element(page.getByText('00:01')).toBeVisible()
  const sound = await listen.mock.results[0]!.value
  // Muting the track stands for the call: nobody taps stop here.
  sound.getTracks()[0].dispatchEvent(new Event('mute'))
  await expect.element(page.getByText('点击播放')).toBeVisible()
})

test('a recorder that was closed while its microphone started does not stop the next recording', async () => {
  const closed = effectScope()
  const starting = closed.run(() => useSoundRecorder(0.2))!.start()
  closed.stop()
  const next = effectScope()
  const { recording, start, stop } = next.run(() => useSoundRecorder(60))!
  await Promise.all([starting, start()])
  // Longer than the closed recorder's 0.2 seconds: had its timer started, it would have ended the
  // next recording by now.
  await new Promise(passed => setTimeout(passed, 500))
  await stop()
  expect(recording.value).toBeDefined()
  next.stop()
})
