import type { Component } from 'vue'
import Login from '@/features/account/pages/login/login.vue'
import { pages, type PageSettings } from '@/navigation/pages'

/** Pages begin with a small letter, except `Padd`; components beside them begin with a capital. */
const files = {
  ...import.meta.glob<{ default: Component }>([
    '../features/*/pages/**/*.vue',
    '!../features/*/pages/**/[A-Z]*.vue',
    '!../features/account/pages/login/login.vue',
  ]),
  ...import.meta.glob<{ default: Component }>('../features/*/pages/application/xunjian/Padd.vue'),
}
const routes = new Map(Object.entries(files).map(([file, load]) => [file.replace(/^.*?(?=pages\/)|\.vue$/g, ''), load]))

/** The loaded pages, which open at once. The login page is always included, as a new phone starts there. */
export const loadedPages = new Map<string, Component>([['pages/login/login', Login]])

export async function loadPage(route: string) {
  const load = routes.get(route)
  if (!load) throw new Error(`No file draws ${route}`)
  const { default: component } = await load()
  loadedPages.set(route, component)
  return component
}

const whenIdle = globalThis.requestIdleCallback ?? setTimeout

/** Prefetches the tabs and the most used pages while the app is idle, so that they open at once. */
export function prefetchPages() {
  const missing = Object.entries<PageSettings>(pages).filter(
    ([route, { tab, prefetch }]) => (tab || prefetch) && !loadedPages.has(route),
  )
  if (missing.length) whenIdle(() => Promise.allSettled(missing.map(([route]) => loadPage(route))))
}
