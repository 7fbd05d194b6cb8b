/*
 * Table-driven checks of how a user's answers are joined with changes others have saved meanwhile.
 * Each row gives the user's version (`mine`), the one first loaded (`before`), the current one
 * (`now`) and sometimes the one last sent (`sent`). Plain answers go through `changesByOthers`,
 * which takes or leaves an answer whole, and photo lists through `mergeFiles`, which decides file
 * by file.
 */
import { expect, test } from 'vitest'
import { changesByOthers, mergeFiles } from './merge'

const photos = (...uuids: string[]) => uuids.map(uuid => ({ uuid, url: 'http://files/1.jpg' }))

test.for([
  { what: 'changed nothing', mine: 'a', before: 'a', now: 'b', taken: true },
  { what: 'cleared the field', mine: '', before: 'a', now: 'b', taken: false },
  { what: 'typed the old value', mine: '100', before: 100, now: 200, taken: true },
  { what: 'added and removed a photo', mine: [], before: undefined, now: photos('imgs_0'), taken: true },
  {
    what: 'removed a sent photo',
    mine: [],
    before: undefined,
    now: photos('imgs_0'),
    sent: photos('x'),
    taken: false,
  },
])('if the user has $what, changes by others are used: $taken', ({ mine, before, now, sent, taken }) => {
  // Without `sent`, `undefined` is passed, so the parameter's default makes the loaded answers
  // count as sent. In the last row `[]` matches the loaded answer but not the sent photo, so the
  // removal counts as the user's change.
  const others = changesByOthers({ it: mine }, { it: before }, { it: now }, sent && { it: sent })
  expect(others).toEqual(taken ? { it: now } : {})
})

const files = (names = '') => [...names].map(name => ({ uuid: name, url: `https://files/${name}.jpg` }))

test('a photo with a newly signed address is recognised, and stays removed', () => {
  const signed = (names: string, stamp: number) => ({
    photos: files(names).map(file => ({ ...file, url: `${file.url}?sign=${stamp}` })),
  })
  // File a was loaded but the user dropped it, so it goes; c is new and stays; d is the user's own
  // and comes last. b and c carry stamp 2 because kept files are taken from the current list.
  expect(mergeFiles(signed('bd', 1), signed('ab', 1), signed('abc', 2))).toEqual({
    photos: [...signed('bc', 2).photos, ...signed('d', 1).photos],
  })
})

test.for([
  { what: 'both have added one', mine: 'ab', before: 'a', now: 'ac', joined: 'acb' },
  { what: 'one was removed and another added', mine: 'b', before: 'ab', now: 'abc', joined: 'bc' },
  { what: 'a colleague removed one', mine: 'abc', before: 'ab', now: 'b', joined: 'bc' },
  { what: 'a colleague removed all', mine: 'ab', before: 'a', now: '', joined: 'b' },
  { what: 'a save without a reply has arrived', mine: 'abc', before: 'a', now: 'ab', sent: 'ab', joined: 'abc' },
  { what: 'a photo of a late save was removed', mine: 'a', before: 'a', now: 'abc', sent: 'ab', joined: 'ac' },
])('photos are merged: $what', ({ mine, before, now, sent, joined }) => {
  // Some servers put the file's name into the query.
  for (const folder of ['https://files/', 'https://files/get?file=']) {
    // With the second folder all files share the path before the "?", so they can only be told
    // apart by the whole address.
    const photos = (names: string) => [...names].map(name => ({ uuid: name, url: folder + name }))
    // A record without photos lacks the field.
    const holding = (names: string) => ({ tags: [{ id: names.length }], ...(names && { photos: photos(names) }) })
    // The tags have no `url`, so they don't count as files and must be absent from the result.
    const [own, found, theirs] = [mine, before, now].map(holding)
    expect(mergeFiles(own!, found!, theirs!, sent ? { photos: photos(sent) } : undefined)).toEqual({
      photos: photos(joined),
    })
  }
})
