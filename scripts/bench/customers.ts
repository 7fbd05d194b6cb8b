/*
 * Compares the app's customer list with a hand-written one: both sides name the same endpoint and
 * differ in how the list is opened and scrolled. The context is signed in before `benchList` runs.
 */
import type { BrowserContext } from 'playwright'
import type { Sides } from './bench.ts'
import { benchList, type List } from './lists.ts'
import { signIn } from './orders.ts'

const endpoint = 'repair_customer/index'
const pages: Sides<List> = {
  app: {
    endpoint,
    path: '#/pages/application/index',
    opener: '#/pages/application/customer/list',
    card: 'article',
    scroller: '.scroll',
  },
  bare: { endpoint, path: 'bare/customers', opener: '#open', card: 'article', scroller: '#list' },
}

export async function benchCustomers(context: BrowserContext, base: string) {
  await signIn(context, base)
  return benchList('customers', pages, context, base)
}
