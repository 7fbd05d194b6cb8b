/*
 * Drives the popup for choosing people in a browser, with a step that names its candidates.
 * `choose` mounts it and collects in `results` what a confirmation hands to `done`, so an empty
 * array means that nothing was confirmed.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import type { ApprovalNode } from '@/api/endpoints/work_flow'
import { mount } from '@/navigation/mount'
import ApprovalPopup from './ApprovalPopup.vue'

const tap = (name: string | RegExp) => userEvent.click(page.getByRole('button', { name, exact: true }))

test('chosen approvers survive a search; a step for one approver accepts only one', async () => {
  // The first id is 0, so a choice must not get lost because its id is falsy.
  const [wang, liu] = ['王海波', '刘志强'].map((name, id) => ({ id, name }))
  const others = Array.from({ length: 10 }, (_, index) => ({ id: index + 5, name: `同事${index}` }))
  const choose = (approval_multiple: number) => {
    const data = { approval_type: 2, approval_multiple, approval_range_users: [wang, liu, ...others] }
    const results: unknown[] = []
    const node = { data } as ApprovalNode
    const done = (people: unknown) => results.push(people)
    const { leave } = mount({ render: () => h(ApprovalPopup, { show: true, kind: 'approvers', node, done }) })
    return { results, leave }
  }
  const { results: several, leave } = choose(1)
  await tap('确定')
  // Confirming without a choice must not call `done`.
  expect(several).toEqual([])
  await tap(/王海波/)
  await userEvent.fill(page.getByRole('searchbox'), '刘')
  await tap('搜索')
  await tap(/刘志强/)
  await tap('确定')
  expect(several).toEqual([[wang, liu]])

  leave()
  const { results: one } = choose(2)
  await tap(/王海波/)
  // With `approval_multiple` 2, the second tap replaces the first choice instead of adding to it.
  await tap(/刘志强/)
  await tap('确定')
  expect(one).toEqual([[liu]])
})
