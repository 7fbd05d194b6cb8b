import { cached } from '@/api/cached'
import { get_gdlx_detail, type OrderTypeDetail, type StepKind } from '@/api/endpoints/order'
import { type Order, order_detail } from '@/api/endpoints/order_detail'
import { is } from '@/api/flags'
import type { Id } from '@/api/id'
import { type Reply, succeeded } from '@/api/request'
import { ask } from '@/ui/ask'

const types: Record<Id, ReturnType<typeof cached<OrderTypeDetail>>> = {}

/** Loads an order type with its steps and fields. */
export const loadType = (id: Id) => (types[id] ??= cached(() => get_gdlx_detail({ id }))).loaded()

/** Loads an order with its type. If the caller knows the type, both load at the same time. */
export async function loadOrder(id: Id, type?: Id): Promise<Reply<Order>> {
  if (type) void loadType(type)
  const reply = await order_detail({ id })
  if (!succeeded(reply)) return reply
  if (!reply.data) return { ...reply, code: 0, msg: '订单不存在或已被删除' }
  const { coordination_data: coworkers, xietong_man_list } = reply.data
  const names = coworkers?.map(({ repair_man_name }) => repair_man_name).join(',') || xietong_man_list
  const gdlx = await ask(loadType(reply.data.type), 'silent')
  return { ...reply, data: { ...reply.data, xietong_man_list: names, gdlx } }
}

/** An order's current step, as set by the server. */
export const stepOf = (order: Order) => order.node_data?.node_data

/** Whether an order is at a step of one of these kinds. Pass undefined for the company's own steps. */
export function isAt(order: Order, ...kinds: (StepKind | undefined)[]) {
  const step = stepOf(order)
  return !!step && kinds.includes(step.trueId)
}

/** Whether a setting of the current step is on. */
export const isOn = (order: Order, name: string) => is(stepOf(order)?.data?.[name], 1)

/** Whether the order's reviews follow a work flow, instead of being decided on its page. */
export const hasWorkFlow = (order: Order) => Number(order.work_flow_id) > 0

/** The title and text of a shared link: the customer and the problem. */
export const aboutOrder = ({ custome_name, gdlx_name = '', trouble_des = '' }: Partial<Order>) => ({
  title: custome_name || gdlx_name,
  text: `${gdlx_name}:${trouble_des}`,
})

/** The service modes, by an order's `is_remote_solve`. */
export const serviceModes = ['上门维修', '远程维修']
