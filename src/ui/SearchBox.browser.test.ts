/*
 * Types texts into the search box, confirms each with Enter and compares what the box emits.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, test } from 'vitest'
import { mount } from '@/navigation/mount'
import SearchBox from './SearchBox.vue'

test('phone numbers are searched without gaps, other text as typed', async () => {
  const wanted: string[] = []
  mount(SearchBox, { placeholder: '请输入手机号', 'onUpdate:modelValue': (text: string) => wanted.push(text) })
  // Invisible direction marks surround the second number and must go as well. The last text is no
  // phone number and keeps its spaces.
  for (const text of ['136 0221 9087', '\u202D139 2288 1044\u202C', '空调 2 号']) {
    await page.getByRole('searchbox').fill(text)
    await userEvent.keyboard('{Enter}')
  }
  expect(wanted).toEqual(['13602219087', '13922881044', '空调 2 号'])
})
