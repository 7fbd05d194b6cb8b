/*
 * Checks the plain functions behind a picker: rows are copied with their marks, then filtered by
 * folding or search, and marks are toggled on the copies.
 */
import { expect, test } from 'vitest'
import { flatRows, matching, selectable, toggle, treeRows, unfolded } from './choices'

const ids = (rows: { id: unknown }[]) => rows.map(({ id }) => id)

/**
 * Row 1111 lies on a fourth level, which the list leaves out even when it is marked.
 */
const fourLevels = [
  { id: 1, is_disabled: 0, children: [{ id: 11, children: [{ id: 111, is_disabled: 0, children: [{ id: 1111 }] }] }] },
  { id: 2, is_disabled: 0, children: [{ id: 21, is_disabled: 0 }] },
]

test('ids mark rows by value and type, and the host keeps its rows as they were', () => {
  const rows = [{ id: 12 }, { id: '12' }]
  expect(flatRows(rows, [12]).map(({ show }) => show)).toEqual([true, false])
  expect(rows).toEqual([{ id: 12 }, { id: '12' }])
})

test('what may be chosen: in a list all but disabled rows, in a tree only those expressly free', () => {
  const rows = [{ id: 1 }, { id: 2, is_disabled: '1' }, { id: 3, is_disabled: 0 }, { id: 4, is_disabled: 2 }]
  // A flat list first turns each flag into 1 or 0, so a missing flag and 2 both become 0. A tree
  // keeps the flags as they are, and only row 3 has a 0.
  expect(ids(flatRows(rows, []).filter(selectable))).toEqual([1, 3, 4])
  expect(ids(treeRows(rows, []).filter(selectable))).toEqual([3])
})

test('a tree has three levels, and shows what is unfolded', () => {
  const rows = treeRows(fourLevels, [1111])
  expect(ids(rows)).toEqual([1, 11, 111, 2, 21])
  expect(ids(unfolded(rows))).toEqual([1, 2])
  // Row 11 is unfolded while its parent is still folded, so nothing new shows. The flag is kept
  // and takes effect once row 1 opens.
  rows[1]!.Lv = true
  expect(ids(unfolded(rows))).toEqual([1, 2])
  rows[0]!.Lv = true
  expect(ids(unfolded(rows))).toEqual([1, 11, 111, 2])
})

test('a radio mark drives out every other, also a disabled one, and can be taken back', () => {
  const rows = flatRows([{ id: 1 }, { id: 2, is_disabled: 1 }, { id: 3 }], [2])
  // The calls share `rows`, so each starts from the marks that the last one left.
  const marks = (row: number, radio: boolean) => {
    toggle(rows, rows[row]!, radio)
    return ids(rows.filter(({ show }) => show))
  }
  expect(marks(0, false)).toEqual([1, 2])
  expect(marks(2, true)).toEqual([3])
  expect(marks(2, true)).toEqual([])
})

test('a search ignores case and finds no row without a label', () => {
  const rows = [{ id: 1, text: 'Pump 3' }, { id: 2 }, { id: 3, text: 33 }]
  expect(ids(matching(rows, 'text', 'PUMP'))).toEqual([1])
  expect(ids(matching(rows, 'text', '3'))).toEqual([1, 3])
  // Every label contains the empty text, even a missing one, so an empty search returns all rows.
  expect(matching(rows, 'text', '')).toHaveLength(3)
})
