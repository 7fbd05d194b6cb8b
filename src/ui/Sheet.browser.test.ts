import { page } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import { back, currentPage, open, pageKey, startStack } from '@/navigation/stack'
import Sheet from './Sheet.vue'

startStack()

test('a sheet goes out of sight with its page, and comes back with it', async () => {
  createApp({ render: () => h(Sheet, { show: true }, () => '选择标签') })
    .provide(pageKey, currentPage.value!)
    .mount(document.body.appendChild(document.createElement('div')))
  const sheet = page.getByText('选择标签')
  await expect.element(sheet).toBeVisible()
  void open('pages/user/set')
  await vi.waitFor(() => expect(currentPage.value?.route).toBe('pages/user/set'))
  await expect.element(sheet).not.toBeVisible()
  await back()
  await expect.element(sheet).toBeVisible()
})
