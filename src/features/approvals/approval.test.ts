/*
 * Checks which input an approval awaits from the user, how loading feeds that answer, and how the
 * steps of a work flow are put in order. `awaitedInput` reads the user from `stored`, which is
 * therefore reset before each test. The endpoints are mocked: the list of approvals is fixed,
 * while the loading test sets the replies for the current step itself.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { type ApprovalNode, type ApprovalTask, type FlowNode, get_cur_approve_node } from '@/api/endpoints/work_flow'
import { RequestError } from '@/api/request'
import { stored, type User } from '@/api/stored'
import { type Approvable, type Approval, awaitedInput, chainOf, loadApproval } from './approval'

const good = <Data>(data: Data) => ({ code: 1, msg: '', data })
vi.mock('@/api/endpoints/work_flow', () => ({
  get_order_flow_list: async () => good({ list: [{ id: 5, task_type: 1 }] }),
  get_cur_approve_node: vi.fn(),
}))

const ME = 7
beforeEach(() => {
  stored.user = { id: ME, user_type: 2, roler_type: 2, network_roler_type: 2 } as User
})

const order = { order_id: 1 }
const document = { spare_inout_id: 1 }
const acceptance = { xunjian_task_id: 1 }
const mine = { has_appoval_permission: 1 }
/** An approval whose approvers are chosen by its initiator. */
const choosing: Partial<Approval> = { node: { data: { approval_type: 2 } } as ApprovalNode }

// The columns are the title, the subject, fields of the record, the expected input and overrides
// for the approval. A document with `approval_users: []` counts as having approvers, because only
// `undefined` means that none were chosen yet.
test.each<[string, Approval['subjectId'], Approvable, ReturnType<typeof awaitedInput>, Partial<Approval>?]>([
  ['an order without approvers yet', order, { add_appoval_btn: 1, ...mine }, 'approvers'],
  ['an order whose copies are due', order, { task_status: 3 }, 'copies'],
  ["an order that awaits the user's decision", order, mine, 'decision'],
  ['an order that awaits somebody else', order, { task_status: 0 }, undefined],
  ['an order whose approval is over', order, { ...mine, task_status: 1 }, undefined],
  ['a step without a decision', order, mine, undefined, { task: { id: 5, task_type: 2 } as ApprovalTask }],
  ['an older approval', order, mine, undefined, { task: { id: 4, task_type: 1 } as ApprovalTask }],
  [
    'an older approval with approvers to choose',
    order,
    { add_appoval_btn: 1 },
    undefined,
    {
      task: { id: 4, task_type: 1 } as ApprovalTask,
    },
  ],

  ['a document that the user started', document, { creater: ME }, 'approvers', choosing],
  ['a document that somebody else started', document, { creater: 3 }, undefined, choosing],
  ['a document with approvers', document, { ...mine, creater: ME, approval_users: [] }, 'decision', choosing],
  ['a document whose copies the user sends', document, { creater: ME, task_status: 3 }, 'copies'],
  ['a document whose copies somebody else sends', document, { creater: 3, task_status: 3, ...mine }, undefined],

  ['an acceptance task without a listed step', acceptance, mine, 'decision', { task: undefined }],
  ['an acceptance task without approvers yet', acceptance, { add_appoval_btn: 1 }, 'approvers', choosing],
  ['an acceptance task with approvers', acceptance, { add_appoval_btn: 1, ...mine }, 'decision'],
])('%s', (_, subjectId, record, due, more) => {
  // By default the task matches the record's `task_id` of 5. `more` comes last, so a row can
  // replace the task with number 4, which makes the approval an older one, or with `undefined`.
  const task = { id: 5, task_type: 1 } as ApprovalTask
  expect(awaitedInput({ subjectId, record: { task_id: 5, ...record }, task, ...more })).toBe(due)
})

test('a decision is possible without a named step, but not if the step failed to load', async () => {
  const load = async () => (await loadApproval(order, async () => good({ task_id: 5, task_status: 0, ...mine }))).data
  // Without data there is no node, yet the request succeeded, so `unknown` stays false and the
  // listed task of type 1 allows a decision.
  vi.mocked(get_cur_approve_node).mockResolvedValue(good(null as never))
  expect(awaitedInput(await load())).toBe('decision')
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // A failed request sets `unknown`, which rules out any input although the record and the list
  // have loaded.
  vi.mocked(get_cur_approve_node).mockRejectedValue(new RequestError('网络连接失败', 'node'))
  expect(awaitedInput(await load())).toBeUndefined()
})

// Neither user started the document, whose `creater` is 3 and not 7, so the right to choose hangs
// on `isAdmin(false)` alone.
test.each([
  ['an administrator', { user_type: 1 }, 'approvers'],
  ['the administrator of a dealer', { network_roler_type: 1 }, undefined],
])('%s with a document that somebody else started', (_, role, due) => {
  stored.user = { ...stored.user!, ...role }
  expect(awaitedInput({ subjectId: document, record: { creater: 3 }, ...choosing })).toBe(due)
})

// A step is written as `id:groupId`. In the second row, A brings in B and C; only the last one, C,
// is followed further, which adds D, so E after B is left out.
test.each([
  ['no steps', '', ''],
  ['a branch continues from its last step', 'A B:A C:A D:C E:B', 'A B C D'],
  ['a cycle ends', 'A:C B:A C:B', 'A B C'],
])('the steps of a work flow: %s', (_, steps, way) => {
  // Splitting an empty text gives one empty string, which has to be dropped to get no nodes.
  const nodes = steps
    .split(' ')
    .filter(Boolean)
    .map(step => {
      const [id, groupId] = step.split(':')
      return { id, groupId } as FlowNode
    })
  expect(
    chainOf(nodes)
      .map(({ id }) => id)
      .join(' '),
  ).toBe(way)
})

test('a step finds the previous one by its id, whether number or text', () => {
  const nodes = [{ id: 10 }, { id: 11, groupId: '10' }] as FlowNode[]
  expect(chainOf(nodes)).toEqual(nodes)
})
