/** Approvals by work flow, and the archive. */
import type { FieldDef, SavedValue } from '@/api/fields'
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'
import type { Flag } from '@/api/stored'
import type { OrderItem, OrderQuery } from './order'

/** Archived orders and those under approval use other keys for tags and coworkers. */
export type ApprovalOrder = Omit<OrderItem, 'tags_list' | 'xietong_man_list'> & {
  tags_list?: { id: number; tags_name: string; tags_color?: string }[]
  xietong_man_list?: { id: number; name: string }[]
}

export interface ApprovalQuery extends OrderQuery {
  is_archive?: 1
  select_type?: 'shenpi'
  /** 10 awaits the user, 20 decided by the user. */
  task_state?: 10 | 20
  is_my_create?: 1
  is_copy?: 1
}

/** The numbers of orders whose approval awaits the user, or was decided by, started by or copied to the user. */
interface ApprovalCounts {
  total_dcl_count: number
  total_ycl_count: number
  total_creater_count: number
  total_copy_me_count: number
}

/** An approver's decision. Answers to system fields are further keys, named after the fields. */
export interface ApproverEntry {
  /** 0, like the next two, if the step has no approver. */
  operator: Id
  action_customer_id: number
  action_wx_user_id: number
  operatoruser?: { avatar?: string }
  wx_user_avatar?: string
  wx_user_name?: string
  opertaor_avatar?: string
  opertaor_name?: string
  create_time: string
  /** 0 pending, 1 approved, 2 refused, 3 got a copy. */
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
  /** 0 and 3: the start; 1: a decision; 2: copies. */
  task_type: number
  /** 0 pending, 1 approved, 2 refused, 3 copies not sent yet. */
  task_status: number
  /** 1 one after the other, 2 all must agree, 3 one decides. */
  approval_method?: Flag
  create_time: string
  creater_name?: string
  creater_avatar?: string
  copy_user_list?: { name: string; avatar?: string }[]
  approval_user_list?: ApproverEntry[]
  /** Names of approvers who haven't decided yet. */
  need_approval_list?: string[]
  /** The version of the work flow. */
  version?: number
}

/** The subject of an approval: an order, a stock document or an acceptance task. */
export type ApprovalSubject = { order_id: Id } | { spare_inout_id: Id } | { xunjian_task_id: Id }

/** The approval of one step of its subject. */
export interface ApprovalTask {
  id: number
  order_id?: number
  work_flow_id: number
  /** 1: needs a decision. */
  task_type: number
  /** 0 pending, 1 approved, 2 refused, 3 copies not sent yet. */
  task_status: number
  /** The initiator. */
  creater: number
  creater_name: string
  create_time: string
  /** The id, name and built-in kind of the order's step. */
  order_progress_node_id?: Id
  order_progress_name?: string
  order_progress_true_id?: string
  order_receipt_id?: number
  /** Missing until chosen. */
  approval_users?: Id[] | string
}

/** A person who may approve or get a copy. */
export interface Candidate {
  id: number
  name: string
  depart_name?: string
  avatar?: string
}

/** The current step of the subject's work flow. */
export interface ApprovalNode {
  id: Id
  /** 4: the decision has its own form. */
  type: number
  title: string
  data?: {
    /** Above 0: approvers are chosen; 2: by the initiator. */
    approval_type?: number
    /** Above 0: the recipients of copies are chosen. */
    copy_type?: number
    /** The people to choose from, by name or by role; otherwise everybody. */
    approval_range_users?: Candidate[]
    approval_range_roles?: { id: number }[]
    /** 2: one person only. */
    approval_multiple?: Flag
    /** Whether a decision asks for an opinion and a signature. */
    is_open_shenhe_yj?: Flag
    is_open_shenhe_sign?: Flag
  }
}

/** A step in the definition of a work flow. */
export interface FlowNode {
  id: Id
  /** The id of the previous step. */
  groupId?: Id
  /** 1, 4 and 5 have a title. */
  type: number
  title: string
  content: string
}

export interface ApprovalDecision {
  task_id: Id
  /** 1 approves, 2 refuses. */
  status: 1 | 2
  advice?: string
  sign_img?: string
  /** Answers to the step's form, and the lines of a stock document. */
  [fieldName: string]: unknown
}

type ChosenPeople = { task_id: Id; [line: string]: unknown } & ({ approval_users: Id[] } | { copy_users: Id[] })

/** For endpoints that change orders: order lists reload after them. */
const changes = 'need_reload1'

/** Orders: under approval, in the archive or of a machine's part. `home.ts` has a function of this name for messages. */
export const get_message_list = post<{ list: ApprovalOrder[] }, { data: ApprovalQuery }>(
  'api/repair/repair_order_show/index',
)
export const order_status_count = post<{ order_count: ApprovalCounts }, { data: ApprovalQuery }>(
  'api/repair/repair_order_show/order_status_count',
)
/** All approvals of a subject, the current one first. */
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
// No page calls these two. They load a work flow, and the home page's data.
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
