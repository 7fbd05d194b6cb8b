/** Approvals by work flow, and the archive. */
import type { FieldDef, SavedValue } from '@/api/fields'
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'
import type { Flag } from '@/api/stored'
import type { OrderItem, OrderQuery } from './order'

/** Archived orders and those under approval name their tags and co-workers in a way of their own. */
export type ApprovalOrder = Omit<OrderItem, 'tags_list' | 'xietong_man_list'> & {
  tags_list?: { id: number; tags_name: string; tags_color?: string }[]
  xietong_man_list?: { id: number; name: string }[]
}

export interface ApprovalQuery extends OrderQuery {
  is_archive?: 1
  select_type?: 'shenpi'
  /** 10 waits for the user, 20 decided by the user. */
  task_state?: 10 | 20
  is_my_create?: 1
  is_copy?: 1
}

/** Orders whose approval waits for the user, was given, was started by the user, or copied to the user. */
interface ApprovalCounts {
  total_dcl_count: number
  total_ycl_count: number
  total_creater_count: number
  total_copy_me_count: number
}

/** What one approver did with an approval. The answers to system fields stand beside these, under their field names. */
export interface ApproverEntry {
  /** 0, like the next two, where the step found nobody to ask. */
  operator: number
  action_customer_id: number
  action_wx_user_id: number
  operatoruser?: { avatar?: string }
  wx_user_avatar?: string
  wx_user_name?: string
  opertaor_avatar?: string
  opertaor_name?: string
  create_time: string
  /** 0 waits, 1 agreed, 2 refused, 3 got a copy. */
  status: number
  advice?: string
  sign_img?: string
  field_list_data?: SavedValue[]
  [fieldName: string]: unknown
}

/** A step in the progress of an approval. */
export interface ApprovalStep {
  approval_node_id: number
  approval_node_name: string
  work_flow_id: number
  /** 0 and 3 started it, 1 approves, 2 gets a copy. */
  task_type: number
  /** 0 waits, 1 agreed, 2 refused, 3 has yet to be copied. */
  task_status: number
  /** 1 one after the other, 2 all must agree, 3 one decides. */
  approval_method?: Flag
  create_time: string
  creater_name?: string
  creater_avatar?: string
  copy_user_list?: { name: string; avatar?: string }[]
  approval_user_list?: ApproverEntry[]
  /** Names of those who have yet to decide. */
  need_approval_list?: string[]
  /** Of the work flow's definition. */
  version?: number
}

/** What an approval can be about: an order, a stock document or an acceptance task. */
export type ApprovalSubject = { order_id: Id } | { spare_inout_id: Id } | { xunjian_task_id: Id }

/** An approval that was opened for a step of its subject. */
export interface ApprovalTask {
  id: number
  order_id?: number
  work_flow_id: number
  /** 1: has to be decided. */
  task_type: Flag
  /** 0 waits, 1 agreed, 2 refused, 3 has yet to be copied. */
  task_status: Flag
  /** Who started it. */
  creater: number
  creater_name: string
  create_time: string
  /** The step of the order that it belongs to, and the built-in kind of that step. */
  order_progress_node_id?: Id
  order_progress_name?: string
  order_progress_true_id?: string
  order_receipt_id?: number
  /** Set once they were chosen. */
  approval_users?: Id[] | string
}

/** Someone who may approve, or get a copy. */
export interface Candidate {
  id: number
  name: string
  depart_name?: string
  avatar?: string
}

/** The step of a work flow at which its subject stands. */
export interface ApprovalNode {
  id: Id
  /** 4: decided on a form of its own. */
  type: Flag
  title: string
  data?: {
    /** Set: approvers are chosen; 2: by whoever started it. */
    approval_type?: Flag
    /** Set: copies are sent to people of one's choice. */
    copy_type?: Flag
    /** Among whom to choose: these, or those with one of these roles; otherwise everybody. */
    approval_range_users?: Candidate[]
    approval_range_roles?: { id: number }[]
    /** 2: one person only. */
    approval_multiple?: Flag
    /** Whether a decision takes an opinion and a signature. */
    is_open_shenhe_yj?: Flag
    is_open_shenhe_sign?: Flag
  }
}

/** A step in the definition of a work flow. */
export interface FlowNode {
  id: Id
  /** The step that it follows. */
  groupId?: Id
  /** 1, 4 and 5 have a title. */
  type: Flag
  title: string
  content: string
}

export interface ApprovalDecision {
  task_id: Id
  /** 1 agrees, 2 refuses. */
  status: 1 | 2
  advice?: string
  sign_img?: string
  /** Answers on the form of the step, and the lines of a stock document. */
  [fieldName: string]: unknown
}

type ChosenPeople = { task_id: Id; [line: string]: unknown } & ({ approval_users: Id[] } | { copy_users: Id[] })

/** Set on endpoints that change orders: lists of orders load anew after them. */
const changes = 'need_reload1'

/** Orders with an approval. Messages come from `get_message_list` of `home.ts`. */
export const get_message_list = post<{ list: ApprovalOrder[] }, { data: ApprovalQuery }>(
  'api/repair/repair_order_show/index',
)
export const order_status_count = post<{ order_count: ApprovalCounts }, { data: ApprovalQuery }>(
  'api/repair/repair_order_show/order_status_count',
)
/** All approvals of a subject, the present one first. */
export const get_order_flow_list = get<{ list: ApprovalTask[] }, ApprovalSubject>(
  'api/work_flow/work_flow_task/get_order_flow_list',
)
export const get_order_progress_flow_list = post<{ list: ApprovalStep[] }, { task_id: Id }>(
  'api/work_flow/work_flow_task/get_order_progress_flow_list',
)
export const get_cur_approve_node = get<{ cur_approval_node_data?: ApprovalNode }, ApprovalSubject>(
  'api/work_flow/work_flow_task/get_cur_approve_node',
)
/** The fields that an approver fills in. Those of an order's step come from `get_node_field` of `order.ts`. */
export const get_node_field = post<FieldDef[], { node_id: Id; node_name: string; work_flow_id: Id }>(
  'api/work_flow/work_flow_field/get_node_field',
)
export const get_work_flow_instance = post<
  { work_flow_instance: { work_flow_name: string; ext_data: FlowNode[] } },
  { work_flow_id: Id; version?: number }
>('api/work_flow/work_flow_instance/get_work_flow_instance')
export const get_order_detail = get('api/work_flow/work_flow_instance/get_work_flow_instance')
export const examine = post('api/repair_app/index/new_index')
export const get_userList = post<
  { list: Candidate[] },
  { data: { page: number; pageSize: number; keyword?: string; role_ids?: Id[] } }
>('api/merchant_user/user/index')
export const add_new_work_flow_user = post<unknown, ChosenPeople>(
  'api/work_flow/work_flow_task/add_new_work_flow_user',
  { changes },
)
export const handle_order_work_flow = post<unknown, ApprovalDecision>(
  'api/work_flow/work_flow_task/handle_order_work_flow',
  { changes },
)
