/*
 * Mounts the calendar in a real browser, drives it with button taps and synthetic touches, and
 * compares the events it sends with an exact list. `show` collects four kinds of events in one
 * array, so the tests check their order as well as their content. The first entry is the month
 * reported on mounting, and tests about later events drop it with `slice(1)`. Days are found by
 * their ISO date, which is the accessible name of their button.
 */
import { page, userEvent } from 'vitest/browser'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { h, reactive } from 'vue'
import { mount } from '@/navigation/mount'
import DayCalendar, { type CalendarInfo } from './DayCalendar.vue'

// With the clock fixed on 30 December 2026, the next month and the current week both reach into
// the new year. Just `Date` is faked, because swipes and polling still need real timers and
// frames.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 30, 8) }))
afterEach(() => void vi.useRealTimers())

/** Mounts a calendar and collects its events. */
function show(given: { dotList?: CalendarInfo[]; initial?: string; withCustomers?: boolean } = {}) {
  const props = reactive(given)
  const events: unknown[][] = []
  // Turns event names into Vue listener props: `changeYM` becomes `onChangeYM`, and `selected_M`
  // becomes `onSelected_M`.
  const listeners = Object.fromEntries(
    ['changeYM', 'selected', 'selected_M', 'huidaoToday'].map(name => [
      `on${name[0]!.toUpperCase()}${name.slice(1)}`,
      (...sent: unknown[]) => events.push([name, ...sent]),
    ]),
  )
  mount({ render: () => h(DayCalendar, { ...props, ...listeners }) })
  return { props, events }
}

const tap = (name: string) => userEvent.click(page.getByRole('button', { name, exact: true }))
const day = (date: string) => page.getByRole('button', { name: date, exact: true })

/** Swipes over the days: to the left if the distance is negative. */
async function swipe(distance: number) {
  const target = document.querySelector('.van-swipe__track')!
  const touch = (type: string, x: number) => {
    // On `touchend` the finger has left the screen, so the list of touches is empty.
    const touches = type === 'touchend' ? [] : [new Touch({ identifier: 1, target, clientX: x, clientY: 200 })]
    target.dispatchEvent(new TouchEvent(type, { touches, bubbles: true, cancelable: true }))
  }
  touch('touchstart', 200)
  touch('touchmove', 200 + distance / 2)
  touch('touchmove', 200 + distance)
  touch('touchend', 200 + distance)
  // Leaves the page one frame to react before the next swipe begins.
  await new Promise(requestAnimationFrame)
}

test('each month shown is reported, including the first one and across the new year', async () => {
  const { events } = show()
  // From December, two swipes reach February, three lead back to November, and the button returns
  // to December. That is today's month, so going back to today adds no further month.
  for (const distance of [-200, -200, 200, 200, 200]) await swipe(distance)
  await tap('下一页')
  await tap('回到今天')
  await vi.waitFor(() => expect(events.at(-1)).toEqual(['huidaoToday']))
  const months = events.filter(([name]) => name === 'changeYM').map(([, month]) => month)
  expect(months).toEqual(
    [
      [2026, 12],
      [2027, 1],
      [2027, 2],
      [2027, 1],
      [2026, 12],
      [2026, 11],
      [2026, 12],
    ].map(([y, m]) => ({ y, m })),
  )
})

test.each(['2026-1-5', '2026-01-05', '2026/1/5', '2026-01-05 09:30:00'])('%s is accepted as a date', async date => {
  const { events } = show({ initial: date, dotList: [{ date }, { date: '2026-02-05' }] })
  expect(events).toEqual([['changeYM', { y: 2026, m: 1 }]])
  await expect.element(day('2026-01-05')).toHaveClass('chosen')
  const marked = [...document.querySelectorAll('.dot')].map(dot => dot.closest('button')!.ariaLabel)
  // February days can stand in January's grid with a dot of their own, so the check is limited to
  // January.
  expect(marked.filter(label => label!.startsWith('2026-01'))).toEqual(['2026-01-05'])
})

test('the week view shows the chosen day and moves by weeks, also into the next month', async () => {
  const { events } = show()
  await tap('只看一周')
  const visibleDays = () =>
    [...document.querySelectorAll('.pager button')].filter(isVisible).map(cell => cell.ariaLabel)
  // 30 December 2026 is a Wednesday, and its week runs from Sunday the 27th to Saturday, 2
  // January.
  await expect
    .poll(visibleDays)
    .toEqual([27, 28, 29, 30, 31].map(date => `2026-12-${date}`).concat('2027-01-01', '2027-01-02'))
  await tap('2027-01-02')
  // The chosen day is reported before the change of month that it causes.
  expect(events.slice(1)).toEqual([
    ['selected', '2027-01-02'],
    ['changeYM', { y: 2027, m: 1 }],
  ])
  await swipe(-200)
  await expect.poll(visibleDays).toContain('2027-01-03')
  await tap('展开整月')
  // A whole month is drawn as six weeks of seven days, including days of its neighbours.
  await expect.poll(visibleDays).toHaveLength(42)
})

/**
 * Cells of neighbouring pages are also in the document. A cell that begins exactly at the pager's
 * right or bottom edge belongs to the next page, hence `<` there.
 */
function isVisible(cell: Element) {
  const pager = document.querySelector('.pager')!.getBoundingClientRect()
  const { left, top } = cell.getBoundingClientRect()
  return left >= pager.left && left < pager.right && top >= pager.top && top < pager.bottom
}

test('with customers, a day shows two of them and the number of orders', async () => {
  const order_list = ['康宁医院', '南沙港湾酒店', '西关文化馆', '云山实验学校', '麓湖颐养院'].map(custome_name => ({
    custome_name,
  }))
  const full = { date: '2026-12-08', order_list }
  const { events } = show({ withCustomers: true, dotList: [full, { date: '2026-12-09' }] })
  // Two of the five names appear, but the count covers all five. A day without `order_list` shows
  // just its number.
  await expect.element(day('2026-12-08')).toHaveTextContent(/^8\s*康宁医院\s*南沙港湾酒店\s*共5单$/)
  await expect.element(day('2026-12-09')).toHaveTextContent(/^9$/)
  await tap('2026-12-08')
  await tap('2026-12-10')
  // With customers the event is `selected_M`, which also carries the day's entry from `dotList`,
  // or undefined if it has none.
  expect(events.slice(1)).toEqual([
    ['selected_M', '2026-12-08', full],
    ['selected_M', '2026-12-10', undefined],
  ])
})

test('the week view reports the other month that has days in it', async () => {
  const otherMonth = vi.fn()
  mount({ render: () => h(DayCalendar, { onOtherMonth: otherMonth }) })
  await tap('只看一周')
  // The first week contains two days of January 2027. The week before, 20 to 26 December, lies in
  // one month, so the report becomes undefined.
  await vi.waitFor(() => expect(otherMonth).toHaveBeenLastCalledWith({ y: 2027, m: 1 }))
  await tap('上一页')
  await vi.waitFor(() => expect(otherMonth).toHaveBeenLastCalledWith(undefined))
})
