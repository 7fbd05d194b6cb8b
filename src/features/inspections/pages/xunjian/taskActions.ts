import { type AcceptanceTask, task_delete, task_update_status, task_zhiding } from '@/api/endpoints/xunjian_task'
import { sub_xj_task_shenhe } from '@/api/endpoints/xunjian_approval'
import { is } from '@/api/flags'
import { succeeded } from '@/api/request'
import { can, isAdmin } from '@/api/rights'
import { stored } from '@/api/stored'
import { cut, decides, type Need } from '@/features/approvals/decision'
import { isOpen } from '@/features/inspections/objects'
import { leaveOffline, type PhoneTask, renew, unsentOf } from '@/features/inspections/phone'
import { leaveNote } from '@/navigation/notes'
import { back } from '@/navigation/stack'
import { confirm } from '@/ui/dialogs'
import { type Action, sends, type Tools } from '@/ui/records/actions'

/** A task and, while it is worked without a network, what lies on the phone. */
export interface Subject {
  task: AcceptanceTask
  phone?: PhoneTask
}
type Table = Action<Subject>[]

const may = (code: string) => isAdmin() || can('xunjian', code)

/** Sends a change, which a task on the phone takes over too. */
const changes =
  (
    send: (task: AcceptanceTask) => ReturnType<typeof task_zhiding>,
    told: (task: AcceptanceTask) => Partial<AcceptanceTask>,
  ) =>
  async ({ task, phone }: Subject, { submit }: Tools) => {
    await submit(async () => {
      const reply = await send(task)
      if (succeeded(reply) && phone) await renew(phone, told(task))
      if (succeeded(reply)) leaveNote('need_reload_xj', true)
      return reply
    })
  }

const setStatus = (status: 1 | 4) =>
  changes(
    ({ id }) => task_update_status({ record_ids: [id], status }),
    () => ({ status }),
  )

const pinned = ({ task }: Subject) => is(task.is_top, 1)
const turned = ({ is_top }: AcceptanceTask) => (is(is_top, 1) ? 0 : 1)

async function remove({ task, phone }: Subject, { submit }: Tools) {
  const unsent = phone ? unsentOf(phone).length : 0
  const question = '此操作将会删除此验收任务,确定继续吗？'
  const message = unsent ? `${question}手机中还有${unsent}条未上传的验收记录，将一并删除。` : question
  if (!(await confirm(message, { title: '确定删除操作' }))) return
  const gone = await submit(() => task_delete({ record_ids: [task.id] }))
  if (!gone) return
  if (phone) await leaveOffline(phone)
  leaveNote('need_reload_xj', true)
  void back()
}

/** What can be done with a task as a whole. */
export const taskMenu: Table = [
  {
    text: subject => (pinned(subject) ? '取消置顶' : '置顶'),
    run: changes(
      task => task_zhiding({ task_id: task.id, is_top: turned(task) }),
      task => ({ is_top: turned(task) }),
    ),
  },
  { text: '启用', offered: ({ task }) => is(task.status, 4) && may('qiyong_task'), run: setStatus(1) },
  { text: '挂起', offered: ({ task }) => isOpen(task) && may('guaqi_task'), run: setStatus(4) },
  {
    text: '删除',
    look: 'danger',
    offered: ({ task }) => !is(task.status, 2) && may('delete_task'),
    run: remove,
  },
]

const isMine = ({ user_ids = '' }: AcceptanceTask) => user_ids.split(',').includes(String(stored.user?.id))

/** An answer that the company asks for: always, only if the reviewer wants to, or not at all. */
const need = (asked: unknown, required: unknown): Need | undefined =>
  is(required, 1) && is(asked, 1) ? 'always' : is(asked, 1) ? 'never' : undefined

/** Companies with dealers review tasks themselves; all others leave it to a work flow. */
const reviewed = ({ task, phone }: Subject) => !!stored.has_network && !phone && is(task.is_open_shenhe, 1)

export const reviewActions: Table = [
  {
    text: '重新提交',
    offered: subject =>
      reviewed(subject) && isOpen(subject.task) && isMine(subject.task) && is(subject.task.shenhe_status, 3),
    run: sends(({ task }) => sub_xj_task_shenhe({ xunjian_task_id: task.id })),
  },
  {
    text: '审核',
    look: 'main',
    offered: subject =>
      reviewed(subject) && is(subject.task.has_appoval_permission, 1) && is(subject.task.shenhe_status, 1),
    run: decides(({ task }) => {
      const { is_open_shenhe_yj = 1, ...asked } = task.shenhe_ext_data ?? {}
      return {
        title: '验收审核',
        advice: need(is_open_shenhe_yj, asked.is_open_shenhe_yjRequire),
        sign: need(asked.is_open_shenhe_sign, asked.is_open_shenhe_signRequire),
        signer: '审核人签名',
        missing: { advice: '请输入审核意见', sign: '请填写签名' },
        send: ({ agreed, advice, sign_url }) =>
          task_update_status({
            ...{ record_ids: [task.id], shenhe_status: agreed ? 2 : 3, shenhe_advice: advice },
            shenhe_user_sign: cut(sign_url) ?? '',
          }),
      }
    }),
  },
]
