/** The company's order types with their steps and fields. */
import type { StepKind } from '../../src/api/endpoints/order'
import type { FieldDef } from '../../src/api/fields'
import type { Trade } from '../company.ts'
import {
  appointmentFields,
  diagnosisFields,
  orderFields,
  quoteFields,
  receiptFields,
  recordFields,
  trialFields,
  visitFields,
} from '../fields.ts'
import { maintenanceFields, nightFields, stationFields } from './serviceFields.ts'
import type { Order } from './orders.ts'
import { FILES } from '../pictures.ts'

interface Step {
  id: string
  trueId?: StepKind
  name: string
  data: Record<string, unknown>
}

const step = (id: StepKind, name: string, btn: string, data = {}): Step => ({
  id,
  name,
  trueId: id,
  data: { btn, ...data },
})
const ownStep = (id: string, name: string, btn: string): Step => ({ id, name, data: { btn } })

const steps = {
  xzgd: step('xzgd', '新增订单', '重新提交', { is_open_zjjs: 1, shenhe_users: [2] }),
  slgd: step('slgd', '受理', '受理'),
  fpwd: step('fpwd', '分配经销商', '分配经销商'),
  kspd: step('kspd', '派单', '指派'),
  ljjd: step('ljjd', '接单', '接单', { is_open_finish_order_dengji: 1 }),
  yykh: step('yykh', '预约客户', '预约'),
  gzjc: step('gzjc', '故障检测', '填写检测'),
  fwbj: step('fwbj', '服务报价', '报价', { is_open_customer_confirm_sign: 1 }),
  own_parts: ownStep('own_parts', '配件到货', '确认到货'),
  own_trial: ownStep('own_trial', '试运行', '填写试运行'),
  gdhz: step('gdhz', '订单回执', '回执'),
  gdzf: step('gdzf', '支付', '支付'),
  gdhf: step('gdhf', '回访', '回访'),
}

export type StepId = keyof typeof steps

interface Kind {
  name: string
  picture: string
  /** The machines that it's for; by default any. */
  trade?: Trade
  fields: FieldDef[]
  stepIds: StepId[]
  /** Extra settings of some steps. */
  special?: Partial<Record<StepId, object>>
  /** The time of day for new orders; by default any. */
  hours?: [from: string, to: string]
  /** The radius for sign-ins in metres; by default anywhere. */
  metres?: number
}

/** Repairs, prepaid engineers by the day, emergencies at night, and regular maintenance. */
const kinds: Kind[] = [
  {
    name: '空调维修',
    picture: 'cooler/1',
    trade: '空调',
    fields: orderFields,
    stepIds: ['xzgd', 'slgd', 'kspd', 'ljjd', 'yykh', 'gzjc', 'fwbj', 'gdhz', 'gdzf', 'gdhf'],
  },
  {
    name: '电梯维修',
    picture: 'lift/2',
    trade: '电梯',
    fields: orderFields,
    stepIds: ['xzgd', 'slgd', 'fpwd', 'kspd', 'ljjd', 'gzjc', 'own_trial', 'gdhz', 'gdhf'],
    // Engineers have to sign in before the receipt.
    special: { gdhz: { is_open_huizhi_sign: 1 } },
  },
  {
    name: '锅炉维修',
    picture: 'boiler/3',
    trade: '锅炉',
    fields: orderFields,
    stepIds: ['xzgd', 'slgd', 'kspd', 'ljjd', 'gzjc', 'fwbj', 'own_parts', 'own_trial', 'gdhz', 'gdzf', 'gdhf'],
  },
  {
    name: '驻场服务',
    picture: 'avatar/4',
    fields: stationFields,
    stepIds: ['xzgd', 'slgd', 'kspd', 'ljjd', 'gdhz', 'gdhf'],
    special: { xzgd: { is_open_yfPay: 1 } },
  },
  {
    name: '夜间抢修',
    picture: 'night/5',
    fields: nightFields,
    stepIds: ['xzgd', 'slgd', 'kspd', 'ljjd', 'gdhz', 'gdzf', 'gdhf'],
    hours: ['18:00', '08:00'],
  },
  {
    name: '上门保养',
    picture: 'photo/2',
    fields: maintenanceFields,
    stepIds: ['xzgd', 'slgd', 'kspd', 'ljjd', 'gdhz'],
    metres: 500,
  },
]

const shown = (...names: string[]) => names.map(fieldName => ({ fieldName, display: 1 }))

export const orderTypes = kinds.map(({ name, picture, fields, stepIds, special = {}, hours = ['', ''] }, index) => ({
  id: index + 1,
  name,
  img: `${FILES}${picture}.svg`,
  order_process: stepIds.map(id => ({ ...steps[id], data: { ...steps[id].data, ...special[id] } })),
  gdlx_node_list: stepIds.map(id => ({ id, name: steps[id].name })),
  order_basics_set: {
    push_start_time: hours[0],
    push_end_time: hours[1],
    is_open_leave_msg: 1,
    is_open_rework: 1,
    is_open_overdue_rework: 0,
    rework_max_num: 3,
    rework_max_days: 90,
  },
  order_fields: fields,
  order_receipt_fields: receiptFields,
  order_fuwu_fields: recordFields,
  order_huifang_fields: visitFields,
  order_gzjc_fields: diagnosisFields,
  order_app_fields: shown('repair_man_name', 'repair_man_mobile', 'xietong_man_name', 'xietong_man_mobile'),
  tabs_app_set: [],
}))

/** The fields of each step, and of service records (`fuwu`). */
export const fieldsOf: Record<string, FieldDef[]> = {
  fuwu: recordFields,
  gzjc: diagnosisFields,
  yykh: appointmentFields,
  fwbj: quoteFields,
  gdhz: receiptFields,
  gdhf: visitFields,
  own_trial: trialFields,
}

type Typed = Pick<Order, 'type'>

export const typeOf = ({ type }: Typed) => orderTypes[type - 1]

/** The steps that an order of this type goes through. */
export const stepsOf = ({ type }: Typed) => kinds[type - 1].stepIds

export const nodeOf = (order: Typed, id: StepId) => typeOf(order).order_process.find(node => node.id === id)

export const tradeOf = ({ type }: Typed) => kinds[type - 1]?.trade

/** The order type for repairs in a trade. */
export const repairOf = (trade: Trade) => orderTypes.find(({ id }) => tradeOf({ type: id }) === trade)!

/** The radius for sign-ins in metres; 0: anywhere. */
export const signRadiusOf = ({ type }: Typed) => kinds[type - 1].metres ?? 0
