import { sub_xj_task_shenhe } from '@/api/endpoints/xunjian_approval'
import { type AcceptanceTask, task_update_status } from '@/api/endpoints/xunjian_task'
import { is } from '@/api/flags'
import { stored } from '@/api/stored'
import { cut, decides, type Need } from '@/features/approvals/decision'
import { type Action, sends } from '@/ui/records/actions'

interface Subject {
  task: AcceptanceTask
}
type Table = Action<Subject>[]

const isMine = ({ user_ids = '' }: AcceptanceTask) => user_ids.split(',').includes(String(stored.user?.id))

/** An answer that the company asks for: always, only if the reviewer wants to, or not at all. */
const need = (asked: unknown, required: unknown): Need | undefined =>
  is(required, 1) && is(asked, 1) ? 'always' : is(asked, 1) ? 'never' : undefined

/** Companies with dealers review tasks themselves; all others leave it to a work flow. */
const byFlow = () => !stored.has_network

const submit = sends(({ task }: Subject) => sub_xj_task_shenhe({ xunjian_task_id: task.id }))

/** For those who did the work. */
export const submitActions: Table = [
  {
    text: '重新提交',
    look: 'main',
    offered: ({ task }) => isMine(task) && is(task.shenhe_status, 3) && (!byFlow() || !!task.work_flow_id),
    run: submit,
  },
  {
    text: '提交审核',
    offered: ({ task }) =>
      isMine(task) && byFlow() && !!task.work_flow_id && ![1, 3].includes(Number(task.shenhe_status)),
    run: submit,
  },
]

/** For those who look at it. */
export const reviewActions: Table = [
  {
    text: '审核',
    look: 'main',
    offered: ({ task }) => !byFlow() && is(task.has_appoval_permission, 1) && is(task.shenhe_status, 1),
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
            record_ids: [task.id],
            shenhe_status: agreed ? 2 : 3,
            shenhe_advice: advice,
            shenhe_user_sign: cut(sign_url) ?? '',
          }),
      }
    }),
  },
]
