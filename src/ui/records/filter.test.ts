/*
 * Checks which values of a filter `filterQuery` sends, and in what form.
 */
import { expect, test } from 'vitest'
import { filterQuery } from './filter'

test('a query has the set filters, rows as ids, and the order in two parts', () => {
  // The 0 counts as set.
  const asked = { keyword: '', status: 0, days: [], customer: { id: 3, name: '枫林酒店' }, order: 'create_time desc' }
  expect(filterQuery(asked)).toEqual({ status: 0, customer: 3, order_type: 'create_time', sort: 'desc' })
  expect(filterQuery({ order: undefined })).toEqual({})
})
