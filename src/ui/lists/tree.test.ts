/*
 * Flattens the nested rows again to compare each row's path of names.
 */
import { expect, test } from 'vitest'
import { nestRows, nodesOf } from './tree'

test('parts are nested below their parent, and none is lost', () => {
  // Id types are mixed; parent 99 does not exist and row 6 names itself, so both stay on the first
  // level.
  const parts = [
    { id: 3, name: '光幕', parent_id: '2' },
    { id: 1, name: '曳引机', parent_id: '' },
    { id: 2, name: '门机', parent_id: 0 },
    { id: 4, name: '接收端', parent_id: 3 },
    { id: 5, name: '限速器', parent_id: 99 },
    { id: 6, name: '轿厢', parent_id: 6 },
  ]
  const seen = nodesOf(nestRows(parts)).map(({ row, parents }) => [...parents, row].map(({ name }) => name).join(' > '))
  expect(seen).toEqual(['曳引机', '门机', '门机 > 光幕', '门机 > 光幕 > 接收端', '限速器', '轿厢'])
})
