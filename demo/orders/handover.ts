/*
 * Moves orders between the head office, dealers and engineers: accepting, refusing, releasing,
 * reminding and adding coworkers. Each action states who may do it, when it is possible and what
 * it changes, and `actionHandlers` turns them into handlers. The changes follow one pattern: set
 * or clear the engineer, then move the order to its next or an earlier step. The text that some of
 * them return names the dealer, the reason or the coworkers.
 */
import type { Id } from '../../src/api/id'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { dealers } from '../company.ts'
import { shareWithDealer } from '../customers/customers.ts'
import {
  actionHandlers,
  atStep,
  either,
  granted,
  interruptions,
  mine,
  type OrderAction,
  requireValue,
  unfinished,
} from './orderActions.ts'
import { inPool, type Order } from './orders.ts'
import { signRadiusOf, stepsOf } from './orderTypes.ts'
import { advance, enterStep } from './progress.ts'
import { type Handlers, Refusal } from '../answer.ts'
import { listOf, same } from '../tools.ts'
import type { Member, World } from '../world.ts'

const mayDispatch = granted('zhipai', 'scope_zhipai')
/**
 * Members of a dealer have a `network_id` other than 0 and are turned away even if they may
 * dispatch.
 */
const headOffice: OrderAction['may'] = (order, member) => !member.user.network_id && mayDispatch(order, member)

/**
 * The empty list is one object shared by the orders that receive it, so `coworkers` has to be
 * replaced, never changed in place.
 */
const noEngineer = { repair_man_id: 0, repair_man_name: '', coworkers: [] }

/** Whether a member may accept an order: its engineer or, from the pool, any engineer of its dealer. */
const mayAccept = (order: Order, member: Member) =>
  inPool(order) ? order.network_id === member.user.network_id && granted('huizhi')(order, member) : mine(order, member)

/** Accepting, refusing and releasing orders. `dispatch.ts` assigns engineers. */
export function handoverHandlers(world: World): Handlers {
  const path = 'api/repair/repair_order'

  const toDealer: OrderAction<{ network_id: Id }> = {
    name: '分配经销商',
    may: headOffice,
    // Only for order types that include the step of choosing a dealer.
    isPossible: order => unfinished(order) && stepsOf(order).includes('fpwd') && !atStep('xzgd', 'slgd')(order),
    // Makes sure that the dealer exists, which the `!` in `run` depends on.
    check: ({ network_id }) => {
      if (!dealers.some(({ id }) => same(id, network_id))) throw new Refusal('请选择经销商')
    },
    run(order, { network_id }) {
      // The id may arrive as text, while other code compares `network_id` strictly with numbers.
      // The former engineer and the pool mark do not go along to the new dealer.
      Object.assign(order, { ...noEngineer, network_id: Number(network_id), is_pond: 0 })
      shareWithDealer(world, order)
      advance(world, order, 'fpwd')
      return dealers.find(({ id }) => same(id, network_id))!.name
    },
    notifies: 'engineers',
  }
  const back: OrderAction = {
    name: '回退总部',
    may: granted('reback_order'),
    // An order with `network_id` 0 is already at the head office.
    isPossible: order => unfinished(order) && order.network_id,
    run(order) {
      Object.assign(order, { ...noEngineer, network_id: 0 })
      // Order types without the step of choosing a dealer go back to `kspd` instead.
      enterStep(world, order, stepsOf(order).includes('fpwd') ? 'fpwd' : 'kspd')
    },
    notifies: 'dispatcher',
  }
  const accept: OrderAction = {
    name: '接单',
    may: mayAccept,
    isPossible: order => atStep('ljjd')(order) && unfinished(order),
    run(order, _, { user }) {
      // For an order from the pool this makes the taker its engineer; for an assigned one it
      // writes the same person again.
      Object.assign(order, { repair_man_id: user.id, repair_man_name: user.name })
      advance(world, order)
      // These orders need a sign-in on site.
      if ((order.type === 1 || signRadiusOf(order)) && !order.is_remote_solve) order.is_sign = 2
    },
    notifies: 'dispatcher',
  }
  const refuse: OrderAction<{ refuse_type?: string; refuse_content?: string }> = {
    name: '拒绝接单',
    may: mine,
    isPossible: atStep('ljjd'),
    // Engineers of the head office have to choose a kind of reason too; those of a dealer only
    // describe it.
    check({ refuse_type, refuse_content }, _, { user }) {
      if (!user.network_id) requireValue(refuse_type, '请选择拒绝原因')
      requireValue(refuse_content, '请输入详细原因')
    },
    run(order, { refuse_type, refuse_content }) {
      Object.assign(order, noEngineer)
      enterStep(world, order, 'kspd')
      // Leaves out an empty kind, so that the text does not begin with a comma.
      return [refuse_type, refuse_content].filter(Boolean).join('，')
    },
    notifies: 'dispatcher',
  }
  const release: OrderAction<{ reason?: string }> = {
    name: '释放订单',
    may: either(mine, granted('zhipai')),
    // Only orders that carry the pool mark. Accepting does not clear it, but assigning sets it to
    // 0, so an assigned order cannot be released.
    isPossible: ({ status, is_pond }) => status === orderStates.underWay && is_pond,
    run(order, { reason }) {
      Object.assign(order, noEngineer)
      // Back to the step where an engineer accepts it. `is_pond` is not cleared here, as `inPool`
      // asks for it.
      enterStep(world, order, 'ljjd')
      return reason
    },
    notifies: 'dispatcher',
  }

  return actionHandlers(world, {
    [`${path}/accept_order`]: {
      name: '受理订单',
      may: mayDispatch,
      isPossible: atStep('slgd'),
      run: order => advance(world, order),
    },
    [`${path}/order_network_zhipai`]: toDealer,
    [`${path}/reback_network_order`]: back,
    [`${path}/jiedan_order`]: accept,
    'api/repair_app/order/refuse_order': refuse,
    [`${path}/release_order`]: release,
    [`${path}/reminder_order`]: {
      name: '催单',
      may: mayDispatch,
      isPossible: ({ status }) => status === orderStates.assigned || status === orderStates.underWay,
      // A reminder changes nothing in the order; `notifies` names who hears of it.
      run: () => {},
      notifies: 'engineers',
      ignores: interruptions,
    },
    [`${path}/add_coordination`]: {
      name: '指定协同师傅',
      may: granted('xietong'),
      isPossible: ({ status }) => status === orderStates.assigned || status === orderStates.underWay,
      run(order, { repair_man_ids }) {
        // Compared as text, since ids may arrive as numbers or strings.
        const chosen = listOf(repair_man_ids).map(String)
        // Replaces the whole list: an empty choice removes the coworkers. Unknown ids and the
        // order's own engineer are passed over.
        order.coworkers = world.accounts
          .filter(({ user }) => chosen.includes(String(user.id)) && user.id !== order.repair_man_id)
          .map(({ user: { id, name } }) => ({ id, name }))
        return order.coworkers.map(({ name }) => name).join('、')
      },
      notifies: 'engineers',
    } satisfies OrderAction,
  })
}
