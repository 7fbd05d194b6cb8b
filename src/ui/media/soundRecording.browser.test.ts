import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { mount } from '@/navigation/mount'
import soundRecording from './soundRecording.vue'

test('a call that takes the microphone ends the recording; what was said before can be played', async () => {
  const listen = vi.spyOn(navigator.mediaDevices, 'getUserMedia')
  mount(soundRecording)
  await page.getByRole('button', { name: '点击开始录制' }).click()
  await expect.element(page.getByText('00:01')).toBeVisible()
  const sound = await listen.mock.results[0]!.value
  sound.getTracks()[0].dispatchEvent(new Event('mute'))
  await expect.element(page.getByText('点击播放')).toBeVisible()
})
