/*
 * Keeps engineers' sign-ins and service records, which live in the order's details with the newest
 * first. A record begins either by starting the clock or by writing one directly, and an empty
 * `update_time` means that its clock is running. Writing continues the member's latest record
 * while it is a draft or being timed, and otherwise begins a new one. Editing, viewing and
 * deleting go through `find`, which leads from a record's id to its order and checks the member's
 * rights.
 */
import type { Lines, ServiceRecord } from '../../src/api/endpoints/order_detail'
import type { Id } from '../../src/api/id'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { addEvent, detailsOf, latestRecord, newRecordId, orderIdOf } from './orderDetails.ts'
import {
  actionHandlers,
  checkAllowed,
  either,
  granted,
  isCoworker,
  mine,
  type OrderAction,
  runAction,
} from './orderActions.ts'
import { answersFrom, filesFrom, linesFrom, type SentExtras } from './orderExtras.ts'
import { findOrder } from './orderLists.ts'
import { fieldsOf, nodeOf } from './orderTypes.ts'
import type { Order } from './orders.ts'
import { type Handlers, type Params, Refusal, Success } from '../answer.ts'
import { requireAnswers } from '../tables.ts'
import { durationText, same } from '../tools.ts'
import type { Member, World } from '../world.ts'

/** A service record for the app, with its costs in the form's format. */
const withCosts = (record: ServiceRecord & Lines) => ({
  ...record,
  p_list: record.order_detail?.map(({ goods_id: id, goods_name: name, num, price, cost_price }) => ({
    id,
    name,
    num,
    price,
    cost_price,
  })),
})

/**
 * What the form sends when a record is written or edited.
 */
type SentRecord = SentExtras &
  Params & {
    order_id: Id
    /** 1: a draft. */
    is_edit?: number
    /**
     * The record to change; only editing reads it, while writing works out the record by itself.
     */
    id?: Id
  }

/**
 * The engineer, a coworker, or someone with the right to write records for others.
 */
const mayWork = either(mine, isCoworker, granted('add_other_dengji'))
/** Whether service records can be added. If the order type allows it, also after the order is completed. */
const takesRecords = (order: Order) =>
  order.status === orderStates.underWay ||
  (order.status === orderStates.completed && nodeOf(order, 'ljjd')?.data.is_open_finish_order_dengji)

/** Engineers' sign-ins and service records. */
export function fieldworkHandlers(world: World): Handlers {
  const path = 'api/repair/repair_order_record'

  // Fields that were not sent are still present as undefined, so `Object.assign` clears what the
  // record held before. The form therefore has to send everything each time.
  const filled = (sent: SentRecord): Partial<ServiceRecord> => ({
    content: sent.content as string,
    next_repair_time: sent.next_repair_time as string,
    record_imgs: filesFrom(sent.record_imgs),
    record_videos: filesFrom(sent.record_videos),
    record_files: filesFrom(sent.record_files),
    more: answersFrom(sent.more),
    ...linesFrom(world, sent),
  })

  // Begins a record with its clock running. The sign-in address is the latest one of the order,
  // whoever signed in, and is missing if nobody has.
  const startRecord = (order: Order, { user }: Member): ServiceRecord => {
    const { records, signs } = detailsOf(world, order)
    const record: ServiceRecord = {
      id: newRecordId(order, records),
      is_edit: 0,
      repair_man_name: user.name,
      create_time: world.now(),
      update_time: '',
      total_time: '',
      sign_address: signs[0]?.address,
    }
    // Goes to the front because `latestRecord` takes the first one with the member's name.
    records.unshift(record)
    return record
  }

  const write: OrderAction<SentRecord> = {
    name: '填写维修记录',
    may: mayWork,
    isPossible: takesRecords,
    // A draft may be incomplete. Without `is_edit` the number is NaN, which is falsy, so the
    // required answers are checked.
    check: sent => Number(sent.is_edit) || requireAnswers(fieldsOf.fuwu, sent),
    run(order, sent, member) {
      // Read before `startRecord` may add one: a record begun by this very call must not count as
      // being timed.
      const latest = latestRecord(detailsOf(world, order), member)
      // Completes the latest record if it's a draft or being timed.
      const isTimed = latest?.update_time === ''
      const record = isTimed || latest?.is_edit === 1 ? latest : startRecord(order, member)
      const now = world.now()
      const is_edit = Number(sent.is_edit ?? 0)
      Object.assign(record, filled(sent), { is_edit })
      // Moves on with drafts too, not only with submitted records.
      order.lastest_dengji_time = now
      // Only submitting the record stops the timer.
      if (is_edit && isTimed) return
      // Reached by submitted records and by drafts without a running clock. A record begun in this
      // same call has just got its `create_time`, so its duration is next to nothing.
      Object.assign(record, { update_time: now, total_time: durationText(record.create_time, now) })
    },
  }
  const start: OrderAction = {
    name: '开始维修',
    may: mayWork,
    isPossible: takesRecords,
    // One clock for each member: a colleague's running record does not stand in the way.
    check(_, order, member) {
      if (latestRecord(detailsOf(world, order), member)?.update_time === '') throw new Refusal('维修已开始计时')
    },
    run: (order, _, member) => void startRecord(order, member),
  }
  const sign: OrderAction<{ order_id: Id; address?: string; img?: string[] }> = {
    name: '签到',
    may: either(mine, isCoworker, granted('zhipai')),
    // Stricter than for records, which some order types still take after completion.
    isPossible: ({ status }) => status === orderStates.underWay,
    notifies: 'dispatcher',
    run(order, { address = '', img }) {
      // The newest sign-in comes first, where `startRecord` looks for the address.
      detailsOf(world, order).signs.unshift({ address, imgs: filesFrom(img) })
      // Replaces the 2 that accepting sets on orders that need a sign-in.
      order.is_sign = 1
      return address
    },
  }

  /** Finds a record by its id, if the member may do `change`. */
  function find(id: unknown, member: Member, change: Pick<OrderAction, 'name' | 'may'>) {
    const order = findOrder(world, member, orderIdOf(id))
    const { records } = detailsOf(world, order)
    const record = records.find(one => same(one.id, id))
    if (!record) throw new Refusal('维修记录不存在')
    // The state of the order plays no part here, so `isPossible` is always true; only the member's
    // rights count.
    checkAllowed({ ...change, isPossible: () => true, run: () => {} }, order, member)
    return { order, records, record }
  }
  const changing = either(granted('edit_fuwu_record'), mayWork)

  return {
    ...actionHandlers(world, { [`${path}/add_repair_record`]: write, [`${path}/start_repair_record`]: start }),
    'api/repair/repair_order/add_sign_record'(sent: { order_id: Id }, member) {
      const order = findOrder(world, member, sent.order_id)
      // Has to run before the id is made, as the id counts the sign-ins including this one.
      const { msg } = runAction(world, sign, sent, member)
      return new Success(msg, { sign_id: newRecordId(order, []) + detailsOf(world, order).signs.length })
    },
    // Whoever can find the order may read its records.
    [`${path}/repair_record_detail`]: ({ record_id }: { record_id: Id }, member) =>
      withCosts(find(record_id, member, { name: '查看维修记录', may: () => true }).record),
    [`${path}/edit_repair_record`](sent: SentRecord, member) {
      const { order, record } = find(sent.id, member, { name: '编辑维修记录', may: changing })
      // Editing has no exception for drafts: the required answers have to be there.
      requireAnswers(fieldsOf.fuwu, sent)
      // A deep copy, since the record is changed in place below and the event would otherwise show
      // the new values as the old ones.
      const before = withCosts(structuredClone(record))
      Object.assign(record, filled(sent))
      // The new content is copied as well, so that later edits do not alter what this event shows.
      const more = { ext_content: before, post_content: structuredClone(record), post_data: sent, ext_data: before }
      addEvent(world, order, member, '编辑维修记录', more)
      return new Success('修改成功')
    },
    [`${path}/del_repair_record`]({ record_id }: { record_id: Id }, member) {
      const { order, records, record } = find(record_id, member, { name: '删除维修记录', may: changing })
      // Changes the list of the order's details itself, so the member's next older record becomes
      // the latest.
      records.splice(records.indexOf(record), 1)
      addEvent(world, order, member, '删除维修记录')
      return new Success('删除成功')
    },
  }
}
