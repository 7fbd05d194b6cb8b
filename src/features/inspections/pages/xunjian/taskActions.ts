/*
 * Defines the menu of actions on a whole acceptance task: pinning, enabling, suspending and
 * deleting. Each entry decides from the task and the user's rights whether it is offered, then
 * runs through the submit function of its context. A change goes to the server first and reaches
 * the copy on the phone only if the server accepts it, so the two don't drift apart after a
 * refusal.
 */
import { type AcceptanceTask, task_delete, task_update_status, task_zhiding } from '@/api/endpoints/xunjian_task'
import { is } from '@/api/flags'
import { succeeded } from '@/api/request'
import { can, isAdmin } from '@/api/rights'
import type { TaskApproval } from '@/features/inspections/approval'
import { isOpen } from '@/features/inspections/objects'
import {
  type OfflineTask,
  removeOfflineTask,
  unsentOf,
  unsubmittedFiles,
  updateOfflineTask,
} from '@/features/inspections/offline'
import { currentPage, leave } from '@/navigation/stack'
import { confirmRemoval } from '@/ui/dialogs'
import type { Action, ActionContext } from '@/ui/records/actions'

/** A task and, if it is offline, its data on the phone. */
export interface Subject {
  task: AcceptanceTask
  offline?: OfflineTask
  approval?: TaskApproval
}
type Table = Action<Subject>[]

const may = (code: string) => isAdmin() || can('xunjian', code)

/** Sends a change, and applies it to an offline task, too. */
const changes =
  (
    send: (task: AcceptanceTask) => ReturnType<typeof task_zhiding>,
    newValues: (task: AcceptanceTask) => Partial<AcceptanceTask>,
  ) =>
  async ({ task, offline }: Subject, { submit }: ActionContext) => {
    await submit(async () => {
      const reply = await send(task)
      if (succeeded(reply) && offline) await updateOfflineTask(offline, newValues(task))
      return reply
    })
  }

/**
 * Status 1 enables a task and 4 suspends it.
 */
const setStatus = (status: 1 | 4) =>
  changes(
    ({ id }) => task_update_status({ record_ids: [id], status }),
    () => ({ status }),
  )

const isPinned = ({ task }: Subject) => is(task.is_top, 1)
const setPin = (is_top: 0 | 1) =>
  changes(
    ({ id: task_id }) => task_zhiding({ task_id, is_top }),
    () => ({ is_top }),
  )

async function remove({ task, offline }: Subject, { submit }: ActionContext) {
  const unsent = offline ? unsentOf(offline).length : 0
  // These files belong to forms that were begun but never submitted, so the count of unsent
  // records doesn't cover them.
  const files = offline ? (await unsubmittedFiles(offline)).length : 0
  // A count of 0 is filtered out: 2 records and 0 files give a message that mentions only the
  // records.
  const losses = [
    unsent && `${unsent}条未上传的验收记录`,
    files && `${files}个未提交的文件（照片、视频或签名）`,
  ].filter(Boolean)
  const question = '此操作将会删除此验收任务,确定继续吗？'
  const message = losses.length ? `${question}手机中还有${losses.join('、')}，将一并删除。` : question
  if (!(await confirmRemoval(message, '确定删除操作'))) return
  // Taken before the request, so that the page to leave is still this one if another opens
  // meanwhile.
  const page = currentPage.value!
  const deleted = await submit(async () => {
    const reply = await task_delete({ record_ids: [task.id] })
    // After a refusal the phone keeps the task with its unsent records.
    if (!succeeded(reply)) return reply
    if (offline) await removeOfflineTask(offline)
    return reply
  })
  if (deleted) await leave(page)
}

/** The actions on a whole task. */
export const taskMenu: Table = [
  { text: '置顶', offered: subject => !isPinned(subject), run: setPin(1) },
  { text: '取消置顶', offered: isPinned, run: setPin(0) },
  { text: '启用', offered: ({ task }) => is(task.status, 4) && may('qiyong_task'), run: setStatus(1) },
  { text: '挂起', offered: ({ task }) => isOpen(task) && may('guaqi_task'), run: setStatus(4) },
  {
    text: '删除',
    look: 'danger',
    offered: ({ task }) => !is(task.status, 2) && may('delete_task'),
    run: remove,
  },
]
