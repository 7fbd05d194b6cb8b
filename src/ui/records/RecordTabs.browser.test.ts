/*
 * Mounts three tabs in a real browser and sends them made-up touch events, checking after each
 * step which panel's text is visible.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, test } from 'vitest'
import { h, ref } from 'vue'
import { mount } from '@/navigation/mount'
import RecordTabs from './RecordTabs.vue'

test('swiping changes the panel, up to the first and last', async () => {
  const key = ref('')
  const tabs = ['订单信息', '订单流程', '维修记录'].map(name => ({
    key: name,
    name,
    panel: { render: () => h('p', { style: 'height: 300px' }, `${name}的内容`) },
  }))
  mount({
    render: () =>
      h(RecordTabs, { tabs, given: {}, modelValue: key.value, 'onUpdate:modelValue': to => (key.value = to) }),
  })
  const shows = (name: string) => expect.element(page.getByText(`${name}的内容`)).toBeVisible()

  function swipe(distance: number) {
    // Looked up anew for each swipe, since the panel under the finger changes.
    const target = page.getByText('的内容').element()
    const finger = (clientX: number) => new Touch({ identifier: 1, target, clientX, clientY: 200 })
    const tell = (type: string, ...touches: Touch[]) =>
      target.dispatchEvent(new TouchEvent(type, { touches, bubbles: true, cancelable: true }))
    tell('touchstart', finger(200))
    tell('touchmove', finger(200 + distance / 2))
    tell('touchmove', finger(200 + distance))
    // The list of touches is empty, as the finger has left the screen by now.
    tell('touchend')
  }
  await shows('订单信息')
  swipe(-120)
  await shows('订单流程')
  // 30 pixels are too few to change the panel, while 120 are enough.
  swipe(-30)
  await shows('订单流程')
  swipe(-120)
  // One swipe more than there are panels to the right.
  swipe(-120)
  await shows('维修记录')
  swipe(120)
  await shows('订单流程')
  await userEvent.click(page.getByRole('tab', { name: '订单信息' }))
  swipe(120)
  await shows('订单信息')
  // However far the user swipes, the first panel is the end.
  swipe(400)
  await shows('订单信息')
})
