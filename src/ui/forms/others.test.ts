import { expect, test } from 'vitest'
import { othersAnswers } from './others'

const photos = (...uuids: string[]) => uuids.map(uuid => ({ uuid, url: 'http://files/1.jpg' }))

test.for([
  { what: 'left', mine: 'a', before: 'a', now: 'b', taken: true },
  { what: 'emptied', mine: '', before: 'a', now: 'b', taken: false },
  { what: 'typed as it was', mine: '100', before: 100, now: 200, taken: true },
  { what: 'added and removed again', mine: [], before: undefined, now: photos('imgs_0'), taken: true },
  {
    what: 'removed since it was sent',
    mine: [],
    before: undefined,
    now: photos('imgs_0'),
    sent: photos('x'),
    taken: false,
  },
])('what others changed is taken up where the user has $what: $taken', ({ mine, before, now, sent, taken }) => {
  const others = othersAnswers({ it: mine }, { it: before }, { it: now }, sent && { it: sent })
  expect(others).toEqual(taken ? { it: now } : {})
})
