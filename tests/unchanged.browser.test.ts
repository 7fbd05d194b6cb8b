/*
 * Mounts real pages in the browser and lets a demo company inside the same document answer their
 * requests. For each record, the test signs in, reads the record, opens its form, saves it and
 * reads it again. `openCompany` connects both sides: the page's requests and the test's own reads
 * go to the same demo, so the second read sees what the page has saved. `normalized` removes
 * differences in notation before the two reads are compared.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import type { Component } from 'vue'
import { fromQuery } from '../demo/plugin.ts'
import { createDemo } from '../demo/server.ts'
import { login } from '../src/api/endpoints/login'
import type { FieldDef, SavedValue } from '../src/api/fields'
import { is } from '../src/api/flags'
import { stored } from '../src/api/stored'
import { signIn } from '../src/features/account/session'
import { mount } from '../src/navigation/mount'
import type { Route } from '../src/navigation/pages'
import { currentPage, replace } from '../src/navigation/stack'
import { type CallDemo, ownFields, savedRecords } from './savedRecords.ts'

/** A record must not change when its form is opened and saved without edits. */

const pages = import.meta.glob<{ default: Component }>('../src/features/*/pages/**/*.vue')
function loadPage(route: string) {
  // The modules load on demand. A route without a page file fails here, as there is nothing to
  // take apart.
  const [, load] = Object.entries(pages).find(([file]) => file.endsWith(`/${route}.vue`))!
  return load()
}

const isField = (value: unknown): value is FieldDef => typeof value === 'object' && !!value && 'defType' in value

/** Adds the company's own fields to all forms in a reply. Forms show all fields, or only the required ones. */
function withOwnFields(value: unknown, showsAll: boolean): unknown {
  if (typeof value !== 'object' || !value) return value
  if (!Array.isArray(value))
    return Object.fromEntries(Object.entries(value).map(([name, one]) => [name, withOwnFields(one, showsAll)]))
  // A list counts as a form once one entry is a field. Other lists are searched entry by entry, so
  // an empty list stays empty and gets no fields.
  if (!value.some(isField)) return value.map(one => withOwnFields(one, showsAll))
  return [...value, ...ownFields].map(field => ({ ...field, display: showsAll || is(field.is_require, 1) ? 1 : 0 }))
}

/** The time of the app's last request. */
let lastRequest = 0

/** Lets a new demo company answer the app. `onSave` gets the result of the save. */
function openCompany(showsAll: boolean, saves: string, onSave: (answer: string) => void): CallDemo {
  // A new demo for each case, so no case sees what another one saved.
  const { answer } = createDemo()
  vi.stubGlobal('fetch', async (address: string, { method, headers, body }: RequestInit) => {
    lastRequest = performance.now()
    const url = new URL(address, location.href)
    const path = url.pathname.slice(1)
    const params = method === 'GET' ? fromQuery(url.searchParams) : JSON.parse(String(body))
    const token = (headers as Record<string, string>)['XX-Token'] ?? ''
    const { data, ...reply } = answer({ path, params, token })
    // The answer to the save is not searched for forms, only judged: code 1 means saved, otherwise
    // the message is passed on and appears in the failed test.
    if (path !== saves) return Response.json({ ...reply, data: withOwnFields(data, showsAll) })
    onSave(reply.code === 1 ? 'saved' : reply.msg)
    // Reports a failure, so that the page stays open.
    return Response.json({ code: 0, msg: '收到', data: null })
  })
  // The token is read at each call, so somebody must be signed in before the record is filled or
  // read.
  return (path, params) => {
    const { code, msg, data } = answer({ path, params: { ...params }, token: stored.user_token! })
    if (code !== 1) throw new Error(`${path}: ${msg}`)
    return data
  }
}

/** Checks often, since most things appear immediately. */
const until = <Value>(found: () => Value) => vi.waitFor(found, { timeout: 10_000, interval: 5 })

async function tap(text: string) {
  const controls = () => [...document.querySelectorAll<HTMLElement>('button, [role=tab]')]
  const control = await until(() => {
    // Searches again at each attempt, as the button may appear late. The last match wins, so a
    // button further down the document is preferred to an earlier one of the same name.
    const found = controls().findLast(({ textContent }) => textContent?.trim() === text)
    if (!found) throw new Error(`No button or tab is called ${text}`)
    return found
  })
  control.click()
}

/** Values that any save or read may change. */
const ignored = ['uuid', 'hits', 'merchant_group_names', 'receipt_time']

/** Makes records comparable: numbers and lists may be texts, and empty values may be missing. */
function normalized(value: unknown): unknown {
  if (value === '' || value === null || value === undefined) return undefined
  if (String(value).startsWith('0000-00-00')) return undefined
  if (typeof value !== 'object') return String(value)
  if (!Array.isArray(value)) {
    // An id of 0 means that nothing is chosen, so { depart_id: 0 } equals {}. Other zeros remain
    // as '0'.
    const isNothing = (name: string, one: unknown) => ignored.includes(name) || (name.endsWith('_id') && is(one, 0))
    const entries = Object.entries(value).map(([name, one]) => [
      name,
      isNothing(name, one) ? undefined : normalized(one),
    ])
    return Object.fromEntries(entries.filter(([, one]) => one !== undefined))
  }
  if (!value.length) return undefined
  // The first entry decides for the whole list. [1, 2] becomes '1,2', just like the text '1,2'.
  if (typeof value[0] !== 'object') return value.join()
  const nameOf = ({ fieldName, field }: SavedValue) => fieldName ?? field
  if (!nameOf(value[0])) return value.map(normalized)
  // Saved fields become an object by name, so their order doesn't count. The value is the first of
  // the three keys that isn't null or missing.
  return normalized(Object.fromEntries(value.map(one => [nameOf(one), one.answer ?? one.field_value ?? one.field_val])))
}

// Loading the pages one after the other takes much longer.
beforeAll(() => Promise.all(savedRecords.map(({ form }) => loadPage(form.split('?')[0]!))))

const cases = savedRecords.flatMap(record => [
  { record, showsAll: true, form: record.form, shows: 'all' },
  { record, showsAll: false, form: record.form, shows: 'required' },
])

test.for(cases)('$form with $shows fields', async ({ record, showsAll }) => {
  const { as = 'admin', form, saves, taps = ['保存'], read, fill } = record
  const onSave = vi.fn()
  const call = openCompany(showsAll, saves, onSave)
  // The login is itself answered by the stubbed `fetch`, so the company must be open by now.
  signIn((await login({ username: as, password: 'demo1234' })).data)
  await until(() => expect(stored.using).toBeDefined())
  fill?.(call)
  // Read after `fill`, which may still change the record, and before the page is opened.
  const before = normalized(read(call))

  const [route, query] = form.split('?')
  // The route is set before mounting, because the page gets its query from the current one.
  await replace(route as Route, Object.fromEntries(new URLSearchParams(query)))
  const { default: page } = await loadPage(route!)
  const { container } = mount(page, currentPage.value!.query)
  // The form counts as loaded when no placeholder is left and no request has started for 20 ms.
  // Saving earlier could send a form that is only partly filled.
  await until(() => {
    expect(container.querySelector('.van-loading, .van-skeleton')).toBeNull()
    expect(performance.now() - lastRequest).toBeGreaterThan(20)
  })
  for (const text of taps) await tap(text)
  const toast = () => document.querySelector('.van-toast')?.textContent
  // If the save is never sent, the toast's text becomes the failure message, which tells for
  // instance what the form objected to.
  await until(() => expect(onSave, toast() ?? '').toHaveBeenCalled())
  expect(onSave).toHaveBeenCalledWith('saved')
  expect(normalized(read(call))).toEqual(before)
})
