/*
 * Answers requests for the options and documents that belong to an order. Where a request concerns
 * one order, it is first looked up for the member, and the answer is built from its data; other
 * lists are fixed or depend only on the sent type or the member. The rework reasons are shared
 * with the rework action, which finds a reason's name by its id.
 */
import type { Id } from '../../src/api/id'
import { findOrder } from './orderLists.ts'
import { FILES } from '../pictures.ts'
import type { Handlers } from '../answer.ts'
import { engineersOf } from '../team/team.ts'
import type { World } from '../world.ts'

/**
 * The ids are positions, 1 to 4, so a reason inserted in the middle would renumber those after it.
 */
export const reworkReasons = ['同一故障再次出现', '配件质量问题', '安装不到位', '客户要求复查'].map((name, index) => ({
  id: index + 1,
  name,
}))

/** Options for actions on an order. */
export function orderChoiceHandlers(world: World): Handlers {
  return {
    // Dealers offer no reasons to choose from.
    'api/repair_app/order/refuse_reason': (_, { user }) =>
      user.network_id ? [] : ['路程太远', '时间冲突', '缺少配件', '不熟悉此设备', '其他'],
    'api/repair/repair_rework_reason/index': () => ({ list: reworkReasons }),
    'api/repair/repair_order/xietong_man_list'({ id }: { id: Id }, member) {
      const order = findOrder(world, member, id)
      // Leaves out the order's own engineer and people of other networks. Present coworkers stay
      // in the list, marked as checked.
      return engineersOf(world, member)
        .filter(({ user }) => user.id !== order.repair_man_id && user.network_id === order.network_id)
        .map(({ user }) => ({
          id: user.id,
          name: user.name,
          mobile: user.mobile,
          is_checked: order.coworkers.some(coworker => coworker.id === user.id) ? 1 : 0,
        }))
    },
    'api/set/mer_print_tpl/index': ({ gdlx_id }: { gdlx_id: Id }) => ({
      list: ['维修工单', '客户回执单', '结算清单'].map((name, index) => ({ id: Number(gdlx_id) * 10 + index, name })),
    }),
    'api/repair_app/pdf/pdf'({ order_id }: { order_id: Id; print_id?: Id }, member) {
      const { order_sn } = findOrder(world, member, order_id)
      return { url: `${FILES}pdf/${order_sn}.pdf` }
    },
  }
}
