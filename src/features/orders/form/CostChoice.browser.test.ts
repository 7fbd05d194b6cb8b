/*
 * Taps a cost's button twice in a real browser, where the second tap could land on the counter
 * that has replaced the button and add another one.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, ref } from 'vue'
import { mount } from '@/navigation/mount'
import CostChoice from './CostChoice.vue'

test('a double tap adds only one cost, even though a counter appears there', async () => {
  const count = ref(0)
  const take = (now: number) => (count.value = now)
  mount({ render: () => h(CostChoice, { cost: { id: 1, name: '检测' }, count: count.value, onCount: take }) })
  await userEvent.dblClick(page.getByRole('button', { name: '选择' }))
  expect(count.value).toBe(1)
})
