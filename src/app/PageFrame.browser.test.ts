/*
 * Mounts the page frame in a real browser with small stand-alone components as pages, since the
 * tests depend on real layout, scrolling and focus. `show` registers a component under a route,
 * opens that route and mounts the frame on the resulting current page. The navigation stack has to
 * be started before that, and is shared by the tests, while each mounted app is removed after its
 * test.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, onTestFinished, test, vi } from 'vitest'
import { type Component, createApp, h, ref } from 'vue'
import type { Route } from '@/navigation/pages'
import { currentPage, open, startStack } from '@/navigation/stack'
import type { Tools } from '@/ui/records/actions'
import SaveBar from '@/ui/forms/SaveBar.vue'
import ActionBar from '@/ui/records/ActionBar.vue'
import TitleBar from '@/ui/TitleBar.vue'
import { loadedPages } from './pageLoader'
import PageFrame from './PageFrame.vue'

await startStack()

async function show(content: Component, route: Route = 'pages/user/set') {
  loadedPages.set(route, content)
  void open(route)
  // `open` isn't awaited, so this wait ensures that there is a current page before the frame is
  // given one.
  await vi.waitFor(() => expect(currentPage.value?.route).toBe(route))
  const app = createApp({ render: () => h(PageFrame, { page: currentPage.value! }) })
  app.mount(document.body.appendChild(document.createElement('div')))
  // Otherwise elements of an earlier page would still be found by the queries of the next test.
  onTestFinished(() => app.unmount())
}

test('a page that fails to render shows an error, and recovers by reloading', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const answer = ref<{ name: string } | null>({ name: '陈思远' })
  await show({ render: () => h('p', answer.value!.name) })
  await expect.element(page.getByText('陈思远')).toBeVisible()
  // Drawing the page again now reads `name` of null and throws.
  answer.value = null
  await expect.element(page.getByText('页面显示出错')).toBeVisible()
  // The data is repaired before the click, as reloading would otherwise fail in the same way.
  answer.value = { name: '王海波' }
  await userEvent.click(page.getByRole('button', { name: '重新加载' }))
  await expect.element(page.getByText('王海波')).toBeVisible()
})

test('a short record is not stretched, and its bar stays at the bottom', async () => {
  const tools = { busy: false } as Tools
  const bar = { subject: {}, actions: [{ text: '修改', run: () => {} }], tools }
  await show({ render: () => [h('p', { class: 'card' }, '钳形表'), h(ActionBar, bar)] })
  await expect.element(page.getByText('钳形表')).toBeVisible()
  const bottomOf = (selector: string) => document.querySelector(selector)!.getBoundingClientRect().bottom
  expect(bottomOf('.card')).toBeLessThan(200)
  expect(bottomOf('.action-bar')).toBe(innerHeight)
})

test('the title bar drawn by a page stays visible while the page scrolls', async () => {
  const bar = () => h(TitleBar, { title: '师傅状态' }, () => h('button', '地图模式'))
  await show(
    { render: () => h('div', [bar(), h('p', { style: 'height: 3000px' })]) },
    'pages/application/repair_man_list',
  )
  const button = page.getByRole('button', { name: '地图模式' })
  await expect.element(button).toBeVisible()
  const { top } = button.element().getBoundingClientRect()
  const scroll = document.querySelector('.scroll')!
  scroll.scrollTop = 1000
  // Proves that the page did scroll; without this, an unchanged position of the button would mean
  // nothing.
  expect(scroll.scrollTop).toBe(1000)
  expect(button.element().getBoundingClientRect().top).toBe(top)
})

test('typed text is not covered by the bar', async () => {
  // Puts the input near the lower edge of the window, where the bar is; the paragraph after it
  // leaves room to scroll the input up.
  const lowest = { style: { marginTop: `${innerHeight - 120}px` } }
  await show({ render: () => h('div', [h('input', lowest), h('p', { style: { height: '300px' } }), h(SaveBar)]) })
  const answer = page.getByRole('textbox')
  await expect.element(answer).toBeVisible()
  ;(answer.element() as HTMLElement).focus({ preventScroll: true })
  await userEvent.keyboard('漏水')
  const bar = document.querySelector('.save-bar')!.getBoundingClientRect()
  await expect.poll(() => answer.element().getBoundingClientRect().bottom).toBeLessThanOrEqual(bar.top)
})
