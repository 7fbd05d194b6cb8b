/*
 * Follows a file between its name on the phone and its address on the server: written into a
 * record as JSON, read back as a map of addresses, then put into the answers of a draft.
 */
import { expect, test } from 'vitest'
import type { AnsweredField } from '@/api/endpoints/xunjian_task'
import { addressesIn, updateFiles, writeResult } from './recordFiles'

const name = 'acceptance/1-5/7/3-50.1f0c-9a.jpg'
const url = 'https://files/1.jpg'
const answered = (answer: unknown) => [{ fieldName: 'photos', answer }] as AnsweredField[]

test('a draft finds its files again in the uploaded record or on the phone', () => {
  const sent = JSON.parse(writeResult(answered([{ url: name, uuid: '1' }, { url }]), { [name]: url }))
  expect(sent[0].answer).toMatchObject([{ url, uuid: '1' }, { url }])
  // The name with `9b` isn't uploaded but is on the phone, so it stays; the one with `9c` is in
  // neither place, so its entry goes.
  const [addresses, namesOnPhone] = [addressesIn(sent), [name.replace('9a', '9b')]]
  const photos = [{ url: name, uuid: '1' }, { url: namesOnPhone[0] }, { url: name.replace('9a', '9c') }]
  expect(updateFiles({ photos, sign: name }, addresses, namesOnPhone)).toEqual({
    photos: [{ url, uuid: '1' }, { url: namesOnPhone[0] }],
    sign: url,
  })
})

test('the record of a colleague changes no other answers', () => {
  // Were `javascript:1` taken for an address, it would replace `sign` below.
  const addresses = addressesIn(answered([{ blob_url: '1', url: '2' }, { blob_url: name, url: 'javascript:1' }, null]))
  const answers = {
    text: '1',
    other: 'constructor',
    sign: name,
    chosen: ['清洁'],
    photos: [{ url: name }],
    none: undefined,
  }
  expect(updateFiles(answers, addresses, [name])).toEqual(answers)
})
