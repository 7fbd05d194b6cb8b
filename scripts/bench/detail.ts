/*
 * Times three taps on an order's page, in the app and in a hand-written copy: opening it, changing
 * the tab, and opening it again. Each run gets a fresh page, slowed down only after it has loaded.
 */
import type { BrowserContext } from 'playwright'
import { compare, openPage, slowDown, timeUntil } from './bench.ts'
import { signIn } from './orders.ts'

const subjects = {
  app: {
    path: '#/pages/order/index',
    card: '.order',
    ready: '.panel .item',
    tab: '[role=tab]:nth-child(2)',
    panel: '.panel ol li',
    close: () => history.back(),
  },
  bare: {
    path: 'bare/detail',
    card: '#open',
    ready: 'footer',
    tab: 'nav button:nth-child(2)',
    panel: 'ol li',
    close: () => document.querySelector('main')!.replaceChildren(),
  },
}

/** Measures an order's page, which engineers open all day. */
export async function benchDetail(context: BrowserContext, base: string) {
  await signIn(context, base)
  return compare(7, subjects, async ({ path, card, ready, tab, panel, close }) => {
    const page = await openPage(context, base + path)
    await slowDown(page)
    const first = await timeUntil(page, card, ready)
    const next = await timeUntil(page, tab, panel)
    // Runs in the browser. The content must be out of sight before the second tap, or `timeUntil`
    // would find `ready` at its first frame; the pause gives `history.back()` time to take effect.
    await page.evaluate(close)
    await page.waitForTimeout(1000)
    const again = await timeUntil(page, card, ready)
    await page.close()
    return {
      'order: ms from a tap on the first card to its content': first,
      'order: ms from a tap on a tab to its content': next,
      'order: ms from a second tap on the card': again,
    }
  })
}
