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
import { past } from './orderPast.ts'
import type { Order } from './orders.ts'
import { keeps } from '../tools.ts'
import type { Member, World } from '../world.ts'

/** What belongs to an order beside its row in lists. The newest of each kind comes first. */
export interface Dossier extends Required<Lines> {
  events: FlowEvent[]
  nodes: NodeRecord[]
  receipts: Receipt[]
  records: ServiceRecord[]
  /** Where and with what pictures engineers signed in. */
  signs: { address: string; imgs: StoredFile[] }[]
  visits: Visit[]
  comments: Evaluation[]
  payments: Payment[]
  cancels: CancelRecord[]
  /** The spare parts that were taken out of stock for it. */
  used: SavedSpareLine[]
  /** A receipt that is not finished yet. */
  draft?: Receipt
  /** What the fault looks like. */
  trouble_pic?: StoredFile[]
  trouble_video?: StoredFile[]
  /** Why the order itself, or its payment, was agreed to or refused. */
  shenhe_advice?: string
  pay_shenhe_advice?: string
  /** What it is a rework of, and why. */
  rework?: { of: number; reason: string; remark: string }
}

const dossiers = keeps(() => new Map<number, Dossier>())

/** Made when it is first asked for: few orders of a large company are ever opened. */
export function dossierOf(world: World, order: Order): Dossier {
  const known = dossiers(world)
  let dossier = known.get(order.id)
  if (!dossier) {
    const lines = linesOf(world, order)
    known.set(order.id, (dossier = { ...lines, used: lines.spare_detail, ...past(world, order, lines) }))
  }
  return dossier
}

/** What an order begins with that is made now: it has no past. */
export function beginDossier(world: World, { id }: Order, papers: Partial<Dossier>) {
  dossiers(world).set(id, {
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
    ...papers,
  })
}

/** The last service record that a member wrote or began: each engineer has records and a clock of his own. */
export const latestRecord = ({ records }: Dossier, { user }: Member) =>
  records.find(({ repair_man_name }) => repair_man_name === user.name)

/** A number for a new paper of an order. It tells which order it belongs to. */
export const paperId = ({ id }: Order, papers: { id: number }[]) =>
  Math.max(id * 100, ...papers.map(paper => paper.id)) + 1

export const orderOfPaper = (id: unknown) => Math.floor(Number(id) / 100)

/** Kinds of event that the app tells apart. */
const kinds: Record<string, number> = { 编辑维修记录: 9, 编辑订单: 36 }

const safe = (text: string) => text.replace(/[<>&]/g, mark => `&#${mark.charCodeAt(0)};`)

/** Enters into an order's history what a member did, with what was said of it. */
export function note(
  world: World,
  order: Order,
  { user }: Pick<Member, 'user'>,
  what: string,
  { said = '', node_name, ...more }: Partial<FlowEvent> & { said?: string } = {},
) {
  dossierOf(world, order).events.unshift({
    status: { value: node_name ? 34 : (kinds[what] ?? 1), msg: what },
    update_time: world.now(),
    node_name,
    des: `<b>${safe(user.name)}</b> ${what}${said && `：${safe(said)}`}`,
    ...more,
  })
}
