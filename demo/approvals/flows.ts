import type { FieldDef } from '../../src/api/fields'
import { approvalFields } from '../fields.ts'
import type { StepId } from '../orders/orderTypes.ts'

/** A step in the definition of a work flow. */
export interface FlowStep {
  id: number
  title: string
  content: string
  /** `copy`: people are informed, without a decision. */
  kind: 'start' | 'decide' | 'copy'
  /** The people, by id or role. With `chosen`, the initiator picks from them, or from everybody if there are none. */
  users?: number[]
  roles?: number[]
  chosen?: 'one' | 'several'
  /** 1 in turn, 2 all must agree, 3 one decides. */
  method?: 1 | 2 | 3
  sign?: 1
  /** The form for approvers. */
  fields?: FieldDef[]
}

export interface Flow {
  id: number
  name: string
  steps: FlowStep[]
}

export const roles = ['管理员', '调度员', '工程师', '经销商经理', '经销商工程师'].map((name, index) => ({
  id: index + 1,
  name,
}))

const flow = (id: number, name: string, ...steps: Omit<FlowStep, 'id'>[]): Flow => ({
  id,
  name,
  steps: steps.map((step, index) => ({ ...step, id: id * 10 + index })),
})

const start: Omit<FlowStep, 'id'> = { kind: 'start', title: '发起人', content: '提交后开始审核' }

/** For acceptance tasks of companies without dealers; the others review them without a work flow. */
export const acceptanceFlow = flow(
  6,
  '验收审核',
  start,
  { kind: 'decide', title: '审核', content: '由发起人选择审核人', chosen: 'one', method: 1 },
  { kind: 'copy', title: '抄送', content: '抄送管理员', users: [1] },
)

/** Boilers are dangerous, so these steps of their orders need an approval by work flow. */
export const orderFlows: Partial<Record<StepId, Flow>> = {
  xzgd: flow(1, '锅炉订单审核', start, {
    kind: 'decide',
    title: '调度审核',
    content: '任一调度员核实客户和设备信息',
    roles: [1, 2],
    method: 3,
  }),
  own_trial: flow(2, '锅炉试运行审核', start, {
    kind: 'decide',
    title: '安全确认',
    content: '管理员填写安全确认单',
    users: [1],
    method: 1,
    fields: approvalFields,
  }),
  gdhz: flow(
    3,
    '锅炉回执审核',
    start,
    { kind: 'decide', title: '调度审核', content: '核对完工照片和配件', users: [2], method: 1 },
    { kind: 'decide', title: '主管审核', content: '主管签字确认', users: [1], method: 1, sign: 1 },
    { kind: 'copy', title: '抄送财务', content: '抄送管理员', users: [1] },
  ),
  gdzf: flow(
    4,
    '锅炉费用审核',
    start,
    { kind: 'decide', title: '费用审核', content: '由发起人选择审核人，依次审核', chosen: 'several', method: 1 },
    { kind: 'copy', title: '抄送', content: '由发起人选择抄送人', chosen: 'several' },
  ),
  gdhf: flow(5, '锅炉回访审核', start, {
    kind: 'decide',
    title: '会签',
    content: '调度员和管理员都同意后通过',
    users: [1, 2],
    method: 2,
  }),
}

/** For expensive losses. The initiator chooses the approver, and who gets a copy. */
export const lossFlow = flow(
  7,
  '大额报损审核',
  start,
  { kind: 'decide', title: '主管审核', content: '核对现场照片和报损原因', roles: [1, 2], chosen: 'one', method: 1 },
  { kind: 'copy', title: '抄送仓管', content: '由发起人选择抄送人', chosen: 'several' },
)

export const flows = [...Object.values(orderFlows), acceptanceFlow, lossFlow]
