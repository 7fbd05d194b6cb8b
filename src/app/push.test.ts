/*
 * Checks when a push message is read aloud or shown, and when the number on the icon is cleared.
 * The platform modules are mocks; `startPush` runs once, and the tests then feed messages to the
 * listener it registered, after setting the shared `phone` and `stored`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { stored, type User } from '@/api/stored'
import { setBadge } from '@/platform/badge'
import { notify } from '@/platform/notifications'
import { onPush, type PushMessage } from '@/platform/push'
import { speak } from '@/platform/speech'
import { startPush } from './push'

/**
 * Hoisted, because the factory that mocks the system module uses it and runs before the rest of
 * this file.
 */
const phone = await vi.hoisted(async () => {
  const { ref } = await import('vue')
  return { platform: 'android', isNative: false, appVisible: ref(false) }
})
vi.mock('@/platform/badge')
vi.mock('@/platform/notifications')
vi.mock('@/platform/push')
vi.mock('@/platform/speech')
vi.mock('@/platform/system', () => phone)

startPush()
/**
 * Taken before any test runs, since clearing the mocks also wipes this recorded call.
 */
const receive = vi.mocked(onPush).mock.calls[0]![0]
beforeEach(() => vi.clearAllMocks())

const message = { title: '新订单', content: '请接单', payload: { id: 7 }, type: 'receive' }

test.each<[string, string, Partial<PushMessage>, 1 | 2 | undefined, spoken: boolean, shown: boolean]>([
  ['android', 'of any type', { type: 'click', aps: {} }, undefined, true, true],
  ['android', 'with the voice off', {}, 1, false, true],
  ['android', 'with the voice on', {}, 2, true, true],
  ['ios', 'for the app', {}, undefined, true, true],
  ['ios', 'that the system has shown', { aps: {} }, undefined, false, false],
  ['ios', 'of another type', { type: 'click' }, undefined, false, false],
])('%s, a message %s', (platform, _, changes, voice, spoken, shown) => {
  phone.platform = platform
  stored.user = { id: 5 } as User
  // The key starts with the user's id, here 5. Only 1 silences the voice; an unset value speaks.
  stored['5audio_play_permmision'] = voice
  receive({ ...message, ...changes })
  expect(vi.mocked(speak).mock.calls).toEqual(spoken ? [['新订单,请接单']] : [])
  expect(vi.mocked(notify).mock.calls).toEqual(
    shown ? [[{ title: '新订单', content: '请接单', payload: '{"id":7}' }]] : [],
  )
})

test('messages are spoken after a logout', () => {
  phone.platform = 'android'
  delete stored.user
  receive(message)
  expect(speak).toHaveBeenCalled()
})

test('returning to the app clears the badge', async () => {
  // It started as false, so only this change can clear the badge; the watcher runs a tick later.
  phone.appVisible.value = true
  await nextTick()
  expect(setBadge).toHaveBeenCalledWith(0)
})
