/*
 * Mounts RecordPosition with a fake geolocation and checks that its refresh button fetches a new
 * position instead of a remembered one.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, shallowRef } from 'vue'
import { mount } from '@/navigation/mount'
import type { Position } from '@/platform/position'
import RecordPosition from './RecordPosition.vue'

test('the position is read again after the user has moved', async () => {
  /** The phone repeats a fix as long as it's good enough. */
  const fixes = [23.1, 23.2].map(latitude => ({ coords: { latitude, longitude: 113.3, speed: null } }))
  // A maximumAge above 0 accepts an older fix and gets 23.1. Only a request with 0 or none gets
  // 23.2, so the button has to ask for a fresh one.
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation((found, _, { maximumAge = 0 } = {}) =>
    found((maximumAge ? fixes[0] : fixes[1]) as GeolocationPosition),
  )
  // Plays the parent's part in v-model: render reads it, and moved writes it.
  const here = shallowRef<Position>()
  const moved = (position?: Position) => (here.value = position)
  mount({
    render: () =>
      h(RecordPosition, { mustBeNear: true, allowed: 100, modelValue: here.value, 'onUpdate:modelValue': moved }),
  })
  await expect.poll(() => here.value?.lat).toBeCloseTo(23.1, 1)
  await userEvent.click(page.getByRole('button', { name: '刷新' }))
  await expect.poll(() => here.value?.lat).toBeCloseTo(23.2, 1)
})
