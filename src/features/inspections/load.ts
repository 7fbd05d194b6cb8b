import { type AcceptanceTask, xunjian_task_detail } from '@/api/endpoints/xunjian_task'
import type { Id } from '@/api/id'
import type { Reply } from '@/api/request'
import { type OfflineTask, offlineTask, removeIfFinished, withRecords } from './offline'
import { progressOf } from './tree'
import { catchUp } from './upload'

export interface LoadedTask {
  /** The server's last version. */
  serverTask: AcceptanceTask
  /** Set for offline tasks. */
  offline?: OfflineTask
}

/** Loads a task from the phone if it is offline, else from the server. */
export async function loadTask(task_id: Id): Promise<Reply<LoadedTask>> {
  const offline = await offlineTask(task_id)
  if (offline) await removeIfFinished(offline)
  if (offline && !offline.removed) {
    // The app may have ended after an upload, before the task was reloaded.
    void catchUp(offline)
    return { code: 1, msg: '', data: { serverTask: offline.task, offline } }
  }
  const reply = await xunjian_task_detail({ id: task_id })
  return { ...reply, data: reply.data && { serverTask: reply.data } }
}

/** Returns the task as the user sees it, with the records on the phone. */
export function shownTask({ serverTask, offline }: LoadedTask): AcceptanceTask {
  const task = offline ? withRecords(offline) : serverTask
  const { total, done } = progressOf(task.xunjian_object)
  return { ...task, total_xj_num: total, has_xj_num: done }
}
