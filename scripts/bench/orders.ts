import type { BrowserContext } from 'playwright'
import type { Sides } from './bench.ts'
import { benchList, type List } from './lists.ts'

const endpoint = 'order_list'
const pages: Sides<List> = {
  app: {
    endpoint,
    path: '#/pages/index/index',
    opener: '.tabs button:nth-child(2)',
    card: '.order',
    scroller: '.pane',
  },
  bare: { endpoint, path: 'bare/orders', opener: '#open', card: 'article', scroller: '#list' },
}

/** Measures the order tab, where a dispatcher spends the day. */
export async function benchOrders(context: BrowserContext, base: string) {
  await signIn(context, base)
  return benchList('orders', pages, context, base)
}

/** Signs in without the login page, which has a benchmark of its own. */
export async function signIn(context: BrowserContext, base: string, username = 'diaodu') {
  const reply = await context.request.get(`${base}api/repair_app/login/login?username=${username}&password=demo1234`)
  const { data } = await reply.json()
  const stored = { user_token: data.token, user: data.user, is_login: 'on', device_type: 'web' }
  await context.addInitScript(entries => {
    for (const [key, value] of Object.entries(entries)) localStorage.setItem(key, JSON.stringify(value))
  }, stored)
}
