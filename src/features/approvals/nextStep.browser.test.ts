/*
 * Confirms an agreement twice in a browser, first after the approval has moved on, then with the
 * step back where the user read it. The real actions and `decideStep` run on two mocked endpoints,
 * so the test can set the current step and see whether a decision goes out.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import {
  type ApprovalNode,
  type ApprovalTask,
  get_cur_approve_node,
  handle_order_work_flow,
} from '@/api/endpoints/work_flow'
import { mount } from '@/navigation/mount'
import ActionBar from '@/ui/records/ActionBar.vue'
import { useActions } from '@/ui/records/actions'
import { approvalActions } from './approvalActions'
import type { Approval } from './approval'

vi.mock('@/api/endpoints/work_flow', async load => ({
  ...(await load<object>()),
  get_cur_approve_node: vi.fn(),
  handle_order_work_flow: vi.fn(async () => ({ code: 1, msg: '审核成功', data: null })),
}))

test('an agreement is not sent if a colleague has moved the approval to the next step', async () => {
  // `first` isn't of type 4, so its decision is asked for on the sheet and not on a form of its
  // own.
  const [first, next] = [{ id: 31 }, { id: 32, type: 4 }] as ApprovalNode[]
  const approval: Approval = {
    subjectId: { order_id: 1 },
    record: { task_id: 5, task_status: 0, has_appoval_permission: 1 },
    task: { id: 5, task_type: 1 } as ApprovalTask,
    node: first,
  }
  mount({
    setup() {
      const tools = useActions(['order', 1], { reload() {} })
      return () => h(ActionBar<Approval>, { subject: approval, actions: approvalActions, tools })
    },
  })
  const moveTo = (node?: ApprovalNode) =>
    vi.mocked(get_cur_approve_node).mockResolvedValue({ code: 1, msg: '', data: { cur_approval_node_data: node } })
  const confirm = () => userEvent.click(page.getByRole('button', { name: '确定' }))

  await userEvent.click(page.getByRole('button', { name: '同意' }))
  // The step changes after the sheet has opened: on confirmation, `decideStep` loads it again and
  // finds 32 instead of 31.
  moveTo(next)
  await confirm()
  await expect.element(page.getByText('审核已进入下一节点')).toBeVisible()
  expect(handle_order_work_flow).not.toHaveBeenCalled()
  moveTo(first)
  // The sheet is still open after the failure, so it can be confirmed again.
  await confirm()
  await vi.waitFor(() => expect(handle_order_work_flow).toHaveBeenCalledOnce())
})
