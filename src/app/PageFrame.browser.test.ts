import { page, userEvent } from 'vitest/browser'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createApp, h, ref } from 'vue'
import { currentPage, open, startStack } from '@/navigation/stack'
import { loadedPages } from './files'
import PageFrame from './PageFrame.vue'

startStack()

test('a page that cannot be drawn says so, and comes back when what broke it is gone', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const answer = ref<{ name: string } | null>({ name: '陈思远' })
  loadedPages.set('pages/user/set', { render: () => h('p', answer.value!.name) })
  void open('pages/user/set')
  await vi.waitFor(() => expect(currentPage.value?.route).toBe('pages/user/set'))

  const app = createApp({ render: () => h(PageFrame, { page: currentPage.value! }) })
  app.mount(document.body.appendChild(document.createElement('div')))
  onTestFinished(() => app.unmount())
  await expect.element(page.getByText('陈思远')).toBeVisible()
  answer.value = null
  await expect.element(page.getByText('页面显示出错')).toBeVisible()
  answer.value = { name: '王海波' }
  await userEvent.click(page.getByRole('button', { name: '重新加载' }))
  await expect.element(page.getByText('王海波')).toBeVisible()
})
