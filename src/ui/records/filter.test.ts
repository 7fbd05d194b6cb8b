import { expect, test } from 'vitest'
import { setOf } from './filter'

test('the server is asked for what is set, for rows by their id, and for an order in two words', () => {
  const asked = { keyword: '', status: 0, days: [], customer: { id: 3, name: '枫林酒店' }, order: 'create_time desc' }
  expect(setOf(asked)).toEqual({ status: 0, customer: 3, order_type: 'create_time', sort: 'desc' })
  expect(setOf({ order: undefined })).toEqual({})
})
