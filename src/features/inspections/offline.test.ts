/*
 * Checks that filesOf returns, out of everything an answer names, only finished files in the
 * task's folder that carry the record's key.
 */
import { expect, test } from 'vitest'
import type { AcceptanceRecord } from '@/api/endpoints/xunjian_task'
import { filesOf, type OfflineTask } from './offline'

test('a record owns only files under its own name', () => {
  const own = 'acceptance/1-5/7/3-50.1f0c-9a.jpg'
  // The key here is 3-50, so 3-501 is another object, and .half marks a file still being written.
  const names = [
    own,
    'acceptance/1-5/7/3-501.1f0c-9a.jpg',
    'acceptance/1-5/7/3-50',
    'acceptance/1-5/7/3-50.1f0c-9a.jpg.half',
    'acceptance/1-5/7/3-50.1f0c/../../../login.xml',
    'acceptance/1-5/8/3-50.1f0c-9a.jpg',
    'acceptance/1-6/7/3-50.1f0c-9a.jpg',
    'https://example.com/3-50.1f0c-9a.jpg',
    7,
    [own],
    undefined,
  ]
  const answer = [...names.map(url => ({ url })), null, 'text']
  const record = { object_type: 3, object_id: 50, result: [{ answer }] } as unknown as AcceptanceRecord
  expect(filesOf({ folder: 'acceptance/1-5/7' } as OfflineTask, record)).toEqual([own])
})
