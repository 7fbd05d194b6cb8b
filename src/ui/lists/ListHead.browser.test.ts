/*
 * Checks in a browser, with real layout, that a list header stays on top of the cards that scroll
 * beneath it.
 */
import { expect, test } from 'vitest'
import { h } from 'vue'
import { mount } from '@/navigation/mount'
import ListHead from './ListHead.vue'
import RowCard from './RowCard.vue'

test('a tap on a list header never hits a button of a card below', () => {
  const actions = () => h('button', { style: 'width: 100%; height: 200px' }, '停用')
  const { container } = mount({
    render: () => [h(ListHead, () => h('p', { style: 'height: 60px' }, '排序')), h(RowCard, {}, { actions })],
  })
  container.style.cssText = 'height: 120px; overflow: auto'
  container.scrollTop = 100
  const { left, top } = container.getBoundingClientRect()
  // The middle of the 60 px header, where the button would be without it.
  expect(document.elementFromPoint(left + 60, top + 30)?.textContent).toBe('排序')
})
