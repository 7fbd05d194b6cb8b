import type {
  CancelRecord,
  Evaluation,
  FlowEvent,
  Lines,
  NodeRecord,
  Payment,
  Receipt,
  SavedSpareLine,
  ServiceRecord,
  Visit,
} from '../../src/api/endpoints/order_detail'
import type { StoredFile } from '../../src/api/fields'
import { linesOf } from './orderLines.ts'
import { historyOf } from './orderHistory.ts'
import type { Order } from './orders.ts'
import { perWorld } from '../tools.ts'
import type { Member, World } from '../world.ts'

/** An order's data that lists don't show. All lists in it have the newest first. */
export interface OrderDetails extends Required<Lines> {
  events: FlowEvent[]
  nodes: NodeRecord[]
  receipts: Receipt[]
  records: ServiceRecord[]
  /** Addresses and photos of engineers' sign-ins. */
  signs: { address: string; imgs: StoredFile[] }[]
  visits: Visit[]
  comments: Evaluation[]
  payments: Payment[]
  cancels: CancelRecord[]
  /** Spare parts that were taken from stock for it. */
  used: SavedSpareLine[]
  /** An unfinished receipt. */
  draft?: Receipt
  /** Photos and videos of the fault. */
  trouble_pic?: StoredFile[]
  trouble_video?: StoredFile[]
  /** The reviewers' opinions on the order and on its payment. */
  shenhe_advice?: string
  pay_shenhe_advice?: string
  /** The order that it reworks, and why. */
  rework?: { of: number; reason: string; remark: string }
}

const allDetails = perWorld(() => new Map<number, OrderDetails>())

/** Created on first use, as few orders of a large company are ever opened. */
export function detailsOf(world: World, order: Order): OrderDetails {
  const known = allDetails(world)
  let details = known.get(order.id)
  if (!details) {
    const lines = linesOf(world, order)
    known.set(order.id, (details = { ...lines, used: lines.spare_detail, ...historyOf(world, order, lines) }))
  }
  return details
}

/** Creates the details of a new order, which has no history. */
export function createDetails(world: World, { id }: Order, given: Partial<OrderDetails>) {
  allDetails(world).set(id, {
    spare_detail: [],
    order_detail: [],
    product_list: [],
    equip_list: [],
    events: [],
    nodes: [],
    receipts: [],
    records: [],
    signs: [],
    visits: [],
    comments: [],
    payments: [],
    cancels: [],
    used: [],
    ...given,
  })
}

/** The last service record that a member wrote or began, since each engineer has his own records and timer. */
export const latestRecord = ({ records }: OrderDetails, { user }: Member) =>
  records.find(({ repair_man_name }) => repair_man_name === user.name)

/** Returns an id for a new record of an order. It contains the order's id. */
export const newRecordId = ({ id }: Order, records: { id: number }[]) =>
  Math.max(id * 100, ...records.map(record => record.id)) + 1

export const orderIdOf = (id: unknown) => Math.floor(Number(id) / 100)

/** Event types that the app recognizes, besides 34: a step was done. */
const kinds: Record<string, number> = { 编辑维修记录: 9, 编辑订单: 36 }

const safe = (text: string) => text.replace(/[<>&]/g, mark => `&#${mark.charCodeAt(0)};`)

/** Adds a member's action to an order's history, with a remark. */
export function addEvent(
  world: World,
  order: Order,
  { user }: Pick<Member, 'user'>,
  what: string,
  { remark = '', node_name, ...more }: Partial<FlowEvent> & { remark?: string } = {},
) {
  detailsOf(world, order).events.unshift({
    status: { value: node_name ? 34 : (kinds[what] ?? 1), msg: what },
    update_time: world.now(),
    node_name,
    des: `<b>${safe(user.name)}</b> ${what}${remark && `：${safe(remark)}`}`,
    ...more,
  })
}
