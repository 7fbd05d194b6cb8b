import { type AcceptanceTask, xunjian_task_detail } from '@/api/endpoints/xunjian_task'
import { is } from '@/api/flags'
import type { Id } from '@/api/id'
import { type Approval, awaitedInput, loadApproval } from '@/features/approvals/approval'
import { approvalActions } from '@/features/approvals/approvalActions'
import type { Reply } from '@/api/request'
import { stored } from '@/api/stored'
import type { LoadedTask } from './load'
import type { Action } from '@/ui/records/actions'

export type TaskApproval = Approval<AcceptanceTask>

/** Loads a task with its approval by work flow: the current one, or that with `approval_id`. */
export const loadTaskApproval = (task_id: Id, approval_id?: string) =>
  loadApproval({ xunjian_task_id: task_id }, () => xunjian_task_detail({ id: task_id }), approval_id)

/** Adds the approval by work flow to a loaded task. Offline tasks and companies with dealers have none. */
export async function withApproval(reply: Reply<LoadedTask>): Promise<Reply<LoadedTask & { approval?: TaskApproval }>> {
  const { serverTask: task, offline } = reply.data ?? {}
  if (stored.has_network || offline || !task?.work_flow_id) return reply
  const { data: approval } = await loadApproval({ xunjian_task_id: task.id }, async () => ({ ...reply, data: task }))
  return { ...reply, data: { serverTask: task, approval } }
}

/** The actions of the work flow, for pages whose subject may have an approval. */
export const flowActions: Action<{ approval?: TaskApproval }>[] = approvalActions.map(
  ({ text, look, offered, run }) => ({
    text,
    look,
    offered: ({ approval }) => approval && offered(approval),
    run: ({ approval }, context) => run(approval!, context),
  }),
)

/** On the approval pages, only users who may decide can choose who gets a copy. */
const mayChooseCopies = ({ approval }: { approval?: TaskApproval }) =>
  !approval || awaitedInput(approval) !== 'copies' || is(approval.record.has_appoval_permission, 1)
export const examineActions: typeof flowActions = flowActions.map(({ offered, ...action }) => ({
  ...action,
  offered: subject => mayChooseCopies(subject) && offered!(subject),
}))
