/*
 * Translates flow steps and running approvals into the numbers and field names that the app
 * expects. nodeFrom works from the definition alone, so it also suits a step that hasn't started;
 * progressOf reads the stages reached so far.
 */
import type { ApprovalNode, ApprovalStep, ApproverEntry } from '../../src/api/endpoints/work_flow'
import type { FlowStep } from './flows.ts'
import { type Approval, type Participant, people } from './workFlow.ts'
import type { World } from '../world.ts'

/** A step in the app's format: who can be chosen, and what a decision needs. */
export function nodeFrom(world: World, { id, title, ...step }: FlowStep): ApprovalNode {
  // Step 71 of lossFlow, where the initiator picks one approver by role, gives approval_type 2,
  // approval_multiple 2 and approval_range_roles with the ids 1 and 2. Without users or roles, the
  // range keys are left out.
  return {
    id,
    title,
    type: step.fields ? 4 : 1,
    data: {
      approval_type: step.chosen && step.kind === 'decide' ? 2 : 0,
      approval_multiple: step.chosen === 'one' ? 2 : 1,
      copy_type: step.chosen && step.kind === 'copy' ? 1 : 0,
      is_open_shenhe_yj: 1,
      is_open_shenhe_sign: step.sign ?? 0,
      ...(step.chosen && step.users && { approval_range_users: people(world, step.users) }),
      ...(step.chosen && step.roles && { approval_range_roles: step.roles.map(role => ({ id: role })) }),
    },
  }
}

const kinds = { start: 0, decide: 1, copy: 2 }

/** The progress of an approval, step by step. */
export const progressOf = ({ stages, flow, initiator }: Approval): ApprovalStep[] =>
  stages.map(({ step, status, time, participants }) => ({
    approval_node_id: step.id,
    approval_node_name: step.title,
    work_flow_id: flow.id,
    version: 1,
    task_type: kinds[step.kind],
    task_status: status,
    approval_method: step.method ?? 0,
    create_time: time,
    creater_name: initiator.name,
    creater_avatar: initiator.avatar,
    copy_user_list: step.kind === 'copy' ? participants.map(({ user: { name, avatar } }) => ({ name, avatar })) : [],
    approval_user_list: step.kind === 'decide' ? participants.filter(one => one.status).map(entryOf) : [],
    need_approval_list: participants.filter(one => !one.status && status === 0).map(({ user }) => user.name),
  }))

/**
 * The form's values come first, so an answer named like a fixed field, such as status, can't
 * replace it.
 */
const entryOf = ({ user, status, time, advice, sign_img, values, self_fields }: Participant): ApproverEntry => ({
  ...values,
  operator: user.id,
  action_customer_id: 0,
  action_wx_user_id: 0,
  opertaor_name: user.name,
  status,
  opertaor_avatar: user.avatar,
  create_time: time,
  advice,
  sign_img,
  field_list_data: self_fields,
})
