/*
 * Checks with a mounted component that a machine's printed code is visible and that its counts
 * show 0 instead of a blank.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { login } from '@/api/endpoints/login'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import MachineInfo from './MachineInfo.vue'

test('a machine shows its printed code, and 0 as the number of orders and inspections', async () => {
  stored.user_token = (await login({ username: 'admin', password: 'demo1234' })).data.token
  // `order_count` is 0 and the number of inspections is absent; both must appear as 0.
  const machine = { id: 1, name: '客梯', equipment_code: 'SB1', batch_code: 'QR2612101', order_count: 0 }
  const { container } = mount(MachineInfo, { machine })
  await expect.element(page.getByText('QR2612101')).toBeVisible()
  expect(container.textContent).toMatch(/订单数量\s*0\s*验收次数\s*0/)
})
