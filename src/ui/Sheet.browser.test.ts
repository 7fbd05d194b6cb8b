import { page } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import { mount } from '@/navigation/mount'
import { back, currentPage, open } from '@/navigation/stack'
import Sheet from './Sheet.vue'

test('a sheet goes out of sight with its page, and comes back with it', async () => {
  mount({ render: () => h(Sheet, { show: true }, () => '选择标签') })
  const sheet = page.getByText('选择标签')
  await expect.element(sheet).toBeVisible()
  void open('pages/user/set')
  await vi.waitFor(() => expect(currentPage.value?.route).toBe('pages/user/set'))
  await expect.element(sheet).not.toBeVisible()
  await back()
  await expect.element(sheet).toBeVisible()
})
