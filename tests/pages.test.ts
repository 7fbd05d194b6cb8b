import type { BrowserContext, Page, Response } from 'playwright'
import { test, vi } from 'vitest'
import { createDemo } from '../demo/server.ts'
import { findPages } from '../scripts/components.js'
import { signIn, useDemo } from './app.ts'
import { changeData } from './replies.ts'

/**
 * Every page must open with the demo company, show something, and cause no errors and no refused requests. It must not
 * fail either if rows lack their names and nested values.
 */

const { address, device } = useDemo()

type User = 'admin' | 'wang'

/** Only engineers have settlements. */
const userOf = (route: string): User => (/\/settle\//.test(route) ? 'wang' : 'admin')

/** Values for queries. Other required values are 1; if the server refuses that `id`, the test takes one from a list. */
const samples: Record<string, (user: User) => string | undefined> = {
  article_id: () => '1',
  row: () => '{}',
  order_id: user => firstIn('api/repair_app/order/order_list', user),
  user_id: () => '3',
  equip_id: user => firstIn('api/government/equipment/index', user),
}

const demo = createDemo()

/** Returns the data of the demo company's reply. */
function answerTo(path: string, username: User, params = {}): unknown {
  const [token = ''] = [...demo.world.logins].find(([, member]) => member.username === username) ?? []
  const login = { path: 'api/repair_app/login/login', params: { username, password: 'demo1234' }, token: '' }
  if (!token) return demo.answer(login).code === 1 ? answerTo(path, username, params) : undefined
  return demo.answer({ path, params, token }).data
}

/** Queries for pages that only some records can open. */
const exact: Record<string, () => Record<string, string>> = {
  'pages/application/spare/spare_examine/spare_examine'() {
    const { list } = answerTo('api/repair/spare/spare_inout_alllist', 'admin', { pageSize: 99 }) as {
      list: { id: number }[]
    }
    const documents = list.map(({ id }) => answerTo('api/repair/spare/spare_inout_detail', 'admin', { id }))
    const { id, task_id } = (documents as { id: number; task_id: number }[]).find(one => one.task_id > 0)!
    return { id: String(id), task_id: String(task_id) }
  },
}

function firstIn(list: string, username: User, more = {}): string | undefined {
  const data = answerTo(list, username, { page: 1, pageSize: 10, ...more }) ?? {}
  const { list: rows = data } = data as { list?: unknown }
  return Array.isArray(rows) && rows[0] ? String((rows[0] as { id: number }).id) : undefined
}

/** Finds an id for an endpoint in a list with a similar path. Some lists need a customer. */
function findId(endpoint: string, user: User) {
  const family = endpoint.slice(0, endpoint.lastIndexOf('/') + 1)
  const lists = demo.endpoints.filter(path => path.startsWith(family) && /(list|index)$/.test(path))
  const ofCustomer = { custome_id: 1, customer_id: 1 }
  return lists.map(list => firstIn(list, user) ?? firstIn(list, user, ofCustomer)).find(id => id)
}

const NAME = /^(?!field_)(.*_)?name$/

/** Removes the names and nested values of rows, since the server may leave them out: a deleted spare part, photos. */
function withGaps(value: unknown, inRow = false): unknown {
  if (!value || typeof value !== 'object') return value
  if (Array.isArray(value)) return value.map(one => withGaps(one, true))
  const entries = Object.entries(value)
  return Object.fromEntries(
    entries.map(([name, one]) => [name, inRow && (typeof one === 'object' || NAME.test(name)) ? null : withGaps(one)]),
  )
}
const replyWithGaps = changeData(data => withGaps(data))

/** A browser tab with a signed-in user. */
class Tab {
  /** Errors in the console, and requests that the server refused. */
  errors: string[] = []
  refusals: { path: string; msg: string }[] = []
  private running = 0
  private last = 0

  constructor(private readonly page: Page) {
    page.on('console', message => message.type() === 'error' && this.errors.push(message.text()))
    page.on('pageerror', error => this.errors.push(error.message))
    page.on('request', () => this.count(1))
    page.on('requestfailed', () => this.count(-1))
    page.on('requestfinished', async request => {
      if (request.url().includes('/api/')) await this.read((await request.response())!)
      this.count(-1)
    })
  }

  private count(change: number) {
    this.running += change
    this.last = Date.now()
  }

  private async read(response: Response) {
    const reply = (await response.json().catch(() => ({ code: 1 }))) as { code: number; msg: string }
    if (reply.code === 0) this.refusals.push({ path: new URL(response.url()).pathname.slice(1), msg: reply.msg })
  }

  /** Opens a page whose rows lack names and nested values. Returns its HTML, with placeholders and labels. */
  async openWithGaps(route: string, query: Record<string, string>) {
    await this.page.route('**/api/**', replyWithGaps)
    await this.open(route, query)
    // Some pages send more requests a moment later.
    await this.page.unrouteAll({ behavior: 'wait' })
    return this.page.locator('.frame:visible > .scroll').innerHTML()
  }

  async open(route: string, query: Record<string, string>) {
    await this.page.goto('about:blank')
    Object.assign(this, { errors: [], refusals: [], running: 0 })
    await this.page.goto(`/#/${route}?${new URLSearchParams(query)}`)
    const content = this.page.locator('.frame:visible > .scroll')
    const complete = async () => {
      if (this.running > 0 || Date.now() - this.last < 150) throw new Error('The page is still loading')
      const full = (await content.innerText()).trim() || (await content.locator('canvas, img, input, textarea').count())
      if (!full) throw new Error('The page is blank')
    }
    await vi.waitFor(complete, { timeout: 15_000, interval: 40 })
  }
}

async function signedIn(user: User) {
  const context = await device({ baseURL: address() })
  const page = await context.newPage()
  await page.goto('/')
  await signIn(page, user)
  await page.locator('nav').waitFor()
  await page.close()
  return context
}
const contexts: Partial<Record<User, Promise<BrowserContext>>> = {}

/** Free browser tabs: each test takes one and returns it. */
const free: Record<User, Tab[]> = { admin: [], wang: [] }

test.concurrent.for(findPages())('$route', async ({ route, names }, { expect }) => {
  const user = userOf(route)
  const context = await (contexts[user] ??= signedIn(user))
  const tab = free[user].pop() ?? new Tab(await context.newPage())
  const query = exact[route]?.() ?? {}
  for (const name of exact[route] ? [] : names) {
    const known = name.replace('?', '')
    const sample = samples[known]?.(user) ?? (name === known ? '1' : undefined)
    if (sample) query[known] = sample
  }
  await tab.open(route, query)
  const id = tab.refusals[0] && 'id' in query && findId(tab.refusals[0].path, user)
  if (id) await tab.open(route, { ...query, id })
  expect({ errors: tab.errors, refusals: tab.refusals }).toEqual({ errors: [], refusals: [] })
  const shown = await tab.openWithGaps(route, id ? { ...query, id } : query)
  expect(tab.errors).toEqual([])
  expect(shown.match(/.{0,40}undefined.{0,9}/g)).toBeNull()
  free[user].push(tab)
})
