/*
 * Runs the page stack against the browser's real history and address, so the checks cover both the
 * open pages and what the address bar holds. The promise of `open` for a page above the tabs
 * resolves only when that page closes, so such calls are started with `void`. Navigation is
 * queued: a test either polls until a page is current, or awaits a later step, which runs after
 * the queued ones. The stack starts once, and every test begins on a fresh home tab.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import type { OrderItem } from '@/api/endpoints/order'
import { confirm } from '@/platform/confirm'
import { mount } from './mount'
import { back, currentPage, leave, open, openPages, relaunch, replace, startStack } from './stack'

// Started once for all tests, since each call would add another `popstate` listener.
await startStack()
beforeEach(() => relaunch('pages/index/index'))

const routes = () => openPages.value.map(page => page.route)
const order = { order_id: 5 }
const shows = (route: string) => vi.waitFor(() => expect(currentPage.value?.route).toBe(route))

test('pages are stacked, keep their state and return their results', async () => {
  const closed = vi.fn()
  void open('pages/order/order_detail', { order_id: 5 })
  // The number 5 comes back as '5', since the page takes its query from the address.
  await vi.waitFor(() => expect(currentPage.value?.query).toEqual({ order_id: '5' }))
  const detail = currentPage.value
  void open('pages/order/order_sign').then(closed)
  await shows('pages/order/order_sign')
  // Closing hands over whatever `result` holds at that moment, so it is set before `back`.
  currentPage.value!.result = { sign_url: 'https://files/1.png' }
  await back()
  // `toBe` compares the object itself: the page was found again by its id, not made anew.
  expect(currentPage.value).toBe(detail)
  await vi.waitFor(() => expect(closed).toHaveBeenCalledExactlyOnceWith({ sign_url: 'https://files/1.png' }))
})

test('switching to a tab closes the pages above, and tabs stay alive', async () => {
  const home = currentPage.value
  void open('pages/order/order_detail', order)
  void open('pages/user/set')
  void open('pages/order/index')
  await shows('pages/order/index')
  // The tab replaces the entry at depth 0, so the pages at depths 1 and 2 close, while the home
  // tab is spared as a tab.
  expect(routes()).toEqual(['pages/index/index', 'pages/order/index'])
  await open('pages/index/index', { from: 'orders' })
  expect(currentPage.value).toBe(home)
  expect(home!.query).toEqual({ from: 'orders' })

  // Unlike a switch of tabs, this empties `openPages` first, so no living home tab is found and a
  // new one is made.
  await relaunch('pages/index/index')
  expect(routes()).toEqual(['pages/index/index'])
  expect(currentPage.value).not.toBe(home)
})

test('going back works over several pages, and from a page opened by its address', async () => {
  void open('pages/user/set')
  void open('pages/order/order_detail', order)
  // Limited to the depth of 2, so asking for too many steps ends on the first page.
  await back(5)
  expect(routes()).toEqual(['pages/index/index'])
  // Now a page that is no tab sits at depth 0, as after a start from its address. With nothing to
  // go back to, `back` puts the home tab in its place.
  await replace('pages/user/set')
  await back()
  expect(currentPage.value?.route).toBe('pages/index/index')
})

test('only the opener of a replaced page gets the result of the new one', async () => {
  const heard: string[] = []
  void open('pages/order/order_detail', order).then(() => heard.push('home'))
  void open('pages/order/sign', order).then(() => heard.push('detail'))
  // The callback moves to the new page and the old one gets an empty one, so closing the old page
  // reports nothing.
  await replace('pages/order/order_record', order)
  expect(heard).toEqual([])
  await back()
  await vi.waitFor(() => expect(heard).toEqual(['detail']))

  void open('pages/order/sign', order).then(() => heard.push('closed page'))
  // Two pages close at once, and only the lower one reports. The promise for the upper one stays
  // pending, since its opener has closed, too.
  await back(2)
  await vi.waitFor(() => expect(heard).toEqual(['detail', 'home']))
})

test('a double tap opens one page, and a failure does not stop the next step', async () => {
  void open('pages/order/order_detail', order)
  // Within 500 ms and with the same address, the second call resolves at once with an empty
  // result, though the page stays open.
  expect(await open('pages/order/order_detail', order)).toEqual({})
  expect(routes()).toHaveLength(2)

  // Only the next call fails. The error must reach the caller of `open`, while the queue goes on
  // to the same page when it is asked for again.
  vi.spyOn(history, 'pushState').mockImplementationOnce(() => {
    throw new DOMException('', 'SecurityError')
  })
  await expect(open('pages/user/set')).rejects.toThrow()
  void open('pages/user/set')
  await shows('pages/user/set')
})

test('typed addresses open on top, unknown ones lead home', async () => {
  void open('pages/order/order_detail', order)
  await shows('pages/order/order_detail')
  const detail = currentPage.value
  // A changed hash fires `popstate` while the app isn't moving through the history itself, so it
  // is handled like a move by the user.
  location.hash = '#/pages/user/set?a=%E4%B8%AD'
  await vi.waitFor(() => expect(currentPage.value?.query).toEqual({ a: '中' }))
  await back()
  expect(currentPage.value).toBe(detail)
  location.hash = '#/no/such/page'
  await shows('pages/index/index')
  expect(location.hash).toBe('#/pages/index/index')
})

test('a page that only returns a result is bound to its opener, others are not', async () => {
  // The order given here doesn't bind the page, because its settings say that it can load what it
  // was given.
  void open('pages/order/order_detail', order, { order: {} as OrderItem })
  await shows('pages/order/order_detail')
  expect(history.state.bound).toBeFalsy()
  void open('pages/order/order_reback', order)
  await shows('pages/order/order_reback')
  expect(history.state.bound).toBeFalsy()
  void open('pages/order/order_sign')
  await shows('pages/order/order_sign')
  expect(history.state.bound).toBe(true)
  // A page above it is bound, too: going back would lead to a page without its opener.
  void open('pages/order/order_detail', { order_id: 6 })
  await vi.waitFor(() => expect(currentPage.value?.query.order_id).toBe('6'))
  expect(history.state.bound).toBe(true)
})

test('overlays close when the login ends or the tab changes', async () => {
  // Not awaited yet: the promise settles only when something answers or closes the dialog.
  const asked = confirm('确定要删除吗')
  await relaunch('pages/login/login')
  expect(await asked).toBe(false)
  void open('pages/order/order_detail', order)
  await shows('pages/order/order_detail')
  const again = confirm('确定要删除吗')
  await open('pages/order/index')
  expect(await again).toBe(false)
})

test('back closes an overlay on the first page after a single tap', async () => {
  // The first click adds the entry at depth -1. Going back from depth 0 then counts as 0 - (-1) =
  // 1 step, which closes the overlay, and the app moves one step forward again.
  document.body.click()
  const asked = confirm('确定要删除吗')
  history.back()
  expect(await asked).toBe(false)
  expect(currentPage.value?.route).toBe('pages/index/index')
})

test('a finished page closes when it is visible again, and no other page does', async () => {
  const home = currentPage.value
  void open('pages/order/order_reback', order)
  await shows('pages/order/order_reback')
  const form = currentPage.value!
  void open('pages/order/order_sign')
  await shows('pages/order/order_sign')
  const left = leave(form)
  // Gives a wrong `leave` time to close the page on top before the check.
  await new Promise(passed => setTimeout(passed, 100))
  await shows('pages/order/order_sign')
  // Uncovers the form, which lets the waiting `leave` close it as well.
  await back()
  await left
  expect(currentPage.value).toBe(home)

  void open('pages/user/set')
  await shows('pages/user/set')
  // The form is no longer among the open pages, so nothing may happen to the current one.
  await leave(form)
  await shows('pages/user/set')
})

test('a tap counts even if it began while "back" was ignored', async () => {
  const tapped = vi.fn()
  void open('pages/user/set')
  await shows('pages/user/set')
  // Faked before `leave`, so that a timer started there can be moved on by hand.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  await leave(currentPage.value!)
  // Moves the clock by the 600 ms of `LATE_TAP` between press and click, so that the press falls
  // into the ignored time and the click after it.
  const onPointerdown = () => vi.advanceTimersByTime(600)
  mount({ render: () => h('button', { onPointerdown, onClick: tapped }, '上传') })
  await page.getByRole('button', { name: '上传' }).click()
  vi.useRealTimers()
  expect(tapped).toHaveBeenCalledOnce()
})

test('a double tap on back closes one page', async () => {
  void open('pages/order/order_detail', order)
  await shows('pages/order/order_detail')
  void open('pages/order/order_reback', order)
  await shows('pages/order/order_reback')
  // Both calls see the same current page before the queue moves, so the second finds it in
  // `closing` and returns.
  await Promise.all([back(), back()])
  await shows('pages/order/order_detail')
})
