/*
 * Mounts the real calendar in a browser against a fake order list, and checks that it asks again
 * when the app returns. The customer's name and the clock change while appVisible is false, so new
 * text on the screen can only come from a new request.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { nextTick } from 'vue'
import { type CalendarDay, type CalendarSlot, get_calendar_order_list } from '@/api/endpoints/home'
import { mount } from '@/navigation/mount'
import { appVisible } from '@/platform/system'
import calendar from './calendar.vue'

vi.mock('@/api/endpoints/home', async load => ({
  ...(await load<object>()),
  get_calendar_order_list: vi.fn(),
  update_user_guide: async () => ({ code: 1, msg: '', data: null }),
}))

/** Sends the app to the background while something changes. */
async function changeInBackground(change: () => void) {
  appVisible.value = false
  // Vue batches watchers: without this tick, false and true would cancel out and a watcher would
  // see no change.
  await nextTick()
  change()
  appVisible.value = true
}

test('appointments reload when the app returns, and a new day shows its own', async () => {
  // The mock reads this variable on each call, so a later assignment changes the next reply.
  let customer = '锦绣商场'
  vi.mocked(get_calendar_order_list).mockImplementation(async (asked: { date?: string; month?: string }) => {
    const { date, month } = asked
    // The asked date is part of the name, so the visible text proves which day was requested.
    const order = { order_id: 1, custome_name: `${customer} ${date}`, repair_man_name: '', status: 2, yjsm_time: '' }
    const slots = [{ time: '09:00', order_list: [order] }] as CalendarSlot[]
    const days = [{ date: `${month}-01`, order_list: [{ ...order, custome_name: customer }] }] as CalendarDay[]
    return { code: 1, msg: '', data: { calendar_list: date ? slots : days } }
  })
  // Only Date is faked; the polling of expect.element still needs real timers. Months count from
  // 0, so this is 2026-01-14 at 22:00.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 0, 14, 22) })
  mount(calendar)
  await userEvent.click(page.getByRole('button', { name: '我知道了' }))
  await expect.element(page.getByText('锦绣商场 2026-01-14')).toBeVisible()
  await changeInBackground(() => (customer = '和平医院'))
  await expect.element(page.getByText('和平医院 2026-01-14')).toBeVisible()

  await changeInBackground(() => vi.setSystemTime(new Date(2026, 0, 15, 8)))
  await expect.element(page.getByText('和平医院 2026-01-15')).toBeVisible()
  await userEvent.click(page.getByRole('button', { name: '切换日历' }))
  await expect.element(page.getByRole('button', { name: '2026-01-01' })).toHaveTextContent('和平医院')
  vi.useRealTimers()
})
