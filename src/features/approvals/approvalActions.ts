import { add_new_work_flow_user, type Candidate } from '@/api/endpoints/work_flow'
import { is } from '@/api/flags'
import { open } from '@/navigation/stack'
import type { Action, ActionContext } from '@/ui/records/actions'
import ApprovalPopup from './ApprovalPopup.vue'
import { decides, type Question, stripQuery } from './decision'
import { type Kind, kinds } from './people'
import { type Approval, awaitedInput, decideStep } from './approval'

const isAcceptanceTask = ({ subjectId }: Approval) => 'xunjian_task_id' in subjectId

/** Lets the user choose approvers, or who gets copies. */
const choose =
  (kind: Kind) =>
  (approval: Approval, { show, submit }: ActionContext) => {
    const { record, node, lines, refuse } = approval
    const isTask = isAcceptanceTask(approval)
    return show(ApprovalPopup, {
      kind,
      node,
      restrictsCopies: isTask,
      placeholder: isTask ? kinds[kind].placeholder : undefined,
      done(people: Candidate[]) {
        const ids = people.map(({ id }) => id)
        const chosen = kind === 'approvers' ? { approval_users: ids } : { copy_users: ids }
        const send = () => add_new_work_flow_user({ ...lines, ...chosen, task_id: record.task_id! })
        void submit(async () => (await refuse?.()) ?? send())
      },
    })
  }

/**
 * Returns what to ask for a decision. Whoever refuses an acceptance task has to give an opinion, but no signature. For
 * other subjects, the step says what is required.
 */
function questionOf(approval: Approval, agreed?: boolean): Question {
  const { record, node } = approval
  const { is_open_shenhe_yj, is_open_shenhe_sign } = node?.data ?? {}
  const isTask = isAcceptanceTask(approval)
  const missing = isTask ? '请输入审核意见' : '请输入拒绝审核意见'
  return {
    title: agreed === undefined ? '验收审核' : agreed ? '确定同意' : '确定拒绝',
    agreed,
    signer: '签名',
    advice: isTask || (node && !is(is_open_shenhe_yj ?? 1, 0)) ? 'to refuse' : undefined,
    sign: !isTask && is(is_open_shenhe_sign, 1) ? 'to refuse' : undefined,
    missing: { advice: missing, sign: missing },
    send: ({ agreed, advice, sign_url }) =>
      decideStep(approval, {
        task_id: record.task_id!,
        status: agreed ? 1 : 2,
        ...(isTask ? { advice: advice || undefined } : { advice, sign_img: stripQuery(sign_url) ?? '' }),
      }),
  }
}

/** Asks for the decision, on the step's own form if it has one. Without `agreed`, the sheet offers both answers. */
const decide =
  (agreed?: boolean): Action<Approval>['run'] =>
  async (approval, context) => {
    const { subjectId, node, record, lines, refuse } = approval
    // 4: the step has its own form.
    if (!node || node.type !== 4) return decides(() => questionOf(approval, agreed))(approval, context)
    const task_id = record.task_id!
    const setting = { subjectId, node, task_id, work_flow_id: record.work_flow_id!, agreed, lines, refuse }
    const { decided } = await open('pages/application/examine/spare_examine', { task_id }, { setting })
    if (decided) context.changed()
  }

/** Whether an approval awaits this input; undefined if its progress is unknown. */
const awaits = (input: ReturnType<typeof awaitedInput>) => (approval: Approval) =>
  approval.unknown ? undefined : awaitedInput(approval) === input
const awaitsDecision = awaits('decision')

/** The actions on an approval by work flow, whatever its subject. */
export const approvalActions = [
  { text: '选择审核人', look: 'main', offered: awaits('approvers'), run: choose('approvers') },
  { text: '选择抄送人', look: 'main', offered: awaits('copies'), run: choose('copies') },
  {
    text: '审核',
    look: 'main',
    offered: approval => isAcceptanceTask(approval) && awaitsDecision(approval),
    run: decide(),
  },
  {
    text: '拒绝',
    look: 'danger',
    offered: approval => !isAcceptanceTask(approval) && awaitsDecision(approval),
    run: decide(false),
  },
  {
    text: '同意',
    look: 'main',
    offered: approval => !isAcceptanceTask(approval) && awaitsDecision(approval),
    run: decide(true),
  },
] satisfies Action<Approval>[]
