import type { ApprovalStep, ApproverEntry } from '@/api/endpoints/work_flow'
import { is } from '@/api/flags'

interface Label {
  text: string
  color: string
}

const results: Label[] = [
  { text: '待审核', color: 'var(--orange)' },
  { text: '通过', color: 'var(--blue)' },
  { text: '未通过', color: 'var(--text)' },
  { text: '待抄送', color: 'var(--red)' },
]
const decisions: Label[] = [
  { text: '待审核', color: 'var(--orange)' },
  { text: '通过', color: 'var(--green)' },
  { text: '拒绝', color: 'var(--red)' },
  { text: '抄送', color: 'var(--text)' },
]
const methods = ['无', '依次审核', '会签', '或签']

/** Types of steps, as in `task_type`. */
const START = [0, 3]
const COPY = 2

/** Returns the labels after a step's name. */
export function stepLabels({ task_type, task_status, approval_method }: ApprovalStep): Partial<Label>[] {
  const labels: (Partial<Label> | undefined)[] = []
  if (task_type === COPY) labels.push({ text: '抄送' })
  else if (task_type !== 0) labels.push(results[task_status])
  // The number 0: no method was set. The text "0": the company chose "none".
  if (approval_method && task_status !== 3) labels.push({ text: methods[Number(approval_method)] })
  return labels.filter(label => label !== undefined)
}

/** A person involved in a step. */
interface Person {
  /** An approver can have two names: as a member of staff and as a WeChat user. */
  names: (string | undefined)[]
  avatar?: string
  time: string
  label?: Label
  /** The approver's decision. */
  entry?: ApproverEntry
}

export function peopleOf(step: ApprovalStep): Person[] {
  const { task_type, task_status, create_time: time } = step
  if (task_type === COPY) {
    const label = { text: '抄送', color: 'var(--green)' }
    return (step.copy_user_list ?? []).map(({ name, avatar }) => ({ names: [name], avatar, time, label }))
  }
  if (START.includes(task_type)) {
    const label = task_status === 1 ? { text: '发起', color: 'var(--green)' } : undefined
    return [{ names: [step.creater_name], avatar: step.creater_avatar, time, label }]
  }
  return (step.approval_user_list ?? []).map(entry => (hasApprover(entry) ? approverOf(entry) : { names: [], time }))
}

const hasApprover = (entry: ApproverEntry) =>
  [entry.operator, entry.action_customer_id, entry.action_wx_user_id].some(id => !is(id, 0))

const approverOf = (entry: ApproverEntry): Person => ({
  names: [entry.opertaor_name, entry.wx_user_name],
  avatar: entry.operatoruser?.avatar || entry.wx_user_avatar || entry.opertaor_avatar,
  time: entry.create_time,
  label: decisions[entry.status],
  entry,
})
