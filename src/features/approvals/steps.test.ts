/*
 * Checks `stepLabels` and `peopleOf` on copies of one base step, each case overriding just the
 * fields it is about. Nothing is fetched or rendered, and spreading leaves the shared `step` and
 * `entry` unchanged between cases.
 */
import { expect, test } from 'vitest'
import type { ApprovalStep, ApproverEntry } from '@/api/endpoints/work_flow'
import { peopleOf, stepLabels } from './steps'

/**
 * Type 1 is neither a start nor a copy, so `peopleOf` takes the branch for approvers unless a case
 * overrides the type.
 */
const step: ApprovalStep = {
  approval_node_id: 5,
  approval_node_name: '主管审核',
  work_flow_id: 9,
  task_type: 1,
  task_status: 1,
  create_time: '2026-12-22 10:00',
}
const entry: ApproverEntry = {
  operator: 3,
  action_customer_id: 0,
  action_wx_user_id: 0,
  create_time: '2026-12-22 11:00',
  status: 2,
  opertaor_name: '王海波',
}

test.each<[string, Partial<ApprovalStep>, string[]]>([
  ['the start of an approval', { task_type: 0 }, []],
  ['a start of type 3', { task_type: 3 }, ['通过']],
  ['a step whose method is not set', { approval_method: 0 }, ['通过']],
  ['a step with the method "none"', { approval_method: '0' }, ['通过', '无']],
  ['a copy', { task_type: 2, approval_method: 2 }, ['抄送', '会签']],
  ['a copy yet to be sent', { task_type: 2, task_status: 3, approval_method: 2 }, ['抄送']],
])('the labels of %s', (_, changes, texts) => {
  expect(stepLabels({ ...step, ...changes }).map(({ text }) => text)).toEqual(texts)
})

test('a step names the people involved', () => {
  // The text '0' counts as no id, like the number 0. The third entry has just a WeChat id: one id
  // other than 0 is enough.
  const approvers = [entry, { ...entry, operator: '0' }, { ...entry, operator: 0, action_wx_user_id: 4 }]
  const [refused, nobody, account] = peopleOf({ ...step, approval_user_list: approvers })
  expect(refused).toMatchObject({ time: entry.create_time, label: { text: '拒绝' }, entry })
  expect(nobody).toEqual({ names: [], time: step.create_time })
  expect(account?.names).toContain('王海波')

  const started = { ...step, task_type: 3, creater_name: '刘志强' }
  expect(peopleOf(started)).toMatchObject([{ names: ['刘志强'], label: { text: '发起' } }])
  // A start has a label with status 1 only.
  expect(peopleOf({ ...started, task_status: 0 })[0]?.label).toBeUndefined()
  expect(peopleOf({ ...step, task_type: 2, copy_user_list: [] })).toEqual([])
})
