import { documentTypes } from '../../src/api/endpoints/documentTypes.ts'
import type { SelfFieldEntry } from '../../src/api/fields'
import { type Condition, createLedger, type Ledger, type Move, type Piece, type Place, rounded } from './ledger.ts'
import { isEngineer } from '../people.ts'
import { Refusal } from '../answer.ts'
import { catalogue, firstStock } from './spares.ts'
import { perWorld, same } from '../tools.ts'
import type { Member, World } from '../world.ts'

interface Lot {
  num: number
  pieces: Piece[]
}
export type Lots = Record<Condition, Lot>

export interface Line {
  id: number
  spare_id: number
  store_id: number
  /** The engineer who gives the pieces. */
  staff_id: number
  asked: Lots
  cost_price: number | string
  remark: string
}

/** Quantities issued in one step, by line. */
interface Step {
  id: number
  user_id: number
  date_time: string
  lots: Lots[]
}

/** A stock document as stored. */
export interface Document {
  id: number
  order_sn: string
  type: number
  /** 0 pending, 1 approved, 2 refused. */
  status: 0 | 1 | 2
  in_steps: boolean
  /** The work flow that decides about it. */
  flow_id?: number
  /** Whether somebody has handled a shortage report. */
  handled: boolean
  create_time: string
  /** The person who requests, returns or receives the pieces. */
  user_id: number
  author_id: number
  store_id: number
  staff_id: number
  network_id: number
  remark: string
  self_fields: SelfFieldEntry[]
  lines: Line[]
  steps: Step[]
  reviewer_id: number
  sh_time: string
  refund_content: string
}

/** The places between which pieces move, by document type. A shortage report moves nothing. */
const movements: Record<number, (document: Document, line: Line) => [from: Place, to: Place, becomes?: Condition]> = {
  [documentTypes.stockIn]: (_, line) => ['outside', storeOf(line)],
  [documentTypes.stockOut]: (_, line) => [storeOf(line), 'outside'],
  [documentTypes.loss]: (_, line) => [storeOf(line), 'outside'],
  [documentTypes.surplus]: (_, line) => ['outside', storeOf(line)],
  [documentTypes.draw]: ({ user_id }, line) => [storeOf(line), `user:${user_id}`],
  [documentTypes.giveBack]: ({ user_id }, line) => [`user:${user_id}`, storeOf(line)],
  [documentTypes.allot]: ({ user_id }, line) => [storeOf(line), `user:${user_id}`],
  [documentTypes.transfer]: ({ user_id }, { staff_id }) => [`user:${staff_id}`, `user:${user_id}`],
  [documentTypes.recovery]: ({ user_id }) => ['outside', `user:${user_id}`],
  [documentTypes.scrap]: ({ user_id }) => [`user:${user_id}`, 'outside'],
  [documentTypes.repair]: (_, line) => [storeOf(line), storeOf(line), 'good'],
}

const storeOf = ({ store_id }: Line): Place => `store:${store_id}`

const prefixes = ['', 'RK', 'CK', 'BS', 'BY', 'LL', 'GH', 'DB', 'DB', 'HS', 'FQ', 'XF', 'QH']
/** Types of stock documents that can be issued in steps. */
export const steppable: number[] = [
  documentTypes.stockOut,
  documentTypes.draw,
  documentTypes.allot,
  documentTypes.transfer,
]

export const noLots = (): Lots => ({ good: { num: 0, pieces: [] }, damaged: { num: 0, pieces: [] } })
const conditions: Condition[] = ['good', 'damaged']

/** One engineer has used more seals than he drew, so that his stock is negative. */
export const overdrawn = { spare_id: 33, num: -5 }

/** The company's ledger of spare parts, and its stock documents, newest first. */
export const stock = perWorld((world: World) => {
  const { spares, stores } = catalogue(world)
  const nameOf = (place: Place) => placeName(world, place)
  const ledger: Ledger = createLedger(nameOf)
  const documents: Document[] = []

  let lastSerial = 260_100
  /** Creates serial numbers for spare parts that need them. */
  const pieces = (strict: unknown, num: number, code: string): Piece[] =>
    Array.from({ length: strict ? num : 0 }, () => ({ number: `${code.slice(2)}-${++lastSerial}` }))

  for (const spare of spares)
    firstStock(spare).forEach((counts, index) =>
      ledger.book(
        conditions.map(condition => ({
          spare,
          from: 'outside',
          to: `store:${stores[index].id}`,
          condition,
          num: counts[condition],
          pieces: pieces(spare.is_open_spare_strict, counts[condition], spare.spare_code),
        })),
      ),
    )
  if (spares.length) ledger.carryOver('user:3', overdrawn.spare_id, overdrawn.num)
  return { ledger, documents }
})

export function placeName(world: World, place: Place) {
  const [kind, id] = place.split(':')
  if (kind === 'store') return catalogue(world).stores.find(store => same(store.id, id))?.name ?? '仓库'
  return kind === 'user' ? `${userName(world, id)}处` : '公司外'
}

export const userName = ({ accounts }: World, id: unknown) =>
  accounts.find(({ user }) => same(user.id, id))?.user.name ?? ''

export function spareOf(world: World, id: unknown) {
  const spare = catalogue(world).spares.find(one => same(one.id, id))
  if (!spare) throw new Refusal('物料不存在')
  return spare
}

/** The moves for the quantities requested, or for those issued in one step. */
function movesOf(world: World, document: Document, lots: Lots[]): Move[] {
  const way = movements[document.type]
  if (!way) return []
  return document.lines.flatMap((line, index) => {
    const spare = spareOf(world, line.spare_id)
    return conditions
      .filter(condition => lots[index][condition].num || lots[index][condition].pieces.length)
      .map(condition => {
        const [from, to, becomes] = way(document, line)
        if ([from, to].includes('store:0')) throw new Refusal(`${spare.spare_name}：请选择仓库`)
        if ([from, to].includes('user:0')) throw new Refusal(`${spare.spare_name}：请选择出货师傅`)
        return { spare, from, to, condition, becomes, ...lots[index][condition] }
      })
  })
}

/** Requests may exceed the stock. All other documents are checked against it. */
const unchecked: number[] = [documentTypes.draw, documentTypes.shortage]

type Draft = Pick<Document, 'type' | 'user_id' | 'author_id' | 'lines'> & Partial<Document>

/** Creates a document. Nothing moves until it's approved. */
export function createDocument(world: World, draft: Draft): Document {
  const { documents } = stock(world)
  const { type, create_time = world.now() } = draft
  const id = (documents[0]?.id ?? 0) + 1
  const document: Document = {
    id,
    order_sn: `${prefixes[type]}${create_time.slice(0, 10).replaceAll('-', '')}${String(id).padStart(3, '0')}`,
    status: 0,
    in_steps: false,
    handled: false,
    create_time,
    store_id: 0,
    staff_id: 0,
    network_id: 0,
    remark: '',
    self_fields: [],
    steps: [],
    reviewer_id: 0,
    sh_time: '',
    refund_content: '',
    ...draft,
  }
  checkLines(world, document)
  documents.unshift(document)
  return document
}

/** Refuses lines that can't be booked. */
export function checkLines(world: World, document: Document) {
  if (!document.lines.length) throw new Refusal('请选择物料')
  if (document.lines.every(({ asked }) => !asked.good.num && !asked.damaged.num)) throw new Refusal('物料数量不能为0')
  const moves = movesOf(world, document, askedOf(document))
  if (!unchecked.includes(document.type)) stock(world).ledger.book(moves, 'trial')
}

const askedOf = ({ lines }: Document) => lines.map(({ asked }) => asked)

interface Decision {
  status: 1 | 2
  reviewer_id: number
  refund_content?: string
  sh_time?: string
  /** Quantities to issue at once, if issued in steps. */
  now?: Lots[]
}

/** Approves a document and books it, or refuses it. */
export function decide(world: World, document: Document, { now, ...decision }: Decision) {
  if (document.status) throw new Refusal('单据已审核，请勿重复操作')
  const in_steps = !!now && steppable.includes(document.type)
  if (decision.status === 1) {
    if (in_steps) issue(world, document, now, decision.reviewer_id, decision.sh_time)
    else stock(world).ledger.book(movesOf(world, document, askedOf(document)))
  }
  Object.assign(document, { sh_time: world.now(), ...decision, in_steps: in_steps && decision.status === 1 })
}

/** Issues a part of a document, at most what remains of it. */
export function issue(world: World, document: Document, now: Lots[], user_id: number, date_time = world.now()) {
  const left = remainingOf(document)
  document.lines.forEach((line, index) => {
    const { spare_name } = spareOf(world, line.spare_id)
    for (const condition of conditions) {
      const [wanted, rest] = [now[index][condition], left[index][condition]]
      if (wanted.num > rest.num) throw new Refusal(`${spare_name}：待出库数量只有${rest.num}`)
      const asked = line.asked[condition].pieces
      const foreign = asked.length && wanted.pieces.find(({ number }) => !asked.some(piece => piece.number === number))
      if (foreign) throw new Refusal(`${spare_name}：序列号${foreign.number}不在申请中`)
    }
  })
  const moves = movesOf(world, document, now)
  stock(world).ledger.book(moves)
  if (moves.length) document.steps.push({ id: document.steps.length + 1, user_id, date_time, lots: now })
}

/** The quantities still to be issued, by line. */
export const remainingOf = ({ lines, steps }: Document) =>
  lines.map(({ asked }, index) => {
    const rest = (condition: Condition) => ({
      num: rounded(steps.reduce((sum, { lots }) => sum - lots[index][condition].num, asked[condition].num)),
    })
    return { good: rest('good'), damaged: rest('damaged') }
  })

/** 1 all issued, 2 a part, 3 nothing yet; 0 for documents that aren't issued in steps. */
export function outboundState(document: Document) {
  if (!document.in_steps) return 0
  const waits = remainingOf(document).some(({ good, damaged }) => good.num || damaged.num)
  if (!waits) return 1
  return document.steps.length ? 2 : 3
}

/** Whether a member may see a document: engineers see only their own, dealers' staff also their dealer's. */
export function maySeeDocument(document: Document, member: Member) {
  const { id, network_id } = member.user
  if ([document.user_id, document.author_id, document.staff_id].includes(id)) return true
  return !isEngineer(member) && (!network_id || document.network_id === network_id)
}

/** Whether a time is between two others, or between two days. An empty end sets no limit. */
export const inRange = (time: string, [from = '', to = '']: string[] = []) =>
  time >= from && (!to || time.slice(0, to.length) <= to)
