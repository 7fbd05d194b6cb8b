/*
 * Connects the app's approval requests to the engine in workFlow.ts. Lists and counts find
 * approvals that concern a member and turn them into orders, while the work_flow_task endpoints
 * look up one approval and show it, assign people or save a decision. Code that reads approvals
 * calls createEarlierApprovals first, so keep that order in new endpoints. Checks of turn and
 * right are left to choose and decide, which throw a Refusal. The last endpoints read the flow
 * definitions and the accounts.
 */
import type { OrderQuery } from '../../src/api/endpoints/order'
import type { ApprovalOrder, ApprovalTask, Candidate } from '../../src/api/endpoints/work_flow'
import type { Id } from '../../src/api/id'
import { flows, type FlowStep, roles } from './flows.ts'
import { nodeFrom, progressOf } from './flowViews.ts'
import { createEarlierApprovals, flowStepOf } from '../orders/orderApprovals.ts'
import { findOrder } from '../orders/orderLists.ts'
import { ordersOf } from '../orders/orders.ts'
import { search } from '../orders/search.ts'
import { type Handlers, Refusal, Success } from '../answer.ts'
import { listOf, pageOf, same } from '../tools.ts'
import {
  type Approval,
  approvals,
  approvalsOf,
  choose,
  decide,
  type Decision,
  isOpen,
  needsPeople,
  stageOf,
  waitingFor,
} from './workFlow.ts'
import type { Member, World } from '../world.ts'

type ApprovalQuery = OrderQuery & Partial<Record<'is_archive' | 'task_state' | 'is_my_create' | 'is_copy', number>>

/**
 * Approvers count once they have decided. People who get a copy keep status 0, so being in the
 * step is enough for them, but not while the stage has status 3, when the copies aren't sent.
 */
const tookPart = (approval: Approval, { user }: Member, kind: FlowStep['kind']) =>
  approval.stages.some(
    ({ step, status, participants }) =>
      step.kind === kind &&
      status !== 3 &&
      participants.some(one => one.user.id === user.id && (one.status || kind === 'copy')),
  )

/** The ways in which an approval can concern a member. */
const ways = {
  // Covers two kinds of waiting: it's the member's turn to decide, or he started the approval and
  // has to choose people for its current step.
  waiting: (approval: Approval, { user }: Member) =>
    waitingFor(approval).some(({ id }) => id === user.id) ||
    (needsPeople(approval) && approval.initiator.id === user.id),
  handled: (approval: Approval, member: Member) => tookPart(approval, member, 'decide'),
  started: (approval: Approval, { user }: Member) => approval.initiator.id === user.id,
  copied: (approval: Approval, member: Member) => tookPart(approval, member, 'copy'),
}

/** Undefined if the query is for orders, not for approvals. */
function wayAsked({ task_state, is_my_create, is_copy }: ApprovalQuery): keyof typeof ways | undefined {
  if (is_my_create) return 'started'
  if (is_copy) return 'copied'
  // With 20 the answer is handled, with another value waiting. Without a task_state the function
  // ends with undefined, and the list falls back to plain orders.
  if (task_state) return same(task_state, 20) ? 'handled' : 'waiting'
}

/** The orders whose approvals concern a member in this way, even if he may not see them otherwise. */
function concerning(world: World, way: keyof typeof ways, member: Member) {
  createEarlierApprovals(world)
  const found = approvals(world).filter(approval => ways[way](approval, member))
  // Approvals of stock documents or acceptance tasks have no order_id and become 0, which is meant
  // to match no order. The set also merges several approvals of one order, so it's listed once, in
  // the sequence of world.orders.
  const ids = new Set(found.map(({ about }) => ('order_id' in about ? Number(about.order_id) : 0)))
  return world.orders.filter(({ id }) => ids.has(id))
}

/**
 * Counts orders, not approvals: two waiting approvals of the same order give 1.
 */
export const waitingApprovals = (world: World, member: Member) => concerning(world, 'waiting', member).length

/**
 * The status is that of the current stage, so it can be 3 while copies wait for a choice. The
 * values in more come last and replace fields of the same name.
 */
const taskOf = ({ id, flow, initiator, time, more, ...approval }: Approval): ApprovalTask => ({
  id,
  work_flow_id: flow.id,
  task_type: 1,
  task_status: stageOf({ ...approval, id, flow, initiator, time, more }).status,
  creater: initiator.id,
  creater_name: initiator.name,
  create_time: time,
  ...more,
})

/** Approvals by work flow, and the orders of their lists and of the archive. */
export function approvalHandlers(world: World): Handlers {
  const path = 'api/work_flow/work_flow_task'
  // Finds an approval by id or refuses, so the endpoints below can use the result without checking
  // it.
  const task = (id: Id) => {
    createEarlierApprovals(world)
    const found = approvals(world).find(approval => same(approval.id, id))
    if (!found) throw new Refusal('审核记录不存在')
    return found
  }

  return {
    'api/repair/repair_order_show/index'(query: ApprovalQuery, member): { list: ApprovalOrder[] } {
      const way = wayAsked(query)
      const orders = way
        ? concerning(world, way, member)
        : ordersOf(world, member).filter(({ is_archive }) => !is_archive === !query.is_archive)
      const list = pageOf(search(orders, query, member, world), query).map(order => ({
        ...order,
        tags_list: order.tags_list?.map(({ id, name, color }) => ({ id, tags_name: name, tags_color: color })),
        xietong_man_list: order.coworkers,
      }))
      return { list }
    },
    'api/repair/repair_order_show/order_status_count'(query: ApprovalQuery, member) {
      // Applies the same search as the list but no paging, so a count covers all pages.
      const count = (way: keyof typeof ways) => search(concerning(world, way, member), query, member, world).length
      return {
        order_count: {
          total_dcl_count: count('waiting'),
          total_ycl_count: count('handled'),
          total_creater_count: count('started'),
          total_copy_me_count: count('copied'),
        },
      }
    },

    [`${path}/get_order_flow_list`](about: object) {
      createEarlierApprovals(world)
      return { list: approvalsOf(world, about).map(taskOf) }
    },
    [`${path}/get_order_progress_flow_list`]: ({ task_id }: { task_id: Id }) => ({ list: progressOf(task(task_id)) }),
    [`${path}/get_cur_approve_node`](about: { order_id?: Id }, member) {
      createEarlierApprovals(world)
      const [latest] = approvalsOf(world, about)
      // For an order, the step follows from the order itself, even if no approval has started. For
      // other subjects it's the current step of the newest approval, as long as that is open;
      // otherwise the app gets null.
      const step = about.order_id
        ? flowStepOf(world, findOrder(world, member, about.order_id))
        : latest && isOpen(latest) && stageOf(latest).step
      return { cur_approval_node_data: step ? nodeFrom(world, step) : null }
    },
    [`${path}/add_new_work_flow_user`](sent: { task_id: Id; approval_users?: Id[]; copy_users?: Id[] }, member) {
      // The presence of copy_users decides, even if the list is empty. The kind must match the
      // current step, or choose refuses the request.
      const kind = sent.copy_users ? 'copy' : 'decide'
      choose(world, task(sent.task_id), member, kind, listOf(sent.copy_users ?? sent.approval_users), sent)
      return new Success(kind === 'copy' ? '已抄送' : '已选择审核人')
    },
    // task_id is taken out here because decide stores the fields it doesn't know as the
    // participant's form values.
    [`${path}/handle_order_work_flow`]({ task_id, ...sent }: Decision & { task_id: Id }, member) {
      decide(world, task(task_id), member, sent)
      return new Success('审核成功')
    },

    'api/work_flow/work_flow_instance/get_work_flow_instance'({ work_flow_id }: { work_flow_id: Id }) {
      const flow = flows.find(({ id }) => same(id, work_flow_id))
      if (!flow) throw new Refusal('审批流程不存在')
      const types = { start: 1, decide: 1, copy: 5 }
      // Links the steps into a chain through groupId. Flow 3 has the steps 30 to 33, so their
      // groupIds are 0, 30, 31 and 32. A step with a form gets type 4 whatever its kind, such as
      // step 21.
      const ext_data = flow.steps.map(({ id, title, content, kind, fields }, index) => ({
        id,
        title,
        content,
        type: fields ? 4 : types[kind],
        groupId: index ? flow.steps[index - 1].id : 0,
      }))
      return { work_flow_instance: { work_flow_name: flow.name, ext_data } }
    },
    'api/work_flow/work_flow_field/get_node_field': ({ node_id }: { node_id: Id }) =>
      flows.flatMap(({ steps }) => steps).find(({ id }) => same(id, node_id))?.fields ?? [],

    'api/merchant_user/user/index'({
      keyword = '',
      role_ids,
      ...query
    }: {
      keyword?: string
      role_ids?: Id[]
      page: number
      pageSize: number
    }) {
      const wanted = listOf(role_ids).map(Number)
      const found = world.accounts.filter(
        ({ user, role }) =>
          `${user.name}${role}`.includes(keyword) &&
          (!wanted.length || wanted.includes(roles.find(({ name }) => name === role)?.id ?? 0)),
      )
      const list = found.map(({ user: { id, name, avatar, mobile }, role }): Candidate & { mobile: string } => ({
        id,
        name,
        avatar,
        mobile,
        depart_name: role,
      }))
      // The total is taken before paging, so the app can tell whether more pages follow.
      return { list: pageOf(list, query), total: list.length }
    },
  }
}
