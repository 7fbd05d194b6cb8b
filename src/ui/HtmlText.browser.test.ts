/*
 * Shows HTML from outside the app in the component, and checks what is left of it and where its
 * links lead.
 */
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import { mount } from '@/navigation/mount'
import { openLink } from '@/platform/links'
import HtmlText from './HtmlText.vue'

// Without a factory, Vitest replaces the exports with spies, so no link really opens.
vi.mock('@/platform/links')

const show = (html: string) => mount({ render: () => h(HtmlText, { html }) }).container

test('scripts and forms are removed, text and styles stay', () => {
  const { innerHTML } = show(
    '<h2 style="color: red">标题</h2><img src="x" onerror="alert(1)"><script>alert(1)</scr' +
      'ipt><a href="javascript:alert(1)">a</a><style>*{display:none}</style><form action="/x"><input></form>',
  )
  expect(innerHTML).toContain('<h2 style="color: red">标题</h2><img src="x">')
  expect(innerHTML).not.toMatch(/alert|<style|<form|<input/)
})

test('links open outside the app, and internal ones do nothing', () => {
  const before = location.href
  const container = show('<a href="https://example.com/a"><b>out</b></a><a href="#/pages/user/set">in</a>')
  // The click lands on the bold text inside the link, so the component has to find the link around
  // it.
  container.querySelector('b')!.click()
  expect(openLink).toHaveBeenCalledExactlyOnceWith('https://example.com/a')
  container.querySelectorAll('a')[1]!.click()
  // Still the one call from before: the internal link added none.
  expect(openLink).toHaveBeenCalledOnce()
  expect(location.href).toBe(before)
})
