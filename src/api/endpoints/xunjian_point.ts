/** Acceptance points: places with something to inspect. */
import type { FieldDef, SavedValue } from '@/api/fields'
import type { Id, Reference } from '@/api/id'
import { get, post } from '@/api/request'

export interface PointRow {
  id: number
  location_name: string
  address?: string
  create_time: string
  user_name: string
}

export interface Point extends PointRow {
  lat?: number | string
  lng?: number | string
  network_id?: number
  network_name?: string
  /**
   * These three lists hold `Reference` entries, but `SentPoint` takes plain numbers, so they must
   * be converted before an edit is sent.
   */
  customer_ids?: Reference[]
  depart_ids?: Reference[]
  equip_ids?: Reference[]
  self_field_list?: SavedValue[]
}

/** Answers to the company's fields are further keys. */
interface SentPoint {
  id?: Id
  lat?: number | string
  lng?: number | string
  network_id?: Id
  /**
   * Unlike the position, the three lists are required: a point without customers sends an empty
   * array.
   */
  customer_ids: number[]
  depart_ids: number[]
  equip_ids: number[]
  /**
   * Because of this signature, a misspelt optional key such as `latt` compiles as a further field.
   */
  [fieldName: string]: unknown
}

export const xj_point_list = post<{ list: PointRow[] }, { page: number; pageSize: number; keyword?: string }>(
  'api/xunjian/XunjianLocation/index',
)
export const add_xj_point = post<unknown, SentPoint>('api/xunjian/XunjianLocation/add_post')
export const edit_xj_point = post<unknown, SentPoint>('api/xunjian/XunjianLocation/edit_post')
export const xj_point_detial = get<Point, { id: Id }>('api/xunjian/XunjianLocation/detail')
export const del_xj_point = get<unknown, { id: Id }>('api/xunjian/XunjianLocation/delete', { writes: true })
/**
 * Defines the company's fields. Their answers are read from `self_field_list` of `Point`, but sent
 * as separate keys of `SentPoint`.
 */
export const addXunJianIndex = get<{ list: FieldDef[] }>('api/xunjian/xunjian_location_field/index')
