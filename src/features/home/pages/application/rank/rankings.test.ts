/*
 * Checks how the user's choices become a query and how the user's own figures are written.
 */
import { expect, test } from 'vitest'
import { figureOf, orderClasses, queryOf, rankings } from './rankings'

/**
 * Found by its text, so the order of the classes may change.
 */
const late = orderClasses.findIndex(({ text }) => text === '超时订单')
const range = ['2026-12-01', '2026-12-08']

test.each([
  ['the first ranking counts one class of orders', { curr: 0, classIndex: late }, { type: 0, is_overrun: 1 }],
  ['the first ranking counts all orders', { curr: 0, classIndex: 0 }, { type: 0 }],
  ['other rankings have no classes', { curr: 4, classIndex: late }, { type: 4 }],
  [
    'a custom period',
    { curr: 4, classIndex: 0, date_type: 'zdy' as const, range },
    { type: 4, date_type: 'zdy', start_time: range[0], end_time: range[1] },
  ],
])('%s', (_, choice, query) => {
  // `toEqual` ignores undefined keys, so cases without a range needn't list `start_time` and
  // `end_time`.
  expect(queryOf({ date_type: 'month', ...choice })).toEqual({ date_type: 'month', ...query })
})

// A figure of 0 is a value and gets its unit; only a missing one becomes a dash.
test.each([
  [1, 320, '￥320.00'],
  [6, 0, '0星'],
  [6, undefined, '–'],
])('ranking %i shows the user’s figure %s as %s', (place, figure, text) => {
  const { ownFigure } = rankings[place]!
  expect(figureOf({ self_avatar: '', self_name: '', [ownFigure![0]]: figure }, ownFigure!)).toBe(text)
})
