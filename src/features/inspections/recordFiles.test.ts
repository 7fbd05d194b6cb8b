import { expect, test } from 'vitest'
import type { AnsweredField } from '@/api/endpoints/xunjian_task'
import { addressesIn, withAddresses, writeResult } from './recordFiles'

const name = 'acceptance/1-5/7/3-50.1f0c-9a.jpg'
const url = 'https://files/1.jpg'
const answered = (answer: unknown) => [{ fieldName: 'photos', answer }] as AnsweredField[]

test('a form that was left before its files were sent finds them in the record', () => {
  const sent = JSON.parse(writeResult(answered([{ url: name, uuid: '1' }, { url }]), { [name]: url }))
  expect(sent[0].answer).toMatchObject([{ url, uuid: '1' }, { url }])
  const addresses = addressesIn(sent)
  expect(withAddresses(name, addresses)).toBe(url)
  expect(withAddresses([{ url: name, uuid: '1' }], addresses)).toEqual([{ url, uuid: '1' }])
})

test('no record of a colleague changes what else was answered', () => {
  const addresses = addressesIn(answered([{ blob_url: '1', url: '2' }, { blob_url: name, url: 'javascript:1' }, null]))
  for (const answer of ['1', 'constructor', name, ['清洁'], [{ url: name }], undefined])
    expect(withAddresses(answer, addresses)).toBe(answer)
})
