import type { Lines, OrderMachine, ProductLine } from '../../src/api/endpoints/order_detail'
import type { SavedValue, SelfFieldEntry, StoredFile } from '../../src/api/fields'
import { costCategories } from '../products/costs.ts'
import { detailsOf } from './orderDetails.ts'
import { costOf, machineLine, partLine, productLine, spareLine, sumOf } from './orderLines.ts'
import type { Order } from './orders.ts'
import { listOf, roundToCents } from '../tools.ts'
import { branchOf } from '../trees.ts'
import type { World } from '../world.ts'

/** The lines, files and amounts that order forms send, and the answers to the company's own fields. */
export interface SentExtras {
  spare_list?: SentSpare[]
  p_list?: SentCost[]
  product_list?: ProductLine[]
  equip_ids?: unknown
  equip_part_ids?: unknown
  /** Machines that are charged by the day. */
  equip_list?: { id: number; days: number; fee_title: string; price: string }[]
  more?: SelfFieldEntry[]
  trouble_pic?: unknown
  trouble_video?: unknown
  total_price?: number | string
  price?: number | string
  order_all_price?: number | string
}

interface SentSpare {
  spare_id: number
  num?: number
  price?: number | string
  cost_price?: number | string
  store_id?: number
  equip_id?: number
  recycle_num?: number
  spare_serial_arr?: string[]
  spare_huaijian_serial_arr?: string[]
}

interface SentCost {
  id?: number
  goods_id?: number
  goods_name?: string
  name?: string
  num?: number
  price?: number | string
  cost_price?: number | string
}

/** Converts lines as sent to lines as saved. Lists that weren't sent are left out. */
export function linesFrom(
  world: World,
  { spare_list, p_list, product_list, equip_ids, equip_part_ids, equip_list }: SentExtras,
): Partial<Lines> {
  return {
    ...(spare_list && {
      spare_detail: spare_list.map(({ spare_serial_arr, spare_huaijian_serial_arr, ...line }) =>
        spareLine(world, {
          ...line,
          num: Number(line.num ?? 1),
          serial_nums: listOf(spare_serial_arr) as string[],
          huaijian_serial_nums: listOf(spare_huaijian_serial_arr) as string[],
        }),
      ),
    }),
    ...(p_list && {
      order_detail: p_list.map(({ id, goods_id = id, ...line }, index) => {
        const goods = costOf(world, goods_id)
        const name = line.goods_name ?? line.name ?? goods?.name ?? ''
        return {
          id: index + 1,
          goods_id: Number(goods_id),
          goods_name: name,
          cate_name: branchOf(costCategories(world), Number(goods?.cate_id))?.name,
          num: Number(line.num ?? 1),
          price: line.price ?? goods?.price ?? 0,
          cost_price: line.cost_price ?? goods?.cost_price ?? 0,
          goods: { cate_id: goods?.cate_id ?? 0, name, unit: '次' },
        }
      }),
    }),
    ...(product_list && {
      product_list: product_list.map(({ product_id, num = 1, ...line }) => ({
        ...productLine(world, product_id),
        ...line,
        product_id,
        num: Number(num),
      })),
    }),
    ...(equip_list && {
      equip_list: equip_list.flatMap(({ id, ...fee }) => machineLine(world, id).map(line => ({ ...line, ...fee }))),
    }),
    ...(equip_ids !== undefined && {
      equip_list: [
        ...listOf(equip_ids).flatMap(id => machineLine(world, id)),
        ...listOf(equip_part_ids).flatMap(id => partLine(world, id)),
      ],
    }),
  }
}

/** Keeps the fees agreed for machines and, if only machines were sent, also their parts. */
function mergeMachines(now: OrderMachine[], before: OrderMachine[], { equip_ids, equip_part_ids }: SentExtras) {
  const isSame = (one: OrderMachine, other: OrderMachine) =>
    one.equip_id === other.equip_id && one.equip_part_id === other.equip_part_id
  const isOn = (part: OrderMachine) => now.some(({ equip_id }) => equip_id === part.equip_id)
  const parts = equip_ids && !equip_part_ids ? before.filter(line => line.equip_part_id && isOn(line)) : []
  return [...now.map(line => ({ ...before.find(one => isSame(one, line)), ...line })), ...parts]
}

/** Saves the lines and pictures of a form. Agreed prices change by as much as the total, so that discounts stay. */
export function saveLines(world: World, order: Order, sent: SentExtras) {
  const details = detailsOf(world, order)
  const machines = details.equip_list
  Object.assign(details, linesFrom(world, sent))
  details.equip_list = mergeMachines(details.equip_list, machines, sent)
  for (const name of ['trouble_pic', 'trouble_video'] as const) if (sent[name]) details[name] = filesFrom(sent[name])
  order.product_name = details.product_list.map(({ product_name }) => product_name).join('、')
  if (!sent.spare_list && !sent.p_list) return
  const before = order.total_price
  order.total_price = sumOf(details) + (order.pre_pay_price ?? 0)
  for (const agreed of ['price', 'order_all_price'] as const)
    if (order[agreed] !== undefined)
      order[agreed] = Math.max(0, roundToCents(order[agreed] + order.total_price - before))
}

export function saveQuotedPrice(order: Order, { price }: SentExtras) {
  if (price !== undefined) Object.assign(order, { price: Number(price), order_all_price: undefined })
}

/** The final total of an order, and what the customer pays of it. */
export const chargeOf = ({ total_price, price = total_price, order_all_price = price }: Order) => ({
  order_all_price,
  price,
})

/** Saves both amounts of a price change. If only the total was changed, the customer pays the new total. */
export function saveCharge(order: Order, sent: SentExtras, before: ReturnType<typeof chargeOf>) {
  const total = Number(sent.order_all_price ?? before.order_all_price)
  const price = Number(sent.price ?? before.price)
  // Without agreed amounts, the total of the lines counts.
  if (!total && !price && !before.price) return
  const follows = total !== before.order_all_price && price === before.price
  Object.assign(order, { order_all_price: total || undefined, price: follows ? total : price })
}

/** Answers to the company's own fields, in the format of orders. */
export const answersFrom = (entries: SelfFieldEntry[] = []): SavedValue[] =>
  entries.map(({ field, field_name, field_type, field_val, is_array }) => ({
    field,
    field_name,
    field_type,
    field_val,
    is_array,
  }))

/** Files arrive as addresses or as objects. */
export const filesFrom = (sent: unknown): StoredFile[] =>
  (listOf(sent) as (string | StoredFile)[]).map(file =>
    typeof file === 'string' ? { url: file, thumbUrl: file } : file,
  )
