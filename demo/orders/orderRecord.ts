/*
 * Builds the answers for an order's page from the stored order, its details and the shared world.
 * `recordOf` merges partial objects from small helpers into the one big record, while the handlers
 * at the end serve that record, the neighbouring orders, the time lines and the logs. An order
 * reaches these helpers through `findOrder`, called with the member who asks, and `detailsOf` then
 * supplies its receipts, payments, lines and events. The answers are computed anew on each
 * request, and nothing here writes to the order.
 */
import type { Lines, Order as OrderRecord, Stage } from '../../src/api/endpoints/order_detail'
import type { OrderQuery } from '../../src/api/endpoints/order'
import type { Id } from '../../src/api/id'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { dealers } from '../company.ts'
import { customerOf, tagNames } from '../customers/customers.ts'
import { detailsOf, latestRecord, type OrderDetails } from './orderDetails.ts'
import { machinesToInspect, recordInOrder } from '../inspections/acceptanceRecords.ts'
import { approvalState } from './orderApprovals.ts'
import { chargeOf, filesFrom } from './orderExtras.ts'
import { findOrder, listOrders, rowOf } from './orderLists.ts'
import { fieldsOf, nodeOf, signRadiusOf } from './orderTypes.ts'
import type { Order } from './orders.ts'
import { DEBT } from './payments.ts'
import { dueOf } from './progress.ts'
import { FILES } from '../pictures.ts'
import { dictionaries } from '../products/dictionaries.ts'
import type { Handlers } from '../answer.ts'
import { durationText, minutesBetween, roundToCents, same } from '../tools.ts'
import type { Member, World } from '../world.ts'

interface OfOrder {
  order_id: Id
}

/** An order with all values for its page. */
function recordOf(world: World, order: Order, member: Member): OrderRecord {
  const details = detailsOf(world, order)
  // An order without a step has no node, and then the record shows '已结束' as the current node's
  // name and leaves the inner `node_data` undefined. A step that isn't among those of the order's
  // type gives the same result.
  const node = order.step ? nodeOf(order, order.step) : undefined
  // Later keys win in this literal, so the values below replace those of the same name from
  // `rowOf`. Keep the row first when adding keys.
  return {
    ...rowOf(order, member),
    type: order.type,
    network_id: order.network_id,
    order_from: '后台添加',
    delete_time: 0,
    network_name: dealers.find(({ id }) => id === order.network_id)?.name,
    is_archive: order.is_archive,
    node_data: { id: node?.id, node_data: node && { id: node.id, trueId: node.trueId, data: node.data } },
    cur_node_name: node?.name ?? '已结束',
    cur_node_has_form: order.step in fieldsOf ? 1 : 0,
    xzgd_node_data: nodeOf(order, 'xzgd'),
    fpwd_node_data: nodeOf(order, 'fpwd') ?? 0,
    is_receipt: details.receipts.length ? 1 : 0,
    shenhe_advice: details.shenhe_advice,
    pay_shenhe_advice: details.pay_shenhe_advice,
    ...approvalState(world, order, member),
    ...recordSettings(order, details, member),
    ...peopleOf(world, order),
    ...moneyOf(order, details),
    ...linesOf(details),
    ...reworkOf(world, order, details),
    ...(order.is_xunjian_order && acceptanceOf(world, order)),
    cancel_order_list: details.cancels,
    comment_data: details.comments,
    more: order.more,
    ...(order.status === orderStates.returned && {
      tuihui_reason: '客户已自行处理',
      cancel_time: details.events[0].update_time,
    }),
    buy_channel_name: order.channel,
    buy_channel_id: dictionaries(world).channels.find(({ name }) => name === order.channel)?.id,
    gzlx_id: order.gzlx_id,
    trouble_pic: details.trouble_pic ?? filesFrom([`${FILES}photo/${order.type}.svg`]),
    trouble_video: details.trouble_video,
    latest_receipt: details.draft ?? details.receipts[0],
  }
}

/**
 * The timer runs while the member's latest record has an empty `update_time`. Without any record
 * the comparison is with undefined and gives 0. `latestRecord` takes the member because a
 * colleague's finished record must not stop this member's timer.
 */
const recordSettings = (order: Order, details: OrderDetails, member: Member) => ({
  is_open_dengji: 1,
  is_open_dengji_timing: order.type === 1 ? 1 : 0,
  is_open_dengji_sign: order.type === 3 ? 1 : 0,
  is_repair_record_running: latestRecord(details, member)?.update_time === '' ? 1 : 0,
  sign_metres: signRadiusOf(order),
  is_require_repair_record: order.type === 2 ? 1 : 0,
})

function peopleOf(world: World, order: Order) {
  const { accounts } = world
  // An id that is undefined or belongs to no account gives an empty string, so orders without an
  // engineer need no check of their own.
  const mobile = (id?: number) => accounts.find(({ user }) => user.id === id)?.user.mobile ?? ''
  return {
    repair_man_mobile: mobile(order.repair_man_id),
    coordination_data: order.coworkers.map(({ id, name }) => ({
      repair_man_id: id,
      repair_man_name: name,
      repair_man_mobile: mobile(id),
    })),
    paidan_user_name: accounts.find(({ user }) => user.id === order.paidan_user_id)?.user.name,
    cus_field_list: [
      { name: '客户标签', fieldType: 'text', field_value: tagNames(world, customerOf(world, order.custome_id)).join() },
    ],
    is_open_waixie: order.network_id ? 1 : 0,
  }
}

function moneyOf(order: Order, { payments, ...lines }: OrderDetails) {
  const { total_price, staff_price, jiesuan_remark } = order
  // Never below 0, so the page shows no negative rest. `pay_type` below relies on this too: 0
  // counts as nothing due.
  const due = Math.max(0, dueOf(order))
  const { order_all_price, price } = chargeOf(order)
  const used = [...lines.spare_detail, ...lines.order_detail]
  // The engineer's pay is the start value, to which each spare part and other item adds its cost
  // times its number. With pay 40, two parts at 10 and three items at 5 this is 40 + 20 + 15 = 75.
  // A missing or empty `staff_price` counts as 0.
  const chengben_price = roundToCents(
    used.reduce((sum, { cost_price, num }) => sum + Number(cost_price) * num, Number(staff_price || 0)),
  )
  // With lines worth 50 and an agreed price of 45, `cost_price` is 5. The profit is measured from
  // the agreed price, so 160 with costs of 75 leaves 85. `pay_type` is `DEBT` only while an owed
  // order still has something due; otherwise it comes from the first payment that isn't a debt,
  // and stays undefined if there is none.
  return {
    total_price,
    price,
    order_all_price,
    jiesuan_remark,
    // The discount; on lines, `cost_price` is what the company paid.
    cost_price: roundToCents(total_price - price),
    pre_pay_price: order.pre_pay_price ?? 0,
    remaining_pay_amount: due,
    deduction_price: 0,
    chengben_price,
    profit: roundToCents(price - chengben_price),
    pay_type: order.is_owed && due ? DEBT : payments.find(({ pay_type }) => pay_type !== DEBT)?.pay_type,
    pay_record: payments,
    pay_proof: payments.flatMap(({ pay_proof }) => pay_proof),
    staff_settle_name: order.is_staff_settle ? [order.repair_man_name!] : [],
  }
}

/**
 * `product_count` adds up the quantities, not the rows. `equipment_list` leaves out entries with
 * an `equip_part_id`, so parts of a machine don't appear as machines. Its fixed `status`, `state`
 * and `more` come after the spread and replace the machine's own.
 */
const linesOf = ({ spare_detail, order_detail, product_list, equip_list }: OrderDetails) => ({
  spare_detail,
  order_detail,
  product_list,
  equip_list,
  product_count: product_list.reduce((count, { num }) => count + num, 0),
  equipment_list: equip_list
    .filter(({ equip_part_id }) => !equip_part_id)
    .map(({ equip_name, equip }) => ({ name: equip_name, ...equip, status: '上架', state: '正常', more: [] })),
})

function reworkOf({ orders }: World, order: Order, { rework }: OrderDetails) {
  const made = orders.filter(({ rework_of }) => rework_of === order.id)
  const original = orders.find(({ id }) => id === rework?.of)
  // Being a rework (2) takes precedence over having reworks (1). `every` is true for an empty
  // list, so an order without reworks has `rework_is_all_complete` 1. Cancelled reworks count as
  // complete as well, since their status is above `completed`. If the original order isn't found,
  // its two keys are left out, but the reason and remark remain.
  return {
    is_rework: rework ? 2 : made.length ? 1 : 0,
    rework_order_list: made.map(({ id, order_sn }) => ({ id, order_sn })),
    rework_is_all_complete: made.every(({ status }) => status >= orderStates.completed) ? 1 : 0,
    ...(original && { rework_order_id: original.id, rework_order_data: { order_sn: original.order_sn } }),
    rework_reason_name: rework?.reason,
    rework_remark: rework?.remark,
  }
}

const acceptanceOf = (world: World, order: Order) => ({
  xj_man_name: order.repair_man_name,
  copy_send_user: [{ name: '陈思远' }],
  remark: '请提前一天联系客户',
  request: '<p>逐台检查<b>运行声音、温度和安全装置</b>，异常处拍照。</p>',
  equipment_data: machinesToInspect(world, order).map(({ id, name }) => {
    const record = recordInOrder(world, order.id, id)
    // A machine without a record in this order is still listed, with both values 0.
    return { equipment_id: id, equipment_name: name, status: record?.status ?? 0, xj_status: record ? 1 : 0 }
  }),
})

/** The stages of every order, each with the event that completes it. The last one uses the order's completion time. */
const stages = {
  提交订单: '提交订单',
  受理订单: '受理订单',
  指派订单: '指派订单',
  接单: '接单',
  签到: '签到',
  提交回执: '提交回执',
  完成订单: '',
}

function stagesOf(order: Order, { events }: OrderDetails): Stage[] {
  // The time of the last stage reached so far. The callback below changes it, so the stages must
  // be visited in the order of `stages`.
  let before = ''
  return Object.entries(stages).map(([name, reachedBy]) => {
    // The first match counts. As new events come first in the log, a repeated step shows its
    // latest time.
    const event = events.find(({ status }) => status.msg === reachedBy)
    const update_time = (reachedBy ? event?.update_time : order.complete_time) ?? ''
    const interval_time = before && update_time ? durationText(before, update_time) : ''
    // A stage that wasn't reached leaves `before` alone, so the next interval spans the gap:
    // submitted at 10:00, never accepted and assigned at 10:30 gives half an hour for the
    // assignment.
    before = update_time || before
    return {
      name,
      update_time,
      interval_time,
      over_time: !reachedBy && update_time ? order.is_overrun : 0,
      is_show: name === '签到' && order.is_remote_solve ? 0 : 1,
    }
  })
}

/** An order's record, and the other data on its page. */
export function orderRecordHandlers(world: World): Handlers {
  const details = (id: Id, member: Member) => detailsOf(world, findOrder(world, member, id))
  // Makes a handler that returns one list of the details. The type excludes the keys of `Lines`.
  const list = (kind: keyof Omit<OrderDetails, keyof Lines>) => (sent: OfOrder, member: Member) =>
    details(sent.order_id, member)[kind]
  const path = 'api/repair/repair_order_show'

  return {
    [`${path}/detail`]: ({ id }: { id: Id }, member) => recordOf(world, findOrder(world, member, id), member),
    [`${path}/pre_next_order`](sent: OfOrder & { order_conditions?: OrderQuery }, member) {
      // The neighbours come from the same filtered list that the user was paging through; without
      // conditions it's the member's unfiltered list.
      const found = listOrders(world, sent.order_conditions ?? {}, member)
      const index = found.findIndex(({ id }) => same(id, sent.order_id))
      const beside = (step: number) => {
        // Without the check for -1, an order that isn't in the list would get the first row as its
        // next one. Past either end the index gives undefined, which becomes null.
        const order = index < 0 ? undefined : found[index + step]
        return order ? { id: order.id, order_sn: order.order_sn } : null
      }
      return { pre_order_data: beside(-1), next_order_data: beside(1) }
    },
    [`${path}/repair_order_timeline`]: (sent: OfOrder, member) => ({ timeline: list('events')(sent, member) }),
    [`${path}/order_time_line`](sent: OfOrder, member) {
      const order = findOrder(world, member, sent.order_id)
      return { order_time_line: stagesOf(order, detailsOf(world, order)) }
    },
    [`${path}/order_receipt_log`](sent: OfOrder & { order_receipt_id?: Id }, member) {
      const { receipts } = details(sent.order_id, member)
      const wanted = sent.order_receipt_id
      return { receipt_list: wanted ? receipts.filter(({ id }) => same(id, wanted)) : receipts }
    },
    [`${path}/get_order_node_data_list`](sent: OfOrder & { node_id?: Id }, member) {
      const { nodes } = details(sent.order_id, member)
      return sent.node_id ? nodes.filter(({ node_id }) => same(node_id, sent.node_id)) : nodes
    },
    'api/repair/repair_order_record/repair_record'(sent: OfOrder, member) {
      const { records } = details(sent.order_id, member)
      // A record whose timer is still running has no end and adds 0 minutes. Records of 20 and 15
      // minutes and a running one give '35分钟'; a total of 0 gives an empty text.
      const minutes = records.map(one => (one.update_time ? minutesBetween(one.create_time, one.update_time) : 0))
      const total = minutes.reduce((sum, one) => sum + one, 0)
      return { list: records, record_total_time: total ? `${total}分钟` : '' }
    },
    'api/repair/repair_order_visit/visit_record': list('visits'),
    [`${path}/get_order_share_url`]: (sent: OfOrder, member) => ({
      share_url: `${FILES}order/${findOrder(world, member, sent.order_id).order_sn}`,
    }),
  }
}
