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
import { holds, is } from '@/api/flags'
import type { Id } from '@/api/id'
import { type Reply, settle, succeeded } from '@/api/request'
import { isAdmin } from '@/api/rights'
import { type Flag, stored } from '@/api/stored'
import { ask } from '@/ui/ask'

/** What an order, a stock document or an acceptance task says of its approval. */
export interface Approvable {
  work_flow_id?: number
  task_id?: number
  /** 0 waits, 1 agreed, 2 refused, 3 has yet to be copied. */
  task_status?: Flag
  /** 1: approvers have yet to be chosen. */
  add_appoval_btn?: Flag
  /** 1: the user may decide. */
  has_appoval_permission?: Flag
  /** Of a stock document: who started its approval, and whom that one chose. */
  creater?: number
  approval_users?: unknown
}

export interface Approval<Subject extends Approvable = Approvable> {
  of: ApprovalSubject
  record: Subject
  /** The one that is looked at, which can be an older one. */
  task?: ApprovalTask
  /** The step at which the record stands. */
  node?: ApprovalNode
  /** The server did not say how far it is: the record can be read, and nothing is decided. */
  unknown?: boolean
  /** What a stock document sends along: its lines, as the user has read them. */
  lines?: Record<string, unknown>
  /** Refuses what is sent once the record is no longer as the user has read it. */
  refuse?: () => Promise<Reply | undefined>
}

/** A record with its approval: the one of that id, or the present one. */
export async function loadApproval<Subject extends Approvable>(
  of: ApprovalSubject,
  load: () => Promise<Reply<Subject>>,
  task_id?: Id,
): Promise<Reply<Approval<Subject>>> {
  const [record, tasks, present] = await Promise.all([
    load(),
    ask(get_order_flow_list(of)),
    ask(get_cur_approve_node(of)),
  ])
  if (!succeeded(record)) return record as Reply<never>
  const list = tasks?.list ?? []
  const task = list.find(({ id }) => is(task_id ?? record.data.task_id, id)) ?? (task_id ? undefined : list[0])
  return {
    ...record,
    data: {
      of,
      record: record.data,
      task,
      node: present?.cur_approval_node_data,
      unknown: tasks === undefined || present === undefined,
    },
  }
}

/** Sends a decision, unless a colleague has brought about the next step: that one asks for other things. */
export async function decideStep(
  { of, node, lines, refuse }: Pick<Approval, 'of' | 'node' | 'lines' | 'refuse'>,
  decision: ApprovalDecision,
) {
  const present = await settle(get_cur_approve_node(of))
  if (!succeeded(present)) return present
  const next = present.data?.cur_approval_node_data
  if (next && String(next.id) !== String(node?.id))
    return { code: 0, msg: '审核已进入下一节点，请关闭后重新审核', data: null }
  return (await refuse?.()) ?? handle_order_work_flow({ ...lines, ...decision })
}

/** What an approval waits for that this user can give. An older one is there to be looked at. */
export function dueOf({ of, record, task, node, unknown }: Approval): 'approvers' | 'copies' | 'decision' | undefined {
  if (unknown || (task && record.task_id && !is(record.task_id, task.id))) return undefined
  const isDocument = 'spare_inout_id' in of
  const isInspection = 'xunjian_task_id' in of
  // The approvers of a stock document are chosen by whoever started it.
  const chooses = !isDocument || is(record.creater, stored.user?.id ?? 0) || isAdmin(false)
  const lacksApprovers = isDocument
    ? is(node?.data?.approval_type, 2) && record.approval_users === undefined
    : is(record.add_appoval_btn, 1) && (!isInspection || is(node?.data?.approval_type, 2))
  if (lacksApprovers && chooses) return 'approvers'
  if (is(record.task_status, 3)) return chooses ? 'copies' : undefined
  const mayDecide = holds(record, { task_status: 0, has_appoval_permission: 1 })
  return mayDecide && (isInspection || is(task?.task_type, 1)) ? 'decision' : undefined
}

/** The way of a work flow: from its first step on to those that follow the last one, each once. */
export function chainOf(nodes: FlowNode[]): FlowNode[] {
  const chain = nodes.slice(0, 1)
  for (let seen = 0; seen < chain.length;) {
    seen = chain.length
    const { id } = chain[seen - 1]!
    chain.push(...nodes.filter(node => node.groupId === id && !chain.includes(node)))
  }
  return chain
}
