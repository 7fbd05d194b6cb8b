/*
 * Checks that `judgeIosPermission` answers false instead of failing where `Notification` is
 * missing.
 */
import { expect, test } from 'vitest'
import { judgeIosPermission } from './permissions'

test('a browser without notifications allows none', async () => {
  Reflect.deleteProperty(window, 'Notification')
  expect(await judgeIosPermission()).toBe(false)
})
