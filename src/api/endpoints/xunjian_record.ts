/** Acceptance records, and the inspection of a single machine or part. */
import type { FieldDef } from '@/api/fields'
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'
import type { Count, Flag } from '@/api/stored'
import type { AnsweredField } from './xunjian_task'

export interface RecordRow {
  id: number
  /** 0 normal, 1 abnormal. */
  status: number
  avatar?: string
  merchant_user_name: string
  addtime: string
  plan_name?: string
  object_name?: string
  task_order_sn?: string
  is_top?: Flag
  xunjian_plan_id?: number
  repair_order_id?: number
}

export interface SavedRecord {
  status: number
  /**
   * Already an array, whereas `SentItemRecord` sends its `result` as one text.
   */
  result: AnsweredField[]
  object_name?: string
  object_type?: number
  address?: string
  lat?: number | string
  lng?: number | string
  merchant_user_name?: string
  xunjian_time?: string
}

/** The inspection of a machine. */
interface ItemData {
  /** 1: abnormal. */
  status: number
  /** 1: inspected, and now read-only. */
  record_status: number
  addtime?: string
  merchant_user_name?: string
  operationpoint?: FieldDef[]
  request?: string
  equipmentdata: { address?: string; lat?: number | string; lng?: number | string }
  xj_plan_data: { is_open_location?: Flag; sign_metres?: Count }
}

/** An order that the record may belong to. */
interface LinkableOrder {
  plan_name: string
  repair_order_id: number
}

/** The first values of the repair order that is reported with the record. */
export interface RepairDefaults {
  equip_id?: number
  equip_part_id?: number
  repair_gdlx_id?: number
  custome_id?: number
}

interface SentItemRecord {
  status: 0 | 1
  /**
   * The answers have to be turned into one text before sending; the type doesn't accept the array
   * itself.
   */
  result: string
  /** 1: also reports a repair. */
  submittype: 0 | 1
  equip_id?: Id
  /**
   * Can be taken from a `LinkableOrder`; left out if the record belongs to no order.
   */
  repair_order_id?: Id
  equip_part_id?: Id
}

interface RecordQuery {
  page: number
  pageSize: number
  status?: string
  keyword?: string
  object_id?: Id
  object_type?: Id
  /**
   * Lets callers add further filters, but also means that a misspelt key isn't reported by the
   * compiler.
   */
  [condition: string]: unknown
}

/**
 * The counts can be texts, so convert them before adding: "3" + 1 gives "31", not 4. Either may
 * also be missing.
 */
type Records = { list: RecordRow[]; normal_count?: number | string; abnormal_count?: number | string }

/**
 * Takes the order as well as the machine, the same pair as `get_xj_recorde_log`, so
 * `record_status` is read for that order.
 */
export const getDataDetail = get<ItemData, { equip_id: Id; repair_order_id: Id }>('api/xunjian/xunjian/equipdetail')
export const getTemplateDetail = get<{ operationpoint?: FieldDef[]; request?: string }, { id: Id }>(
  'api/xunjian/template/detail',
)
export const getXunEquipOrderList = get<LinkableOrder[], { equip_id: Id }>('api/xunjian/plan/onlinelist')
/**
 * The answer can be null, so check it before reading the defaults for a repair, which `submittype`
 * 1 asks for.
 */
export const addXunRecord = post<RepairDefaults | null, SentItemRecord>('api/xunjian/record/addpost')
/**
 * The query may be passed flat or wrapped in `data`; the type accepts both.
 */
export const getXunLog = post<Records, RecordQuery | { data: RecordQuery }>('api/xunjian/record/index')
export const getXunLogDetail = get<SavedRecord, { id: Id }>('api/xunjian/record/detail')
/**
 * Nothing to show has two forms, null or an object without `result`, and callers must handle both.
 */
export const get_xj_recorde_log = get<{ result?: AnsweredField[] } | null, { equip_id: Id; repair_order_id: Id }>(
  'api/xunjian/xunjian/getrecordmsg',
)
