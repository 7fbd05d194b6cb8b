import type { ApprovalSubject } from '../../src/api/endpoints/work_flow'
import type { SavedValue } from '../../src/api/fields'
import { type Flow, type FlowStep, roles } from './flows.ts'
import type { Account } from '../people.ts'
import { Refusal } from '../answer.ts'
import { requireAnswers } from '../tables.ts'
import { perWorld, same } from '../tools.ts'
import type { Member, World } from '../world.ts'

/** A person in a step: the initiator, an approver, or somebody who gets a copy. */
export interface Participant {
  user: Account['user']
  /** 0 pending, 1 agreed, 2 refused. */
  status: 0 | 1 | 2
  time: string
  advice: string
  sign_img: string
  /** The answers to the step's form: to the system's fields by name, and to the company's own. */
  values: Record<string, unknown>
  self_fields: SavedValue[]
}

interface Stage {
  step: FlowStep
  /** 0 pending, 1 done, 2 refused, 3 copies not sent yet. */
  status: 0 | 1 | 2 | 3
  time: string
  participants: Participant[]
}

/** An approval by work flow. */
export interface Approval {
  id: number
  about: ApprovalSubject
  flow: Flow
  initiator: Account['user']
  time: string
  /** The last one is the current stage. */
  stages: Stage[]
  /** Further values for lists of approvals. */
  more: object
  /** Whether its subject still needs it, since orders can be cancelled meanwhile. */
  isNeeded?: () => boolean
  notify: (to: number, what: string, isResult?: boolean) => void
  /** Receives the values sent with a choice or decision, and may refuse them. */
  onSent?: (sent: object, agreed?: boolean) => void
  onEnd: (agreed: boolean, last: Participant | undefined) => void
}

export interface Decision {
  status: 1 | 2
  advice?: string
  sign_img?: string
  self_fields?: SavedValue[]
  [fieldName: string]: unknown
}

/** Newest first. */
export const approvals = perWorld((): Approval[] => [])

const keyOf = (about: object) =>
  Object.entries(about).find(([name]) => /^(order|spare_inout|xunjian_task)_id$/.test(name))

/** All approvals of an order, a stock document or an acceptance task, the newest first. */
export const approvalsOf = (world: World, about: object) => {
  const [name, id] = keyOf(about) ?? []
  return approvals(world).filter(one => same((one.about as Record<string, unknown>)[name ?? ''], id))
}

/** Whether a member takes part in an order's approvals. */
export const isInvolved = (world: World, { user }: Member, order_id: unknown) =>
  approvalsOf(world, { order_id }).some(({ stages }) =>
    stages.some(({ participants }) => participants.some(one => one.user.id === user.id)),
  )

export const stageOf = ({ stages }: Approval) => stages.at(-1)!
export const isOpen = (approval: Approval) =>
  [0, 3].includes(stageOf(approval).status) && (approval.isNeeded?.() ?? true)

const newParticipant = (user: Account['user'], status: Participant['status'] = 0, time = ''): Participant => ({
  user,
  status,
  time,
  advice: '',
  sign_img: '',
  values: {},
  self_fields: [],
})

export const people = ({ accounts }: World, ids: unknown[]) =>
  ids.flatMap(id => accounts.find(({ user }) => same(user.id, id))?.user ?? [])

/** The people that a step names, by id or by role. */
const named = ({ accounts }: World, step: FlowStep) =>
  accounts
    .filter(({ user, role }) => step.users?.includes(user.id) || step.roles?.some(id => roles[id - 1].name === role))
    .map(({ user }) => user)

type NewApproval = Omit<Approval, 'id' | 'time' | 'stages' | 'more'> & { more?: object; time?: string }

/** Starts an approval. `chosen`: the people for its first step, if it needs a choice. */
export function startApproval(
  world: World,
  { time = world.now(), more = {}, ...values }: NewApproval,
  chosen: unknown[] = [],
) {
  const list = approvals(world)
  const [step] = values.flow.steps
  const stages: Stage[] = [{ step, status: 1, time, participants: [newParticipant(values.initiator, 1, time)] }]
  const approval: Approval = { ...values, id: (list[0]?.id ?? 0) + 1, time, stages, more }
  list.unshift(approval)
  startNextStep(world, approval, time)
  if (chosen.length && needsPeople(approval)) assignPeople(world, approval, chosen)
  return approval
}

/** Whether the initiator has to choose the approvers, or who gets a copy. */
export const needsPeople = (approval: Approval) => {
  const { step, participants } = stageOf(approval)
  return !!step.chosen && !participants.length && isOpen(approval)
}

/** Whether this member has to choose people now. */
export const awaitsChoiceOf = (approval: Approval, { id, user_type }: Account['user']) =>
  needsPeople(approval) && (id === approval.initiator.id || user_type === 1)

/** The people whose turn it is. */
export function waitingFor(approval: Approval): Account['user'][] {
  const { step, status, participants } = stageOf(approval)
  const left = status === 0 && isOpen(approval) ? participants.filter(one => !one.status).map(({ user }) => user) : []
  return step.method === 1 ? left.slice(0, 1) : left
}

function startNextStep(world: World, approval: Approval, time = world.now()): void {
  const step = approval.flow.steps[approval.stages.length]
  if (!step) return approval.onEnd(true, lastDecision(approval))
  const asked = step.chosen ? [] : named(world, step)
  const copy = step.kind === 'copy'
  approval.stages.push({ step, status: copy ? 3 : 0, time, participants: asked.map(user => newParticipant(user)) })
  if (step.chosen) return approval.notify(approval.initiator.id, copy ? '请选择抄送人' : '请选择审核人')
  if (copy) return sendCopies(world, approval, time)
  // If nobody has the role, the step counts as approved.
  if (!asked.length) stageOf(approval).status = 1
  return asked.length ? notifyNext(approval) : startNextStep(world, approval, time)
}

const notifyNext = (approval: Approval) => waitingFor(approval).forEach(({ id }) => approval.notify(id, '等待您审核'))

function sendCopies(world: World, approval: Approval, time?: string) {
  const stage = stageOf(approval)
  stage.status = 1
  for (const { user } of stage.participants) approval.notify(user.id, '审核结果抄送给您')
  startNextStep(world, approval, time)
}

function assignPeople(world: World, approval: Approval, ids: unknown[]) {
  const stage = stageOf(approval)
  stage.participants = people(world, ids).map(user => newParticipant(user))
  if (!stage.participants.length) throw new Refusal('所选人员不存在')
  if (stage.step.kind === 'copy') sendCopies(world, approval)
  else notifyNext(approval)
}

/** Saves the people chosen by the initiator or an administrator. */
export function choose(
  world: World,
  approval: Approval,
  member: Member,
  kind: FlowStep['kind'],
  ids: unknown[],
  sent: object = {},
) {
  const { step } = stageOf(approval)
  if (!needsPeople(approval) || step.kind !== kind) throw new Refusal('人员已由同事选择，请刷新后查看')
  if (!awaitsChoiceOf(approval, member.user)) throw new Refusal('只有发起人可以选择')
  if (!ids.length) throw new Refusal(kind === 'copy' ? '请选择抄送人' : '请选择审核人')
  if (step.chosen === 'one' && ids.length > 1) throw new Refusal('只能选择一人')
  approval.onSent?.(sent)
  assignPeople(world, approval, ids)
}

/** Saves a decision, once and only if it's the member's turn. */
export function decide(world: World, approval: Approval, { user }: Member, sent: Decision, time = world.now()) {
  const stage = stageOf(approval)
  const done = approval.stages
    .flatMap(({ participants }) => participants)
    .find(one => one.status && one.user.id === user.id)
  if (!isOpen(approval)) throw new Refusal(`该审核已结束：${resultOf(approval)}`)
  const isTurn = waitingFor(approval).some(({ id }) => id === user.id)
  if (!isTurn) throw new Refusal(done ? '您已审核，不能重复提交' : '还没有轮到您审核，或您没有审核权限')
  const { status, self_fields = [], advice = '', sign_img = '', ...values } = sent
  const agreed = Number(status) === 1
  if (stage.step.fields) requireAnswers(stage.step.fields, sent)
  else if (!agreed && (!advice.trim() || (stage.step.sign && !sign_img))) throw new Refusal('请输入拒绝审核意见')

  approval.onSent?.(sent, agreed)
  const participant = stage.participants.find(one => one.user.id === user.id && !one.status)!
  Object.assign(participant, { status: agreed ? 1 : 2, time, advice, sign_img, values, self_fields })
  approval.notify(approval.initiator.id, `${user.name}${agreed ? '已同意' : '已拒绝'}`, true)
  if (!agreed) {
    stage.status = 2
    approval.onEnd(false, participant)
  } else if (stage.step.method === 3 || stage.participants.every(({ status }) => status)) {
    stage.status = 1
    startNextStep(world, approval, time)
  } else notifyNext(approval)
}

/** The latest decision; copies aren't decisions. */
const lastDecision = ({ stages }: Approval) =>
  stages
    .flatMap(({ step, participants }) => (step.kind === 'decide' ? participants : []))
    .filter(({ status }) => status)
    .toSorted((one, other) => one.time.localeCompare(other.time))
    .at(-1)

/** The result of an approval that isn't open any more. If its last step is pending, its subject no longer needs it. */
function resultOf(approval: Approval) {
  if ([0, 3].includes(stageOf(approval).status)) return '已撤回'
  return `${lastDecision(approval)?.user.name ?? ''}${stageOf(approval).status === 2 ? '已拒绝' : '已同意'}`
}
