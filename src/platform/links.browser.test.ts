/*
 * Checks that `openLink` doesn't click a script address, even with a leading space and mixed case,
 * but clicks a web address once.
 */
import { expect, test, vi } from 'vitest'
import { openLink } from './links'

test('script addresses are not opened', () => {
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {})
  openLink(' JavaScript:alert(1)')
  expect(click).not.toHaveBeenCalled()
  openLink('https://files.example.com/a.pdf')
  expect(click).toHaveBeenCalledOnce()
})
