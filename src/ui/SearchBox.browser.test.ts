import type {} from '@vitest/browser-playwright'
import { cdp, page } from 'vitest/browser'
import { expect, test } from 'vitest'
import { mount } from '@/navigation/mount'
import SearchBox from './SearchBox.vue'

test('the hint makes room for what an input method has not finished yet', async () => {
  const { place } = mount(SearchBox, { placeholder: '请输入单号/联系人' })
  const hint = place.querySelector('p')!
  await page.getByRole('searchbox').click()
  expect(getComputedStyle(hint).display).not.toBe('none')
  await cdp().send('Input.imeSetComposition', { text: "kong'tiao", selectionStart: 9, selectionEnd: 9 })
  expect(getComputedStyle(hint).display).toBe('none')
})
