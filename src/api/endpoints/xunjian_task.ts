/** Acceptance tasks, their objects and records. */
import type { FieldDef, FieldOption } from '@/api/fields'
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'
import type { Count, Flag } from '@/api/stored'

/** A field of an acceptance template with its answer. */
export interface AnsweredField extends FieldDef {
  answer?: unknown
  /** For a `boolean`: 1 normal, 2 abnormal; for the verdict `zongjie`: 0 normal, 1 abnormal. */
  status?: Flag
  arr_val?: (FieldOption & { id: number; indexSet: number })[]
  /** The fields that the chosen option adds. */
  fodderList?: (FieldDef & { field_val?: unknown })[]
}

/** An object to inspect, identified by its type and id together. */
export interface AcceptanceObject {
  /** One of `objectTypes`. */
  object_type: number
  object_id: number
  object_name: string
  equipment_code?: string
  cus_mobile?: string
  /** For departments, machines and parts. */
  customer_id?: number
  /** For parts. */
  equip_id?: number
  /** For points: what they contain. */
  customer_ids?: { id: Id }[]
  depart_ids?: { id: Id }[]
  equip_ids?: { id: Id }[]
  nfc_id?: string
  /** The object's number in its task, from 1. */
  xh?: number
  /** 1: has a record, maybe an unfinished one. */
  is_xunjian?: Flag
  /** 1: the record is unfinished. */
  is_save?: Flag
  /** 1: only groups others and is not inspected itself. */
  only_parent?: Flag
  is_all_xunjian?: Flag
  /** In past approvals, 1: the record was changed since. */
  is_edit?: Flag
  xunjian_record_id?: number
  xunjian_result?: AnsweredField[]
  /** 1: abnormal. */
  xunjian_status?: number
  xunjian_time?: string
  merchant_user_name?: string
  sign_address?: string
  template_id?: number
  template_name?: string
  template_data?: { operationpoint?: FieldDef[]; request?: string; fujian?: { url: string; name?: string }[] }
  lat?: number | string
  lng?: number | string
  address?: string
}

/** A task in lists and cards. */
export interface TaskRow {
  id: number
  order_sn?: string
  plan_name?: string
  group_names?: string
  /** The earliest time to do the task. */
  xunjian_time?: string
  /** The hours within which to do it. */
  require_excute_time?: Count
  /** 1: overdue. */
  is_overrun?: Flag
  /** 0 pending, 1 under way, 2 finished, 3 overdue, 4 suspended. */
  status: number
  is_top?: Flag
  /** 2: the objects must be inspected in their order. */
  is_order?: Flag
  /** 1: objects can only be opened by their code or tag. */
  only_scan?: Flag
  /** 1 under review, 2 approved, 3 refused. */
  shenhe_status?: number
  has_xj_num?: number
  total_xj_num?: number
  xunjian_object?: AcceptanceObject[]
}

export interface TaskReview {
  shenhe_status: number
  shenhe_advice?: string
  shenhe_user_name?: string
  shenhe_time?: string
  shenhe_user_sign?: string
}

/** Phones may keep tasks from older versions of the app, whose types and states can be texts: compare them with `is`. */
export interface AcceptanceTask extends TaskRow {
  is_open_location?: Flag
  /** The radius for records in metres. */
  sign_metres?: Count
  user_ids?: string
  is_open_shenhe?: Flag
  has_appoval_permission?: Flag
  add_appoval_btn?: Flag
  work_flow_id?: number
  /** The current step of its work flow. */
  task_id?: number
  task_status?: number
  /** The inputs for the reviewer. */
  shenhe_ext_data?: Partial<
    Record<
      'is_open_shenhe_yj' | 'is_open_shenhe_yjRequire' | 'is_open_shenhe_sign' | 'is_open_shenhe_signRequire',
      Flag
    >
  >
  task_shnehe_list?: TaskReview[]
}

/** One inspection of one object. */
export interface AcceptanceRecord {
  task_ordinal?: number
  task_id: Id
  /** 0 normal, 1 abnormal. */
  status: 0 | 1
  lat?: number | string
  lng?: number | string
  address?: string
  /** The phone's position. */
  sign_lat: number | string
  sign_lng: number | string
  sign_address: string
  object_id: number
  object_name: string
  object_type: number
  template_id?: number
  template_name?: string
  is_add_order: 0
  /** 1: unfinished. */
  is_save: 0 | 1
  /** The unfinished record that it replaces, else "0". */
  xunjian_record_id: Id
  /** The submitted record that it changes. */
  task_record_id?: number
  result: AnsweredField[]
}

/** The answers are sent as JSON. */
export type SentRecord = Omit<AcceptanceRecord, 'result'> & { result: string; upload_status?: number }

interface TaskQuery {
  page: number
  pageSize: number
  /** -1: all. */
  status?: number
  keyword?: string
  plan_name?: string
  group_id?: Id
  object_name?: string
  xunjian_time?: string[]
  /** The same range, for lists of approvals. */
  task_time?: string[]
  object_id?: Id
  object_type?: number
  /** Tasks under approval. */
  select_type?: 'shenpi'
  /** 10 awaits the user, 20 decided by the user. */
  task_state?: 10 | 20
  is_my_create?: 1
  is_copy?: 1
}

interface SignedField {
  task_id: Id
  object_id: Id
  field_name: string
}

/** Continues (1) or suspends (4) a task, or approves (2) or refuses (3) it. */
type Change = { status: 1 | 4 } | { shenhe_status: 2 | 3; shenhe_advice: string; shenhe_user_sign: string }

export const xunjian_task_list = post<{ list: TaskRow[] }, TaskQuery>('api/xunjian/task/index')
export const xunjian_task_detail = get<AcceptanceTask, { id: Id }>('api/xunjian/task/detail')
export const add_xunjian_record = post<unknown, SentRecord>('api/xunjian/record/add_xj_record')
export const edit_xj_record = post<unknown, SentRecord>('api/xunjian/record/edit_xj_record')
export const task_zhiding = post<unknown, { task_id: Id; is_top: 0 | 1 }>('api/xunjian/task/set_cancel_top_task')
export const task_update_status = post<unknown, { record_ids: Id[] } & Change>('api/xunjian/task/update_task_status')
export const task_delete = post<unknown, { record_ids: Id[] }>('api/xunjian/task/delete')
export const get_xunjian_record_sign_img = get<string, SignedField>('api/xunjian/record/get_xunjian_record_sign_img')
export const get_remote_sign_ur = get<{ is_push?: Flag; url?: string }, SignedField>(
  'api/xunjian/record/get_remote_sign_url',
)
/** The tasks of one object with their results; `zongjie` 0: normal. */
export const get_xj_detail_list = get<
  { list: (TaskRow & { merchant_user_name: string; addtime: string; zongjie: Flag })[] },
  { page: number; pageSize: number; object_id: Id; object_type: number; status?: string }
>('api/xunjian/record/get_xj_detail_list')
