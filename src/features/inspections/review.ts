/*
 * Offers the steps of a task's review: its users submit it, or submit it again after a refusal,
 * and with `has_network` a reviewer decides on it here. Each action pairs a condition on the task
 * and the login with a call to the server. They are linked by `shenhe_status`: 1 is under review,
 * and a decision sends 2 if agreed or 3 if refused.
 */
import { sub_xj_task_shenhe } from '@/api/endpoints/xunjian_approval'
import { type AcceptanceTask, task_update_status } from '@/api/endpoints/xunjian_task'
import { is } from '@/api/flags'
import { stored } from '@/api/stored'
import { decides, type Need, stripQuery } from '@/features/approvals/decision'
import { type Action, sends } from '@/ui/records/actions'

interface Subject {
  task: AcceptanceTask
}
type Table = Action<Subject>[]

const isUnderReview = ({ task }: Subject) => is(task.shenhe_status, 1)
const isRefused = ({ task }: Subject) => is(task.shenhe_status, 3)

/**
 * Compares whole ids, so user 1 doesn't match the text '12,13'.
 */
const isMine = ({ task: { user_ids = '' } }: Subject) => user_ids.split(',').includes(String(stored.user?.id))
const hasFlow = ({ task }: Subject) => !!task.work_flow_id

/** Whether an answer is always or never required; undefined if it isn't asked for. */
const needOf = (isAsked: unknown, isRequired: unknown): Need | undefined =>
  is(isRequired, 1) && is(isAsked, 1) ? 'always' : is(isAsked, 1) ? 'never' : undefined

/** Companies with dealers review tasks themselves; all others leave it to a work flow. */
const byFlow = () => !stored.has_network

const submit = sends(({ task }: Subject) => sub_xj_task_shenhe({ xunjian_task_id: task.id }))

/** For the users to whom the task belongs. */
export const submitActions: Table = [
  {
    text: '重新提交',
    look: 'main',
    offered: subject => isMine(subject) && isRefused(subject) && (!byFlow() || hasFlow(subject)),
    run: submit,
  },
  {
    text: '提交审核',
    // A refused task is left to the action above, so the two are never offered together.
    offered: subject =>
      isMine(subject) && byFlow() && hasFlow(subject) && !isUnderReview(subject) && !isRefused(subject),
    run: submit,
  },
]

/** For its reviewers. */
export const reviewActions: Table = [
  {
    text: '审核',
    look: 'main',
    offered: subject => !byFlow() && is(subject.task.has_appoval_permission, 1) && isUnderReview(subject),
    run: decides(({ task }) => {
      // Advice is asked for unless the setting says otherwise, a signature only if it is switched
      // on. Without any settings, `advice` is 'never' (asked but optional) and `sign` is
      // undefined.
      const { is_open_shenhe_yj = 1, ...settings } = task.shenhe_ext_data ?? {}
      return {
        title: '验收审核',
        advice: needOf(is_open_shenhe_yj, settings.is_open_shenhe_yjRequire),
        sign: needOf(settings.is_open_shenhe_sign, settings.is_open_shenhe_signRequire),
        signer: '审核人签名',
        missing: { advice: '请输入审核意见', sign: '请填写签名' },
        send: ({ agreed, advice, sign_url }) =>
          task_update_status({
            record_ids: [task.id],
            shenhe_status: agreed ? 2 : 3,
            shenhe_advice: advice,
            shenhe_user_sign: stripQuery(sign_url) ?? '',
          }),
      }
    }),
  },
]
