/*
 * Checks that `latest` drops replies that were overtaken by a newer request, whether good or
 * refused, and reports the error of the newest one.
 */
import { expect, test, vi } from 'vitest'
import type { Reply } from '@/api/request'
import { latest } from './latest'

/**
 * Hoisted because `vi.mock` runs before the imports, when an ordinary constant would not exist
 * yet.
 */
const showToast = vi.hoisted(() => vi.fn())
vi.mock('./toast', () => ({ showToast }))

test('only the reply to the latest request is shown, and only its error', async () => {
  const answers: Record<string, (reply: Reply<string>) => void> = {}
  const show = vi.fn()
  const load = latest((day: string) => new Promise<Reply<string>>(resolve => (answers[day] = resolve)), show)
  const good = (data: string) => ({ code: 1, msg: '', data })
  const refusal = (msg: string) => ({ code: 0, msg, data: '' })

  const asked = ['monday', 'tuesday', 'wednesday'].map(day => load(day))
  // The third run answers first, so both others arrive late.
  answers.wednesday!(good('w'))
  answers.monday!(good('m'))
  answers.tuesday!(refusal('late'))
  await Promise.all(asked)
  expect(show.mock.calls).toEqual([['w', 'wednesday']])

  const again = load('thursday')
  answers.thursday!(refusal('closed'))
  await again
  expect(showToast.mock.calls).toEqual([['closed']])
})
