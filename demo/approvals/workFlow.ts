import type { ApprovalSubject } from '../../src/api/endpoints/work_flow'
import type { SavedValue } from '../../src/api/fields'
import { type Flow, type FlowStep, roles } from './flows.ts'
import type { Account } from '../people.ts'
import { Refusal } from '../answer.ts'
import { insistOnAnswers } from '../tables.ts'
import { keeps, same } from '../tools.ts'
import type { Member, World } from '../world.ts'

/** What somebody did, or has yet to do, at a step. */
export interface Part {
  user: Account['user']
  /** 0 waits, 1 agreed, 2 refused. */
  status: 0 | 1 | 2
  time: string
  advice: string
  sign_img: string
  /** Answers on the form of the step. */
  values: Record<string, unknown>
  own: SavedValue[]
}

interface Stage {
  step: FlowStep
  /** 0 waits, 1 done, 2 refused, 3 has yet to be copied. */
  status: 0 | 1 | 2 | 3
  time: string
  parts: Part[]
}

/** Something on its way through a work flow. */
export interface Approval {
  id: number
  about: ApprovalSubject
  flow: Flow
  by: Account['user']
  time: string
  /** The present stage is the last one. */
  stages: Stage[]
  /** What its subject wants to be listed with it. */
  more: object
  /** Whether its subject still waits for it: orders can be cancelled meanwhile. */
  stands?: () => boolean
  tell: (to: number, what: string, isResult?: boolean) => void
  /** Sees what comes along with a choice or a decision, and may refuse it. */
  sent?: (along: object, agreed?: boolean) => void
  ended: (agreed: boolean, last: Part | undefined) => void
}

export interface Decision {
  status: 1 | 2
  advice?: string
  sign_img?: string
  self_fields?: SavedValue[]
  [fieldName: string]: unknown
}

/** Newest first. */
export const approvals = keeps((): Approval[] => [])

const keyOf = (about: object) =>
  Object.entries(about).find(([name]) => /^(order|spare_inout|xunjian_task)_id$/.test(name))

/** All approvals of an order, a stock document or an acceptance task, the newest first. */
export const approvalsOf = (world: World, about: object) => {
  const [name, id] = keyOf(about) ?? []
  return approvals(world).filter(one => same((one.about as Record<string, unknown>)[name ?? ''], id))
}

/** Whether a member decides on an order, or gets a copy. */
export const isInvolved = (world: World, { user }: Member, order_id: unknown) =>
  approvalsOf(world, { order_id }).some(({ stages }) =>
    stages.some(({ parts }) => parts.some(part => part.user.id === user.id)),
  )

export const stageOf = ({ stages }: Approval) => stages.at(-1)!
export const isOpen = (approval: Approval) => [0, 3].includes(stageOf(approval).status) && (approval.stands?.() ?? true)

const part = (user: Account['user'], status: Part['status'] = 0, time = ''): Part => ({
  user,
  status,
  time,
  advice: '',
  sign_img: '',
  values: {},
  own: [],
})

export const people = ({ accounts }: World, ids: unknown[]) =>
  ids.flatMap(id => accounts.find(({ user }) => same(user.id, id))?.user ?? [])

/** Those whom a step names, or who have its role. */
const named = ({ accounts }: World, step: FlowStep) =>
  accounts
    .filter(({ user, role }) => step.users?.includes(user.id) || step.roles?.some(id => roles[id - 1].name === role))
    .map(({ user }) => user)

type Begun = Omit<Approval, 'id' | 'time' | 'stages' | 'more'> & { more?: object; time?: string }

/** Begins an approval. Whom its first step asks to be chosen may be chosen already. */
export function begin(world: World, { time = world.now(), more = {}, ...begun }: Begun, chosen: unknown[] = []) {
  const list = approvals(world)
  const [step] = begun.flow.steps
  const stages: Stage[] = [{ step, status: 1, time, parts: [part(begun.by, 1, time)] }]
  const approval: Approval = { ...begun, id: (list[0]?.id ?? 0) + 1, time, stages, more }
  list.unshift(approval)
  goOn(world, approval, time)
  if (chosen.length && needsPeople(approval)) take(world, approval, chosen)
  return approval
}

/** Whether whoever started it has to choose who decides, or who gets a copy. */
export const needsPeople = (approval: Approval) => {
  const { step, parts } = stageOf(approval)
  return !!step.chosen && !parts.length && isOpen(approval)
}

/** Whether it waits for this member to choose people. */
export const awaitsChoiceOf = (approval: Approval, { id, user_type }: Account['user']) =>
  needsPeople(approval) && (id === approval.by.id || user_type === 1)

/** Whose turn it is. */
export function waitingFor(approval: Approval): Account['user'][] {
  const { step, status, parts } = stageOf(approval)
  const left = status === 0 && isOpen(approval) ? parts.filter(one => !one.status).map(({ user }) => user) : []
  return step.method === 1 ? left.slice(0, 1) : left
}

function goOn(world: World, approval: Approval, time = world.now()): void {
  const step = approval.flow.steps[approval.stages.length]
  if (!step) return approval.ended(true, lastWord(approval))
  const asked = step.chosen ? [] : named(world, step)
  const copy = step.kind === 'copy'
  approval.stages.push({ step, status: copy ? 3 : 0, time, parts: asked.map(user => part(user)) })
  if (step.chosen) return approval.tell(approval.by.id, copy ? '请选择抄送人' : '请选择审核人')
  if (copy) return sendCopies(world, approval, time)
  // Nobody has that role: the step agrees by itself.
  if (!asked.length) stageOf(approval).status = 1
  return asked.length ? callNext(approval) : goOn(world, approval, time)
}

const callNext = (approval: Approval) => waitingFor(approval).forEach(({ id }) => approval.tell(id, '等待您审核'))

function sendCopies(world: World, approval: Approval, time?: string) {
  const stage = stageOf(approval)
  stage.status = 1
  for (const { user } of stage.parts) approval.tell(user.id, '审核结果抄送给您')
  goOn(world, approval, time)
}

function take(world: World, approval: Approval, ids: unknown[]) {
  const stage = stageOf(approval)
  stage.parts = people(world, ids).map(user => part(user))
  if (!stage.parts.length) throw new Refusal('所选人员不存在')
  if (stage.step.kind === 'copy') sendCopies(world, approval)
  else callNext(approval)
}

/** Takes those whom the starter, or an administrator, chose. */
export function choose(
  world: World,
  approval: Approval,
  member: Member,
  kind: FlowStep['kind'],
  ids: unknown[],
  along: object = {},
) {
  const { step } = stageOf(approval)
  if (!needsPeople(approval) || step.kind !== kind) throw new Refusal('人员已由同事选择，请刷新后查看')
  if (!awaitsChoiceOf(approval, member.user)) throw new Refusal('只有发起人可以选择')
  if (!ids.length) throw new Refusal(kind === 'copy' ? '请选择抄送人' : '请选择审核人')
  if (step.chosen === 'one' && ids.length > 1) throw new Refusal('只能选择一人')
  approval.sent?.(along)
  take(world, approval, ids)
}

/** Takes a decision, from whoever's turn it is and once. */
export function decide(world: World, approval: Approval, { user }: Member, sent: Decision, time = world.now()) {
  const stage = stageOf(approval)
  const done = approval.stages.flatMap(({ parts }) => parts).find(one => one.status && one.user.id === user.id)
  if (!isOpen(approval)) throw new Refusal(`该审核已结束：${resultOf(approval)}`)
  const mine = waitingFor(approval).some(({ id }) => id === user.id)
  if (!mine) throw new Refusal(done ? '您已审核，不能重复提交' : '还没有轮到您审核，或您没有审核权限')
  const { status, self_fields = [], advice = '', sign_img = '', ...values } = sent
  const agreed = Number(status) === 1
  if (stage.step.fields) insistOnAnswers(stage.step.fields, sent)
  else if (!agreed && (!advice.trim() || (stage.step.sign && !sign_img))) throw new Refusal('请输入拒绝审核意见')

  approval.sent?.(sent, agreed)
  const own = stage.parts.find(one => one.user.id === user.id && !one.status)!
  Object.assign(own, { status: agreed ? 1 : 2, time, advice, sign_img, values, own: self_fields })
  approval.tell(approval.by.id, `${user.name}${agreed ? '已同意' : '已拒绝'}`, true)
  if (!agreed) {
    stage.status = 2
    approval.ended(false, own)
  } else if (stage.step.method === 3 || stage.parts.every(({ status }) => status)) {
    stage.status = 1
    goOn(world, approval, time)
  } else callNext(approval)
}

/** What was decided last; copies decide nothing. */
const lastWord = ({ stages }: Approval) =>
  stages.flatMap(({ step, parts }) => (step.kind === 'decide' ? parts : [])).findLast(({ status }) => status)

function resultOf(approval: Approval) {
  if ([0, 3].includes(stageOf(approval).status)) return '已撤回'
  return `${lastWord(approval)?.user.name ?? ''}${stageOf(approval).status === 2 ? '已拒绝' : '已同意'}`
}
