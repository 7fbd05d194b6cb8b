/*
 * Walks through the machine list in a real browser, with the demo login. It first searches to see
 * a category's count change, then clears the search and switches tabs to check the scroll
 * position.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { login } from '@/api/endpoints/login'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import companyList from './companyList.vue'

test('categories count their results; tabs keep their scroll position and have a back-to-top button', async () => {
  stored.user_token = (await login({ username: 'admin', password: 'demo1234' })).data.token
  const { container } = mount(companyList)
  // A fixed height makes the list scroll inside its pane.
  container.style.cssText = 'height: 600px'
  const tap = (name: string | RegExp) => userEvent.click(page.getByRole('button', { name }))

  await userEvent.click(page.getByRole('tab', { name: '空调' }))
  await tap('全部')
  await tap('螺杆式（13）')
  await userEvent.fill(page.getByRole('searchbox'), 'SB1100')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('button', { name: '螺杆式（1）' })).toBeVisible()

  await userEvent.clear(page.getByRole('searchbox'))
  await userEvent.keyboard('{Enter}')
  const list = container.querySelectorAll('.pane')[1]!
  // The browser limits `scrollTop` to the length of the content, so 900 holds only once enough
  // rows have loaded. Until then, the step is repeated.
  await vi.waitFor(() => {
    list.scrollTop = 900
    expect(list.scrollTop).toBe(900)
  })
  await userEvent.click(page.getByRole('tab', { name: '全部' }))
  await userEvent.click(page.getByRole('tab', { name: '空调' }))
  expect(list.scrollTop).toBe(900)
  await userEvent.click(page.getByRole('button', { name: '回到顶部' }).last())
  expect(list.scrollTop).toBe(0)
})
