/*
 * Keeps the results of inspected objects in one list and offers the lookups and the write that
 * work on it. The seeded rows answer the template fields with examples; later uploads are put in
 * front, so a plain find returns the latest match. Saving does not validate, so recordError has to
 * be asked before keepRecord is called.
 */
import { objectTypes } from '../../src/api/endpoints/objectTypes.ts'
import type { AcceptanceObject, AnsweredField, SentRecord } from '../../src/api/endpoints/xunjian_task'
import type { SavedRecord } from '../../src/api/endpoints/xunjian_record'
import type { FieldDef } from '../../src/api/fields'
import { acceptanceTasks, templates } from './acceptance.ts'
import { machines } from '../machines/machines.ts'
import type { Order } from '../orders/orders.ts'
import { FILES } from '../pictures.ts'
import { nextId, same, seededRows } from '../tools.ts'
import type { Member, World } from '../world.ts'

/** An object's result in a task (one for each inspector), in an acceptance order, or in neither. */
export interface StoredRecord extends SavedRecord {
  id: number
  /**
   * 0 for a record made outside a task.
   */
  task_id: number
  object_id: number
  /**
   * 1 is counted as abnormal and 0 as normal in the record list.
   */
  status: 0 | 1
  /**
   * 1 marks a draft, which recordsOfObject leaves out.
   */
  is_save: 0 | 1
  /**
   * Sorted as text, so all values need one format whose text order is also the time order.
   */
  addtime: string
  avatar?: string
  sign_address?: string
  /**
   * Absent or 0 when the record belongs to no order; recordInOrder skips both.
   */
  repair_order_id?: number
}

/** Newest first: last month's task, and the first machine of each acceptance order. */
export const acceptanceRecords = seededRows((world): StoredRecord[] => {
  const done = acceptanceTasks(world).find(({ status }) => status === 2)!
  const ofTask = done.xunjian_object.map(
    ({ object_type, object_id, object_name, address, lat, lng, template_data }, index): StoredRecord => {
      // The second object is the abnormal one, so the sample holds both kinds of status.
      const bad = index === 1
      const { name: merchant_user_name, avatar } = world.accounts[2].user
      const time = world.at(-29, 9 + index)
      return {
        id: index + 1,
        task_id: done.id,
        object_type,
        object_id,
        object_name,
        address,
        lat,
        lng,
        status: bad ? 1 : 0,
        is_save: 0,
        merchant_user_name,
        avatar,
        addtime: time,
        xunjian_time: time,
        result: template_data!.operationpoint!.map(field => ({ ...field, ...exampleAnswer(field, bad) })),
      }
    },
  )
  const ofOrders = world.orders
    .filter(({ is_xunjian_order }) => is_xunjian_order)
    .map((order, index): StoredRecord => {
      // The first machine is used without a check, so each seeded acceptance order needs a
      // customer with at least one machine. Ids continue after those of the task: with 9 task
      // records, the first order record gets 9 + 0 + 1 = 10.
      const [machine] = machinesToInspect(world, order)
      const time = order.xj_data!.xunjian_time!
      return {
        id: ofTask.length + index + 1,
        task_id: 0,
        repair_order_id: order.id,
        object_type: objectTypes.machine,
        object_id: machine.id,
        object_name: machine.name,
        status: 0,
        is_save: 0,
        merchant_user_name: order.repair_man_name,
        addtime: time,
        xunjian_time: time,
        result: templates.machine.template_data.operationpoint!.map(field => ({
          ...field,
          ...exampleAnswer(field, false),
        })),
      }
    })
  return [...ofOrders, ...ofTask].sort((one, other) => other.addtime.localeCompare(one.addtime))
})

/** An acceptance order is for all machines of its customer. */
export const machinesToInspect = (world: World, { custome_id }: Order) =>
  machines(world).filter(machine => same(machine.custome_id, custome_id))

/** The record of a machine in an acceptance order. Machines can also be inspected without an order. */
export const recordInOrder = (world: World, order_id: unknown, machine_id: unknown) =>
  acceptanceRecords(world).find(
    ({ repair_order_id, object_type, object_id }) =>
      !!repair_order_id &&
      same(repair_order_id, order_id) &&
      same(object_type, objectTypes.machine) &&
      same(object_id, machine_id),
  )

function exampleAnswer({ fieldName, fieldType }: FieldDef, bad: boolean): Partial<AnsweredField> {
  // Must come before the boolean case: the verdict is itself a boolean field and would otherwise
  // get the same answer in good and bad records.
  if (fieldName === 'zongjie') return bad ? { answer: 2, status: '1' } : { answer: 1, status: '0' }
  if (fieldType === 'boolean') return { answer: '1', status: '1' }
  if (fieldType === 'image') return { answer: [{ url: `${FILES}photo/${bad ? 2 : 1}.svg`, uuid: '1' }] }
  if (fieldType === 'radio') return { answer: '无' }
  return { answer: ['video', 'file'].includes(fieldType) ? [] : '' }
}

type ObjectKey = Pick<AcceptanceObject, 'object_type' | 'object_id'>

/**
 * Compares the type as well as the id, since objects of different types come from separate lists
 * and may share an id.
 */
const isOf =
  (task_id: unknown, { object_type, object_id }: ObjectKey) =>
  (record: StoredRecord) =>
    same(record.task_id, task_id) && same(record.object_type, object_type) && same(record.object_id, object_id)

/** All submitted records of an object, newest first. */
export const recordsOfObject = (world: World, object: Record<keyof ObjectKey, unknown>) =>
  acceptanceRecords(world).filter(
    one => !one.is_save && same(one.object_type, object.object_type) && same(one.object_id, object.object_id),
  )

/**
 * Takes the newest record whichever inspector made it, and includes drafts, unlike
 * recordsOfObject.
 */
export const recordInTask = (world: World, task_id: unknown, object: ObjectKey) =>
  acceptanceRecords(world).find(isOf(task_id, object))

/** The inspector and the time of a record. */
export const madeBy = (world: World, { user }: Member) => ({
  merchant_user_name: user.name,
  avatar: user.avatar,
  addtime: world.now(),
  xunjian_time: world.now(),
})

/**
 * Saves a record. Each inspector has one per object, so a second upload replaces the first. Edits send the record's id.
 */
export function keepRecord(world: World, { result, ...sent }: SentRecord, member: Member) {
  const records = acceptanceRecords(world)
  // Task and object must match in both cases, so a task_record_id belonging to another task finds
  // nothing and the upload becomes a new record.
  const index = records.findIndex(
    record =>
      isOf(sent.task_id, sent)(record) &&
      (sent.task_record_id ? same(record.id, sent.task_record_id) : record.merchant_user_name === member.user.name),
  )
  // Read before the splice, after which the same index would point to another record. An index of
  // -1 yields undefined here and so a fresh id.
  const id = records[index]?.id ?? nextId(records)
  if (index >= 0) records.splice(index, 1)
  const answers = JSON.parse(result) as AnsweredField[]
  // madeBy is spread last, so a replacement also takes the current member and time, which keeps
  // its place at the front correct. task_id becomes a number because rowOf in inspectionSites.ts
  // compares it strictly.
  records.unshift({ ...sent, id, task_id: Number(sent.task_id), result: answers, ...madeBy(world, member) })
}

/** Returns the reason to refuse a record, if any. Drafts may lack answers, but every file must have been uploaded. */
export function recordError({ result, is_save }: Pick<SentRecord, 'result' | 'is_save'>): string | undefined {
  for (const { name, display, is_require, answer, fodderList = [] } of JSON.parse(result) as AnsweredField[]) {
    // Only entries with a url count as files, so an answer that is a list of plain texts skips the
    // upload check.
    const files = Array.isArray(answer) ? (answer as { url?: string }[]).filter(({ url }) => url !== undefined) : []
    if (files.some(({ url }) => !url!.startsWith('http'))) return `${name}上传错误，请重新上传`
    // Follow-up fields hold their answer in field_val and are brought to the same shape first. A
    // missing display counts as shown, a missing is_require as optional, and a field with display
    // 0 is passed over even when required.
    const empty = [{ name, display, is_require, answer }, ...fodderList.map(one => ({ ...one, answer: one.field_val }))]
      .filter(field => Number(field.display ?? 1) && Number(field.is_require))
      .find(({ answer }) => !answer || (Array.isArray(answer) && !answer.length))
    if (!is_save && empty) return `${empty.name}为必填项，请输入或选择后提交`
  }
}
