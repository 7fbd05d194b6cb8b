import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { addEvent } from './orderDetails.ts'
import { notify } from '../messages/messages.ts'
import { findOrder } from './orderLists.ts'
import type { StepId } from './orderTypes.ts'
import type { Order } from './orders.ts'
import { advance, dueOf } from './progress.ts'
import { may } from '../people.ts'
import { type Handlers, type Params, Refusal, Success } from '../answer.ts'
import { listOf } from '../tools.ts'
import type { Member, World } from '../world.ts'

/** An action on an order: who may do it, and when. */
export interface OrderAction<Sent = Params> {
  name: string
  may: (order: Order, member: Member) => unknown
  isPossible: (order: Order) => unknown
  /** Obstacles that don't prevent this action, such as a pause. */
  ignores?: (keyof typeof obstacles)[]
  /** Refuses incomplete values, before anything is changed. */
  check?: (sent: Sent, order: Order, member: Member) => void
  /** Changes the order, and returns the entry for its history. */
  run: (order: Order, sent: Sent, member: Member) => string | void | Parameters<typeof addEvent>[4]
  /** The people to notify, apart from the member. */
  notifies?: keyof typeof recipients
  /** The message's `order_type`, if it reports a review's result. */
  result?: number
}

const obstacles = {
  archived: [({ is_archive }: Order) => is_archive, '订单已归档，无法修改'],
  paused: [({ is_stop }: Order) => is_stop, '订单已暂停，请先继续'],
  cancelling: [({ cancel_order_status }: Order) => cancel_order_status === 1, '订单的取消申请正在审核'],
} as const

const dispatcher = ({ paidan_user_id, author_id }: Order) => [paidan_user_id || author_id]
const engineers = ({ repair_man_id, coworkers }: Order) => [repair_man_id, ...coworkers.map(({ id }) => id)]
const recipients = { dispatcher, engineers, all: (order: Order) => [...dispatcher(order), ...engineers(order)] }

/** Actions that don't affect the work ignore these. */
export const interruptions: OrderAction['ignores'] = ['paused', 'cancelling']

export const mine = (order: Order, { user }: Member) => order.repair_man_id === user.id
export const isCoworker = (order: Order, { user }: Member) => order.coworkers.some(({ id }) => id === user.id)
export const anybody = () => true
/** Whether a member has one of these rights. Administrators have all. */
export const granted =
  (...codes: string[]) =>
  (_: Order, member: Member) =>
    may(member, 'repair_order', ...codes)
export const either =
  (...tests: OrderAction['may'][]): OrderAction['may'] =>
  (order, member) =>
    tests.some(test => test(order, member))
export const both =
  (...tests: OrderAction['may'][]): OrderAction['may'] =>
  (order, member) =>
    tests.every(test => test(order, member))

export const atStep =
  (...steps: StepId[]) =>
  ({ step }: Order) =>
    steps.includes(step as StepId)
export const unfinished = ({ status }: Order) => status < orderStates.completed
export const finished = ({ status }: Order) => status === orderStates.completed

export function requireValue(value: unknown, what: string) {
  if (!String(value ?? '').trim()) throw new Refusal(what)
}

/** Refuses an action that is impossible now or not allowed to this member. */
export function checkAllowed<Sent>(action: OrderAction<Sent>, order: Order, member: Member) {
  if (!action.may(order, member)) throw new Refusal(`您没有${action.name}的权限`)
  for (const [name, [applies, why]] of Object.entries(obstacles))
    if (applies(order) && !action.ignores?.includes(name as keyof typeof obstacles)) throw new Refusal(why)
  if (!action.isPossible(order)) throw new Refusal(`订单${order.order_sn}当前状态不能${action.name}`)
}

/** Applies an action to all orders in `sent`, or to none. */
export function runAction<Sent extends object>(world: World, action: OrderAction<Sent>, sent: Sent, member: Member) {
  const { order_ids, order_id, id } = sent as Params
  const orders = listOf(order_ids ?? order_id ?? id).map(one => findOrder(world, member, one))
  if (!orders.length) throw new Refusal('请选择订单')
  for (const order of orders) {
    checkAllowed(action, order, member)
    action.check?.(sent, order, member)
  }
  for (const order of orders) {
    const recipientsNow = () => (action.notifies ? recipients[action.notifies](order) : [])
    const before = recipientsNow()
    const result = action.run(order, sent, member) ?? ''
    // A lower price may already be paid in full.
    if (atStep('gdzf')(order) && order.pay_shenhe !== 1 && dueOf(order) <= 0) advance(world, order)
    const { remark = '', ...kept } = typeof result === 'string' ? { remark: result } : result
    addEvent(world, order, member, action.name, { remark, ...kept })
    for (const to of new Set([...before, ...recipientsNow()]))
      if (to && to !== member.user.id)
        notify(world, to, order, `${member.user.name} ${action.name}${remark && `（${remark}）`}`, action.result)
  }
  return new Success(`${action.name}成功`)
}

/** Creates an endpoint for each action. If a path has several, a function picks one by the values sent. */
export const actionHandlers = (
  world: World,
  actions: Record<string, OrderAction<never> | ((sent: never) => OrderAction<never>)>,
): Handlers =>
  Object.fromEntries(
    Object.entries(actions).map(([path, action]) => [
      path,
      (sent: never, member: Member) =>
        runAction(world, typeof action === 'function' ? action(sent) : action, sent, member),
    ]),
  )
