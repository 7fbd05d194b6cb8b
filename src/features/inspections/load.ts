import { type AcceptanceTask, xunjian_task_detail } from '@/api/endpoints/xunjian_task'
import type { Id } from '@/api/id'
import type { Reply } from '@/api/request'
import { leaveFinished, type OfflineTask, offlineTask, withRecords } from './offline'
import { progressOf } from './tree'
import { catchUp } from './upload'

export interface LoadedTask {
  /** As the server told it last. */
  known: AcceptanceTask
  /** Set while the task is worked without a network. */
  offline?: OfflineTask
}

/** A task from the phone, if it lies there, else from the server. */
export async function loadTask(task_id: Id): Promise<Reply<LoadedTask>> {
  const offline = await offlineTask(task_id)
  if (offline) await leaveFinished(offline)
  if (offline && !offline.gone) {
    // The app may have ended after the server took the records and before it said so.
    void catchUp(offline)
    return { code: 1, msg: '', data: { known: offline.task, offline } }
  }
  const reply = await xunjian_task_detail({ id: task_id })
  return { ...reply, data: reply.data && { known: reply.data } }
}

/** The task as the user sees it, with what was done on the phone. */
export function shownTask({ known, offline }: LoadedTask): AcceptanceTask {
  const task = offline ? withRecords(offline) : known
  const { total, done } = progressOf(task.xunjian_object)
  return { ...task, total_xj_num: total, has_xj_num: done }
}
