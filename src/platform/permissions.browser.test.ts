import { expect, test } from 'vitest'
import { areNotificationsAllowed } from './permissions'

test('a browser without notifications allows none', async () => {
  Reflect.deleteProperty(window, 'Notification')
  expect(await areNotificationsAllowed()).toBe(false)
})
