/*
 * Mounts the control with limits of 1 and 3 and checks both what the box shows after bad input and
 * what the parent hears.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, ref } from 'vue'
import { mount } from '@/navigation/mount'
import type { Lot } from './lines'
import LotControl from './LotControl.vue'

test('a quantity that is cleared or typed beyond its limits never counts, and is not left standing', async () => {
  const lot = ref<Lot>({ num: 3, serials: [] })
  const heard: number[] = []
  const take = (now: Lot) => {
    lot.value = now
    heard.push(now.num)
  }
  // Reading `lot.value` while rendering feeds each reported lot back, as `v-model` would.
  const render = () => h(LotControl, { modelValue: lot.value, min: 1, max: 3, cut: 3, 'onUpdate:modelValue': take })
  mount({ render })
  const box = page.getByRole('spinbutton')

  for (const [typed, left] of [
    ['9', '3'],
    ['', '1'],
    ['0', '1'],
  ] as const) {
    await userEvent.fill(box, typed)
    // Leaving the box must settle the text: 9 becomes 3, empty becomes 1.
    await userEvent.tab()
    await expect.element(box).toHaveValue(left)
  }
  expect(heard).not.toContain(0)
  expect(heard).not.toContain(9)
})
