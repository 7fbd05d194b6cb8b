import { type AcceptanceTask, xunjian_task_detail } from '@/api/endpoints/xunjian_task'
import type { Reply } from '@/api/request'
import { type PhoneTask, phoneTask, withRecords } from './phone'
import { progressOf } from './tree'
import { settle } from './upload'

export interface LoadedTask {
  /** As the server told it last. */
  known: AcceptanceTask
  /** It is worked without a network. */
  phone?: PhoneTask
}

/** A task from the phone, if it lies there, else from the server. */
export async function loadTask(task_id: number | string): Promise<Reply<LoadedTask>> {
  const phone = await phoneTask(task_id)
  // The app may have ended after the server took the records and before it said so.
  if (phone) void settle(phone)
  if (phone) return { code: 1, msg: '', data: { known: phone.task, phone } }
  const reply = await xunjian_task_detail({ id: task_id })
  return { ...reply, data: reply.data && { known: reply.data } }
}

/** The task as the user sees it, with what was done on the phone. */
export function shownTask({ known, phone }: LoadedTask): AcceptanceTask {
  const task = phone ? withRecords(phone) : known
  const { total, done } = progressOf(task.xunjian_object)
  return { ...task, total_xj_num: total, has_xj_num: done }
}
