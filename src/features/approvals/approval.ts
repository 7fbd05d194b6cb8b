import {
  type ApprovalDecision,
  type ApprovalNode,
  type ApprovalSubject,
  type ApprovalTask,
  type FlowNode,
  get_cur_approve_node,
  get_order_flow_list,
  handle_order_work_flow,
} from '@/api/endpoints/work_flow'
import { is, isMatch } from '@/api/flags'
import type { Id } from '@/api/id'
import { type Reply, settle, succeeded } from '@/api/request'
import { isAdmin } from '@/api/rights'
import { type Flag, stored } from '@/api/stored'
import { ask } from '@/ui/ask'

/** The approval's state in an order, a stock document or an acceptance task. */
export interface Approvable {
  work_flow_id?: number
  task_id?: number
  /** 0 pending, 1 approved, 2 refused, 3 copies not sent yet. */
  task_status?: number
  /** 1: approvers must still be chosen. */
  add_appoval_btn?: Flag
  /** 1: the user may decide. */
  has_appoval_permission?: Flag
  /** For stock documents: the initiator, and the chosen approvers. */
  creater?: number
  approval_users?: unknown
}

export interface Approval<Subject extends Approvable = Approvable> {
  /** The id of the record, under the name that tells its kind. */
  subjectId: ApprovalSubject
  record: Subject
  /** The approval to show, maybe an older one. */
  task?: ApprovalTask
  /** The current step of the record. */
  node?: ApprovalNode
  /** The progress of the approval failed to load, so that none of its actions are offered. */
  unknown?: boolean
  /** The lines of a stock document with the reviewer's changes, sent with a decision or a choice of people. */
  lines?: Record<string, unknown>
  /** Returns the reason not to send a decision if the record has changed since the user read it. */
  refuse?: () => Promise<Reply | undefined>
}

/** Loads a record with its approval: that with `task_id`, or the current one. */
export async function loadApproval<Subject extends Approvable>(
  subjectId: ApprovalSubject,
  load: () => Promise<Reply<Subject>>,
  task_id?: Id,
): Promise<Reply<Approval<Subject>>> {
  const [record, tasks, current] = await Promise.all([
    load(),
    ask(get_order_flow_list(subjectId)),
    ask(get_cur_approve_node(subjectId)),
  ])
  if (!succeeded(record)) return record as Reply<never>
  const list = tasks?.list ?? []
  const task = list.find(({ id }) => is(task_id ?? record.data.task_id, id)) ?? (task_id ? undefined : list[0])
  return {
    ...record,
    data: {
      subjectId,
      record: record.data,
      task,
      node: current?.cur_approval_node_data,
      unknown: tasks === undefined || current === undefined,
    },
  }
}

/** Sends a decision, unless a colleague has already started the next step, which has other questions. */
export async function decideStep(
  { subjectId, node, lines, refuse }: Pick<Approval, 'subjectId' | 'node' | 'lines' | 'refuse'>,
  decision: ApprovalDecision,
) {
  const current = await settle(get_cur_approve_node(subjectId))
  if (!succeeded(current)) return current
  const next = current.data?.cur_approval_node_data
  if (next && String(next.id) !== String(node?.id))
    return { code: 0, msg: '审核已进入下一节点，请关闭后重新审核', data: null }
  return (await refuse?.()) ?? handle_order_work_flow({ ...lines, ...decision })
}

/** Returns the input that an approval awaits from this user, if any. Older approvals await none. */
export function awaitedInput({
  subjectId,
  record,
  task,
  node,
  unknown,
}: Approval): 'approvers' | 'copies' | 'decision' | undefined {
  if (unknown || (task && record.task_id && record.task_id !== task.id)) return undefined
  const isDocument = 'spare_inout_id' in subjectId
  const isAcceptanceTask = 'xunjian_task_id' in subjectId
  // For a stock document, its initiator or an administrator chooses the people.
  const mayChoose = !isDocument || is(record.creater, stored.user?.id ?? 0) || isAdmin(false)
  const lacksApprovers = isDocument
    ? node?.data?.approval_type === 2 && record.approval_users === undefined
    : is(record.add_appoval_btn, 1) && (!isAcceptanceTask || node?.data?.approval_type === 2)
  if (lacksApprovers && mayChoose) return 'approvers'
  if (record.task_status === 3) return mayChoose ? 'copies' : undefined
  const mayDecide = isMatch(record, { task_status: 0, has_appoval_permission: 1 })
  return mayDecide && (isAcceptanceTask || task?.task_type === 1) ? 'decision' : undefined
}

/** Returns the steps of a work flow in order, each once. */
export function chainOf(nodes: FlowNode[]): FlowNode[] {
  const chain = nodes.slice(0, 1)
  for (let length = 0; length < chain.length;) {
    length = chain.length
    const { id } = chain[length - 1]!
    chain.push(...nodes.filter(node => String(node.groupId) === String(id) && !chain.includes(node)))
  }
  return chain
}
