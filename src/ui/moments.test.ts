/*
 * Checks how one text reads on a page and on a card, including texts that are no moment and must
 * pass through whole.
 */
import { expect, test, vi } from 'vitest'
import { shortMoment, toMinute } from './moments'

test.each([
  ['2026-12-24 10:00:27', '2026-12-24 10:00', '12-24 10:00'],
  ['2025-12-24 10:00', '2025-12-24 10:00', '2025-12-24 10:00'],
  ['2026-12-24', '2026-12-24', '2026-12-24'],
  ['2026-12-24 10:00:27 停机', '2026-12-24 10:00:27 停机', '2026-12-24 10:00:27 停机'],
])('%s shows as %s, and %s on a card', (text, page, card) => {
  // The clock is fixed in 2026, since a card drops only the present year; otherwise the first row
  // would fail in another year.
  vi.useFakeTimers({ now: new Date('2026-12-31T12:00') })
  expect([toMinute(text), shortMoment(text)]).toEqual([page, card])
  vi.useRealTimers()
})
