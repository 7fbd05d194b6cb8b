/*
 * Invents a believable past for an order from its current state. The completed steps are derived
 * first, then a timetable spreads them over working hours, and `historyOf` turns both into events,
 * step records, receipts, visits, comments and payments. The order's lines are passed in, and
 * whether an order has any spare parts depends in turn on `wasWorkedOn`, which uses the same
 * completed steps. Nothing is stored on the order, so the history has to be built before the order
 * changes.
 */
import type { FlowEvent, Lines, NodeRecord, Receipt, ServiceRecord, Visit } from '../../src/api/endpoints/order_detail'
import type { FieldDef, SavedValue } from '../../src/api/fields'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import type { OrderDetails } from './orderDetails.ts'
import { fieldsOf, nodeOf, type StepId, stepsOf } from './orderTypes.ts'
import type { Order } from './orders.ts'
import { FILES } from '../pictures.ts'
import { addWorkingMinutes, durationText, workingMinutesBetween } from '../tools.ts'
import type { World } from '../world.ts'

const photo = (number: number) => ({ url: `${FILES}photo/${number}.svg`, thumbUrl: `${FILES}photo/${number}.svg` })
const sign = (number: number) => `${FILES}sign/${number}.svg`

/** Example answers, by field name. */
const answers: Record<string, unknown> = {
  yuanyin: '接触器触点烧蚀，吸合不稳',
  jiance_pic: [photo(2), photo(3)],
  baojia_remark: '含配件、人工和税费',
  shichang: '30',
  yichang: '正常',
  shiyunxing_pic: [photo(4)],
  jieguo: '已修复',
  peijian: '是',
  jiujian: '客户留存',
}

/**
 * Leaves out system fields and those without an example answer. `given` lets a caller add answers
 * of its own, as service records do for the working hours.
 */
const answersTo = (fields: FieldDef[], given = answers): SavedValue[] =>
  fields
    .filter(({ defType, fieldName }) => defType !== 'system' && fieldName in given)
    .map(({ fieldName, name, fieldType }) => ({
      field: fieldName,
      field_name: name,
      field_type: fieldType,
      field_val: given[fieldName],
      is_array: Array.isArray(given[fieldName]),
    }))

/** The text for a completed step, and who does the step. */
const stepTexts: Record<StepId, [what: string, who: 'author' | 'dispatcher' | 'engineer']> = {
  xzgd: ['提交订单', 'author'],
  slgd: ['受理订单', 'dispatcher'],
  fpwd: ['分配经销商', 'dispatcher'],
  kspd: ['指派订单', 'dispatcher'],
  ljjd: ['接单', 'engineer'],
  yykh: ['预约客户', 'engineer'],
  gzjc: ['填写检测结果', 'engineer'],
  fwbj: ['提交报价', 'engineer'],
  own_parts: ['确认配件到货', 'engineer'],
  own_trial: ['完成试运行', 'engineer'],
  gdhz: ['提交回执', 'engineer'],
  gdzf: ['登记支付', 'engineer'],
  gdhf: ['回访客户', 'dispatcher'],
}

/** The completed steps of an order. A step under review counts as completed. */
function completedSteps(order: Order): StepId[] {
  const { add_shenhe, receipt_shenhe, pay_shenhe, huifang_shenhe, is_return_visit, repair_man_id, network_id } = order
  // Orders of the head office skip the choice of a dealer.
  const stepIds = stepsOf(order).filter(step => step !== 'fpwd' || network_id || order.step === 'fpwd')
  // Without a current step, an order with an engineer has completed everything before 'ljjd', and
  // one without an engineer has completed the first two steps.
  if (!order.step) return stepIds.slice(0, repair_man_id ? stepIds.indexOf('ljjd') : 2)
  // A boiler's trial run is reviewed, too.
  const inReview = [add_shenhe, receipt_shenhe, pay_shenhe, huifang_shenhe].some(state => Number(state) > 0)
  const submitted = inReview || is_return_visit === 1 || (order.step === 'own_trial' && order.type === 3)
  // With the current step at index 4, the steps 0 to 3 are completed, and step 4 too if it was
  // submitted.
  return stepIds.slice(0, stepIds.indexOf(order.step) + (submitted ? 1 : 0))
}

/** The steps that engineers do on site. */
const onSite: StepId[] = ['gzjc', 'fwbj', 'own_parts', 'own_trial', 'gdhz', 'gdzf']

/** Whether some work on site was done before the demo began. */
export const wasWorkedOn = (order: Order) => completedSteps(order).some(step => onSite.includes(step))

/** Durations in working minutes. */
const MINUTES = {
  /** The longest time between two steps. In completed orders, the steps on site fill the time. */
  step: 25,
  /** The longest delay of an engineer. */
  delay: 10,
  untilCancelled: 90,
  untilComment: 120,
  untilVisit: 660,
  untilVisitReviewed: 120,
}

/**
 * The time of each step: the office's soon after the call, those on site between the appointment and the completion. An
 * engineer with a later appointment hasn't arrived yet.
 */
function timetable(
  { startedAt }: World,
  { create_time, yjsm_time, complete_time, is_sign }: Order,
  completed: StepId[],
) {
  // Times are compared as strings, which works because their format runs from the year down to the
  // second.
  const wasDue = !!yjsm_time && yjsm_time < startedAt
  const arrived = wasDue && is_sign !== 2
  const onSiteSteps = completed.filter(step => onSite.includes(step))
  // 'gdhf' is in neither list, since it is timed from the completion.
  const deskSteps = completed.filter(step => !onSite.includes(step) && step !== 'gdhf')
  // Dividing by one more than the number of steps leaves a gap after the last one: three steps in
  // 80 minutes are 20 minutes apart.
  const paceOf = (steps: StepId[], from: string, to: string) => workingMinutesBetween(from, to) / (steps.length + 1)
  // The first desk step falls on the creation itself. With four steps and 60 working minutes until
  // the appointment, the pace is 12 and they come after 0, 12, 24 and 36 minutes.
  const deskPace = Math.min(MINUTES.step, paceOf(deskSteps, create_time, wasDue ? yjsm_time : startedAt))
  const wholePace = arrived ? paceOf(onSiteSteps, yjsm_time, complete_time || startedAt) : 0
  // Three steps on site with 200 working minutes between appointment and completion come after 50,
  // 100 and 150 minutes. If the order isn't complete, the pace is limited to 25 and they come
  // after 25, 50 and 75.
  const pace = complete_time ? wholePace : Math.min(MINUTES.step, wholePace)

  // Half a pace at the most, so the engineer arrives before the first step on site, which is a
  // whole pace after the appointment.
  return {
    pace,
    arrival: arrived ? addWorkingMinutes(yjsm_time, Math.min(MINUTES.delay, pace / 2)) : undefined,
    // Expects a completed step. 'gdhf' needs a completion time and the steps on site need an
    // appointment, which the assertions take for granted.
    timeOf(step: StepId) {
      if (step === 'gdhf') return addWorkingMinutes(complete_time!, MINUTES.untilVisit)
      const index = onSiteSteps.indexOf(step)
      return index < 0
        ? addWorkingMinutes(create_time, deskSteps.indexOf(step) * deskPace)
        : addWorkingMinutes(yjsm_time!, (index + 1) * pace)
    },
  }
}

/** The history of an order before the demo began. */
export function historyOf(
  world: World,
  order: Order,
  lines: Required<Lines>,
): Omit<OrderDetails, keyof Lines | 'used'> {
  const { id, create_time, complete_time, repair_man_name: engineer = '' } = order
  const names = { author: order.author, dispatcher: '陈思远', engineer }
  const completed = completedSteps(order)
  const { pace, arrival, timeOf } = timetable(world, order, completed)
  const steps = completed.map(step => {
    const [what, who] = stepTexts[step]
    return { step, what, name: names[who], time: timeOf(step) }
  })

  const events = steps.map(({ step, what, name, time }): FlowEvent => {
    // Steps without a form have no node name, and this also decides the status value of the event.
    const node_name = step in fieldsOf ? nodeOf(order, step)!.name : undefined
    return {
      status: { value: node_name ? 34 : 1, msg: what },
      node_name,
      update_time: time,
      des: `<b>${name}</b> ${what}`,
      imgs: step === 'gdhz' ? [photo(5)] : [],
    }
  })
  // Needs an arrival and an accepted order. Remote orders have no sign-in, as nobody travels to
  // the customer.
  const hasSignedIn = arrival && completed.includes('ljjd') && !order.is_remote_solve
  const signs = hasSignedIn ? [{ address: order.address!, imgs: [] }] : []
  if (signs.length) {
    const des = `<b>${engineer}</b> 签到：${order.address}`
    events.push({ status: { value: 1, msg: '签到' }, update_time: arrival!, des })
  }
  // False for orders that haven't ended, so it serves both as a test and as the values to spread
  // into the cancellation.
  const ended = order.status > orderStates.completed && {
    cancel_reason: '客户已自行处理',
    cancel_time: addWorkingMinutes(create_time, MINUTES.untilCancelled),
  }
  if (ended) {
    const msg = order.status === orderStates.cancelled ? '取消订单' : '退回订单'
    events.push({
      status: { value: 1, msg },
      update_time: ended.cancel_time,
      des: `<b>陈思远</b> ${msg}：客户已自行处理`,
    })
  }

  // Newest first. `lastBefore` depends on this order, so all events must have been added by now.
  events.sort((one, other) => (one.update_time < other.update_time ? 1 : -1))
  // The first earlier event in the list is the latest one before the given time. With events at
  // 10:30, 10:10 and 10:00, the step of 10:30 took 20 minutes. The very first event falls back to
  // its own time, so its duration is zero.
  const lastBefore = (time: string) => events.find(({ update_time }) => update_time < time)?.update_time ?? time

  // Receipts and visits have records of their own below, so their steps are left out. Ids combine
  // order and position: order 7 gets 700, 701 and so on, oldest first, although the list is
  // returned newest first.
  const nodes = steps
    .filter(({ step }) => step in fieldsOf && step !== 'gdhz' && step !== 'gdhf')
    .map(({ step, name, time }, index): NodeRecord => ({
      id: id * 100 + index,
      node_id: step,
      node_name: nodeOf(order, step)!.name,
      total_time: durationText(lastBefore(time), time),
      user_name: name,
      create_time: time,
      ext_form_list: fieldsOf[step],
      ext_data_list: {
        yjsm_time: order.yjsm_time,
        gzlx_name: order.gzlx_name,
        more: answersTo(fieldsOf[step]),
        ...(step === 'fwbj' && lines),
      },
    }))

  const sent = steps.find(({ step }) => step === 'gdhz')
  const receipts: Receipt[] = sent ? [receiptOf(order, lines, sent.time, pace)] : []
  // An order may have a payment without having completed this step. Its time then falls back to
  // the completion, or else to the creation.
  const paid = steps.find(({ step }) => step === 'gdzf')
  const { status, has_pay_price, star } = order
  // Completed orders have a service record if the engineer arrived. Of those under way, just the
  // ones with an odd id do, so that the demo shows both cases.
  const hasRecord = arrival && (status === orderStates.completed || (status === orderStates.underWay && id % 2))
  // The visit takes the time of the last completed step, which relies on 'gdhf' being the last in
  // the list.
  return {
    events,
    nodes: nodes.toReversed(),
    receipts,
    signs,
    records: hasRecord ? [recordOf(order, arrival, Math.min(MINUTES.step, pace / 2))] : [],
    visits: steps.some(({ step }) => step === 'gdhf') ? [visitOf(order, steps.at(-1)!.time)] : [],
    comments: star
      ? [
          {
            comment_time: addWorkingMinutes(complete_time || create_time, MINUTES.untilComment),
            star_type: 0,
            star,
            content: order.comment_content ?? '',
            imgs: star === 5 ? [photo(6)] : [],
            more: [],
          },
        ]
      : [],
    payments: has_pay_price
      ? [
          {
            pay_time: paid?.time ?? (complete_time || create_time),
            pay_type: '现金',
            pay_price: has_pay_price,
            pay_proof: [photo(3).url],
          },
        ]
      : [],
    cancels: order.status === orderStates.cancelled && ended ? [{ cancel_user_name: '陈思远', ...ended }] : [],
  }
}

function receiptOf(order: Order, lines: Required<Lines>, receipt_time: string, pace: number): Receipt {
  const { id, receipt_shenhe, repair_man_name = '' } = order
  // A receipt in state 1 still awaits its decision, so this is false and spreading it adds
  // nothing. In other states the decision comes half a pace after the receipt, before a next step
  // on site. State 2 gets a reason for the refusal.
  const decided = receipt_shenhe !== 1 && {
    receipt_shenhe_user_name: '陈思远',
    receipt_shenhe_time: addWorkingMinutes(receipt_time, pace / 2),
    refund_content: receipt_shenhe === 2 ? '完工照片看不清铭牌，请重新拍' : '同意',
    examine_user_sign: sign(2),
  }
  return {
    id: id * 100,
    receipt_user_id: 0,
    receipt_user_name: repair_man_name,
    receipt_time,
    repair_content: order.repair_content || '更换损坏配件，试运行半小时正常',
    sign_address: order.address,
    ext_data_list: { gzlx_name: order.gzlx_name, ...lines },
    complete_pic: [photo(5), photo(1)],
    sign_img: sign(id),
    receipt_more: answersTo(fieldsOf.gdhz),
    ...decided,
  }
}

/**
 * The record starts at the engineer's arrival. Its length also gives the answer for `gongshi`, in
 * hours with one decimal: 25 minutes become '0.4'.
 */
const recordOf = (
  { id, repair_man_name = '', address }: Order,
  create_time: string,
  minutes: number,
): ServiceRecord => ({
  id: id * 100,
  is_edit: 0,
  repair_man_name,
  create_time,
  update_time: addWorkingMinutes(create_time, minutes),
  total_time: durationText(create_time, addWorkingMinutes(create_time, minutes)),
  sign_address: address,
  content: '清洁并紧固全部接线端子，更换损坏配件',
  next_repair_time: '0000-00-00 00:00:00',
  record_imgs: [photo(1), photo(4)],
  record_videos: [],
  record_files: [],
  more: answersTo(fieldsOf.fuwu, { ...answers, gongshi: (minutes / 60).toFixed(1) }),
})

/**
 * An order without stars gets a visit with five. The reviewer's values are added just for state 3,
 * two working hours after the visit.
 */
const visitOf = ({ id, star, huifang_shenhe, ...order }: Order, visit_time: string): Visit => ({
  id: id * 100,
  is_edit: 0,
  huifang_shenhe: huifang_shenhe ?? 0,
  visit_time,
  visiter_name: '陈思远',
  star_type: 0,
  star: star || 5,
  is_complete: 1,
  is_right_price: 1,
  more: [],
  visit_content: order.visit_content || '设备运行正常，客户满意',
  suggest: order.suggest,
  ...(huifang_shenhe === 3 && {
    shenhe_user_name: '林嘉仪',
    shenhe_time: addWorkingMinutes(visit_time, MINUTES.untilVisitReviewed),
    shenhe_advice: '请补问收费情况',
  }),
})
