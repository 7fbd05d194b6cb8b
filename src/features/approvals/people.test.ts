/*
 * Checks whether a step limits the people who can get copies or leaves the choice to everybody.
 */
import { expect, test } from 'vitest'
import type { ApprovalNode } from '@/api/endpoints/work_flow'
import { candidatesOf } from './people'

const wang = { id: 3, name: '王海波' }
const stepOf = (data: object) => ({ data: { approval_range_users: [wang], ...data } }) as ApprovalNode

// With `copy_type` alone there is no `approval_type`, so the named users count only if
// `restrictsCopies` is set; an empty list falls back to everybody.
test.each<[string, object, restrictsCopies: boolean, named: boolean]>([
  ['copies of an approval, if approvers are chosen, too', { approval_type: 2 }, false, true],
  ['copies of an approval', { copy_type: 1 }, false, false],
  ['copies of an acceptance task or of a form', { copy_type: 1 }, true, true],
  ['a step that names nobody', { copy_type: 1, approval_range_users: [] }, true, false],
])('%s: who can be chosen', (_, data, restrictsCopies, named) => {
  const source = candidatesOf('copies', stepOf(data), restrictsCopies)
  expect('all' in source ? source.all : 'everybody').toEqual(named ? [wang] : 'everybody')
})
