import { get_gdlx_detail, type OrderTypeDetail, type StepKind } from '@/api/endpoints/order'
import { type Order, order_detail } from '@/api/endpoints/order_detail'
import { is } from '@/api/flags'
import type { Id } from '@/api/id'
import { lasting } from '@/api/lasting'
import { type Reply, succeeded } from '@/api/request'

const types: Record<Id, ReturnType<typeof lasting<OrderTypeDetail>>> = {}

/** An order type with its steps and fields; undefined when the server does not say. */
export const loadType = (id: Id) => (types[id] ??= lasting(() => get_gdlx_detail({ id }))).loaded()

/** An order with its type, which is asked for beside it where the caller knows it. */
export async function loadOrder(id: Id, type?: Id): Promise<Reply<Order>> {
  if (type) void loadType(type)
  const reply = await order_detail({ id })
  if (!succeeded(reply)) return reply
  if (!reply.data) return { ...reply, code: 0, msg: '订单不存在或已被删除' }
  const { coordination_data: coworkers, xietong_man_list } = reply.data
  const names = coworkers?.map(({ repair_man_name }) => repair_man_name).join(',') || xietong_man_list
  return { ...reply, data: { ...reply.data, xietong_man_list: names, gdlx: await loadType(reply.data.type) } }
}

/** The step at which an order stands. Only the server decides that. */
export const stepOf = (order: Order) => order.node_data?.node_data

/** Whether an order stands at a step of one of these kinds; undefined are the company's own. */
export function isAt(order: Order, ...kinds: (StepKind | undefined)[]) {
  const step = stepOf(order)
  return !!step && kinds.includes(step.trueId)
}

/** Whether a switch of the present step is on. */
export const isOn = (order: Order, name: string) => is(stepOf(order)?.data?.[name], 1)

/** Whether reviews run by a work flow instead of on the order's page. */
export const byFlow = (order: Order) => Number(order.work_flow_id) > 0

/** What stands beside a link that is shared: whose order it is, and what is wrong. */
export const aboutOrder = ({ custome_name, gdlx_name = '', trouble_des = '' }: Partial<Order>) => ({
  title: custome_name || gdlx_name,
  text: `${gdlx_name}:${trouble_des}`,
})

/** How the work is done, by the `is_remote_solve` of an order. */
export const serviceModes = ['上门维修', '远程维修']
