/** The company's order types with their steps and fields. */
import type { StepKind } from '../../src/api/endpoints/order'
import type { FieldDef } from '../../src/api/fields'
import { trades } from '../company.ts'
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
import { careFields, nightFields, stationFields } from './orderFields.ts'
import type { Order } from './orders.ts'
import { FILES } from '../pictures.ts'

interface Step {
  id: string
  trueId: StepKind
  name: string
  data: Record<string, unknown>
}

const step = (id: StepKind, name: string, btn: string, data = {}): Step => ({
  id,
  name,
  trueId: id,
  data: { btn, ...data },
})
const ownStep = (id: string, name: string, btn: string): Step => ({ id, name, trueId: '', data: { btn } })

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

const roads: StepId[][] = [
  ['xzgd', 'slgd', 'kspd', 'ljjd', 'yykh', 'gzjc', 'fwbj', 'gdhz', 'gdzf', 'gdhf'],
  ['xzgd', 'slgd', 'fpwd', 'kspd', 'ljjd', 'gzjc', 'own_trial', 'gdhz', 'gdhf'],
  ['xzgd', 'slgd', 'kspd', 'ljjd', 'gzjc', 'fwbj', 'own_parts', 'own_trial', 'gdhz', 'gdzf', 'gdhf'],
  ['xzgd', 'slgd', 'kspd', 'ljjd', 'gdhz', 'gdhf'],
  ['xzgd', 'slgd', 'kspd', 'ljjd', 'gdhz', 'gdzf', 'gdhf'],
  ['xzgd', 'slgd', 'kspd', 'ljjd', 'gdhz'],
]

/** What is special at a step of one type. */
const special: Partial<Record<StepId, object>>[] = [
  {},
  // For lifts the engineer proves to be there before a receipt.
  { gdhz: { is_open_huizhi_sign: 1 } },
  {},
  { xzgd: { is_open_yfPay: 1 } },
]
const stepOn = (road: StepId[], id: StepId) => ({
  ...steps[id],
  data: { ...steps[id].data, ...special[roads.indexOf(road)]?.[id] },
})

/** What the company does beside repairs: engineers by the day, paid in advance, help at night, and regular care. */
const others = [
  { name: '驻场服务', order_fields: stationFields, hours: ['', ''] },
  { name: '夜间抢修', order_fields: nightFields, hours: ['18:00', '08:00'] },
  { name: '上门保养', order_fields: careFields, hours: ['', ''] },
]
const pictures = ['cooler/1', 'lift/2', 'boiler/3', 'avatar/4', 'night/5', 'photo/2']

const shown = (...names: string[]) => names.map(fieldName => ({ fieldName, display: 1 }))

const repairs = Object.keys(trades).map(trade => ({ name: `${trade}维修`, order_fields: orderFields, hours: ['', ''] }))

export const orderTypes = [...repairs, ...others].map(({ name, order_fields, hours }, index) => ({
  id: index + 1,
  name,
  img: `${FILES}${pictures[index]}.svg`,
  order_process: roads[index].map(id => stepOn(roads[index], id)),
  gdlx_node_list: roads[index].map(id => ({ id, name: steps[id].name })),
  order_basics_set: {
    push_start_time: hours[0],
    push_end_time: hours[1],
    is_open_leave_msg: 1,
    is_open_rework: 1,
    is_open_overdue_rework: 0,
    rework_max_num: 3,
    rework_max_days: 90,
  },
  order_fields,
  order_receipt_fields: receiptFields,
  order_fuwu_fields: recordFields,
  order_huifang_fields: visitFields,
  order_gzjc_fields: diagnosisFields,
  order_app_fields: shown('repair_man_name', 'repair_man_mobile', 'xietong_man_name', 'xietong_man_mobile'),
  tabs_app_set: [],
}))

/** What is filled in at a step; service records count as one. */
export const fieldsOf: Record<string, FieldDef[]> = {
  fuwu: recordFields,
  gzjc: diagnosisFields,
  yykh: appointmentFields,
  fwbj: quoteFields,
  gdhz: receiptFields,
  gdhf: visitFields,
  own_trial: trialFields,
}

/** The steps of an order's type, by which it goes. */
export const roadOf = ({ type }: Pick<Order, 'type'>) => roads[type - 1]

export const typeOf = ({ type }: Pick<Order, 'type'>) => orderTypes[type - 1]

export const nodeOf = (order: Pick<Order, 'type'>, id: StepId) =>
  typeOf(order).order_process.find(node => node.id === id)

/** Within how many metres of the customer an engineer signs in; 0: anywhere. Care is paid by the visit. */
export const signRadiusOf = (order: Pick<Order, 'type'>) => (typeOf(order).name === '上门保养' ? 500 : 0)
