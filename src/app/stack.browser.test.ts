/*
 * Runs the page stack against a real browser history. Calls to `open` are not awaited, as their
 * promises resolve only once the page closes; the tests wait for `currentPage` instead.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { back, currentPage, open, openPages, relaunch, replace, startStack } from './stack'

startStack()
beforeEach(() => relaunch('pages/index/index'))

const routes = () => openPages.value.map(page => page.route)

test('pages lie on each other, keep their state and hand back what was asked for', async () => {
  const closed = vi.fn()
  void open('pages/order/order_detail', { order_id: 5 })
  // The query is read back from the address, so the number 5 arrives as text.
  await vi.waitFor(() => expect(currentPage.value?.query).toEqual({ order_id: '5' }))
  const detail = currentPage.value
  void open('pages/order/order_sign').then(closed)
  await vi.waitFor(() => expect(currentPage.value?.route).toBe('pages/order/order_sign'))
  currentPage.value!.result.sign_url = 'https://files/1.png'
  await back()
  expect(currentPage.value).toBe(detail)
  await vi.waitFor(() => expect(closed).toHaveBeenCalledExactlyOnceWith({ sign_url: 'https://files/1.png' }))
})

test('a switch to a tab closes what lies on the tabs, and the tabs live on', async () => {
  const home = currentPage.value
  void open('pages/order/order_detail')
  void open('pages/order/visit')
  // The three calls queue up: depth grows to 2, then the tab goes back 2 steps and takes the place
  // of the home entry.
  void open('pages/order/index')
  await vi.waitFor(() => expect(currentPage.value?.route).toBe('pages/order/index'))
  expect(routes()).toEqual(['pages/index/index', 'pages/order/index'])
  void open('pages/index/index')
  await vi.waitFor(() => expect(currentPage.value).toBe(home))
})

test('back by several pages, and from a page that was opened by its address', async () => {
  void open('pages/order/visit')
  void open('pages/order/order_detail')
  // Capped at the depth, 2, so history never leaves the app.
  await back(5)
  expect(routes()).toEqual(['pages/index/index'])
  // Replacing the home tab leaves this page at depth 0, so `back` has nowhere to go and puts home
  // there.
  await replace('pages/user/set')
  await back()
  expect(currentPage.value?.route).toBe('pages/index/index')
})
