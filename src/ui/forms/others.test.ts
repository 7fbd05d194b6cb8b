/*
 * Runs rows of answers through `othersAnswers` and rows of photo lists through `joinedFiles`. Each
 * row holds what the user has now, what he found before, what the record holds now and, in some,
 * what he sent. The expected values state whether the newer answer replaces his, and which photos
 * remain in which order.
 */
import { expect, test } from 'vitest'
import { joinedFiles, othersAnswers } from './others'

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
  // No group in `together` contains `it`, so the answer is judged by itself. For 'a', 'a' and 'b'
  // the result is `{ it: 'b' }`; once the user has emptied the field it is `{}`, without even an
  // undefined key.
  const others = othersAnswers({ it: mine }, { it: before }, { it: now }, sent && { it: sent })
  expect(others).toEqual(taken ? { it: now } : {})
})

const files = (names = '') => [...names].map(name => ({ uuid: name, url: `https://files/${name}.jpg` }))

test('a photo whose address is signed anew each time is the same, and stays off once it was taken off', () => {
  // The stamp changes only the query, so two lists can hold the same file under different
  // addresses.
  const signed = (names: string, stamp: number) => ({
    photos: files(names).map(file => ({ ...file, url: `${file.url}?sign=${stamp}` })),
  })
  // b and c are expected with stamp 2, the address in the newest list, while d exists only in the
  // user's list and keeps stamp 1.
  expect(joinedFiles(signed('bd', 1), signed('ab', 1), signed('abc', 2))).toEqual({
    photos: [...signed('bc', 2).photos, ...signed('d', 1).photos],
  })
})

// Each letter stands for one file. `joined` fixes the order too: 'acb' puts the colleague's c
// before the b that the user added.
test.for([
  { what: 'both have added one', mine: 'ab', before: 'a', now: 'ac', joined: 'acb' },
  { what: 'one was taken off and another one added', mine: 'b', before: 'ab', now: 'abc', joined: 'bc' },
  { what: 'a colleague took one off', mine: 'abc', before: 'ab', now: 'b', joined: 'bc' },
  { what: 'a colleague took all off', mine: 'ab', before: 'a', now: '', joined: 'b' },
  { what: 'a save without an answer has arrived', mine: 'abc', before: 'a', now: 'ab', sent: 'ab', joined: 'abc' },
  { what: 'what it has brought was taken off since', mine: 'a', before: 'a', now: 'abc', sent: 'ab', joined: 'ac' },
])('no photo is lost and none comes back where $what', ({ mine, before, now, sent, joined }) => {
  // Some servers name the file behind the "?".
  for (const folder of ['https://files/', 'https://files/get?file=']) {
    const photos = (names: string) => [...names].map(name => ({ uuid: name, url: folder + name }))
    // A record without photos does not tell of any.
    const holding = (names: string) => ({ tags: [{ id: names.length }], ...(names && { photos: photos(names) }) })
    // The destructuring relies on the order mine, before, now. An empty string gives a record with
    // no `photos` key at all, not one with an empty list.
    const [own, found, theirs] = [mine, before, now].map(holding)
    expect(joinedFiles(own!, found!, theirs!, sent ? { photos: photos(sent) } : undefined)).toEqual({
      photos: photos(joined),
    })
  }
})
