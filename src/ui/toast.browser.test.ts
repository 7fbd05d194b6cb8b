/*
 * Checks in a browser that a loading toast disappears once its promise settles, unless another
 * message has replaced it.
 */
import { expect, test } from 'vitest'
import { showToast as showPlainToast } from 'vant'
import { page } from 'vitest/browser'
import { showToast, withLoadingToast } from './toast'

test('the loading toast closes when done, but other messages stay', async () => {
  let finish = () => {}
  const work = new Promise<void>(resolve => (finish = resolve))
  void withLoadingToast('查询中', work)
  await expect.element(page.getByText('查询中')).toBeVisible()
  finish()
  await expect.element(page.getByText('查询中')).not.toBeVisible()

  // Modules of `platform/` use Vant's own function.
  for (const show of [showToast, showPlainToast]) {
    await withLoadingToast(
      '查询中',
      Promise.resolve().then(() => show('没有权限')),
    )
    // Long enough for a wrongly closed message to disappear, yet well within the 1500 ms that
    // `showToast` displays it.
    await new Promise(passed => setTimeout(passed, 500))
    await expect.element(page.getByText('没有权限')).toBeVisible()
  }
})
