import type { AcceptanceObject, AcceptanceRecord } from '@/api/endpoints/xunjian_task'
import type { Answers, FieldDef } from '@/api/fields'
import { is } from '@/api/flags'
import type { Id } from '@/api/id'
import { stored } from '@/api/stored'
import type { Position } from '@/platform/position'
import { resultOf, verdictOf } from './result'

/** Whether the server has a submitted record, which a new one then edits. */
const isSubmitted = ({ is_xunjian, is_save }: AcceptanceObject) => is(is_xunjian, 1) && !is(is_save, 1)

/** Whether the record of an object is the user's own. */
export const isOwn = ({ merchant_user_name }: Pick<AcceptanceObject, 'merchant_user_name'>) =>
  merchant_user_name === stored.user?.name

/** The unfinished record that a new one replaces, or the submitted record that it edits. */
export const previousIds = (object: AcceptanceObject) => ({
  xunjian_record_id: is(object.is_save, 1) ? (object.xunjian_record_id ?? '0') : '0',
  task_record_id: isSubmitted(object) ? object.xunjian_record_id : undefined,
})

/** The address of a position in one line. */
export const placeName = ({ address }: Position) =>
  address ? address.city + address.district + address.street + address.streetNum + address.poiName : ''

interface RecordInput {
  task_id: Id
  /** The server's last version. */
  object: AcceptanceObject
  fields: FieldDef[]
  answers: Answers
  /** 1: unfinished. */
  is_save: 0 | 1
  /** The phone's position. */
  here?: Position
}

export function recordOf({ task_id, object, fields, answers, is_save, here }: RecordInput): AcceptanceRecord {
  const { xh, lat, lng, address, object_id, object_name, object_type, template_id, template_name } = object
  return {
    task_ordinal: xh,
    task_id,
    status: verdictOf(answers, object.xunjian_status),
    lat,
    lng,
    address,
    sign_lat: here?.lat ?? '',
    sign_lng: here?.lng ?? '',
    sign_address: here ? placeName(here) : '',
    object_id,
    object_name,
    object_type,
    template_id,
    template_name,
    is_add_order: 0,
    is_save,
    ...previousIds(object),
    result: resultOf(fields, answers),
  }
}
