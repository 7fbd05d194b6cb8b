import { accountHandlers } from './account.ts'
import { approvalHandlers } from './approvals.ts'
import { callDeskHandlers } from './callDesk.ts'
import { contactHandlers } from './contacts.ts'
import { contractHandlers } from './contracts.ts'
import { costHandlers } from './costs.ts'
import { customerHandlers } from './customers.ts'
import { departmentHandlers } from './departments.ts'
import { dictionaryHandlers } from './dictionaries.ts'
import { dispatchHandlers } from './dispatch.ts'
import { entranceHandlers } from './entrance.ts'
import { equipmentHandlers } from './equipment.ts'
import { figureHandlers } from './figures.ts'
import { followUpHandlers } from './followUps.ts'
import { homeHandlers } from './home.ts'
import { knowledgeHandlers } from './knowledge.ts'
import { inspectionHandlers } from './inspections.ts'
import { inspectionSiteHandlers } from './inspectionSites.ts'
import { leaveMessageHandlers } from './leaveMessages.ts'
import { messageHandlers } from './messages.ts'
import { noticeHandlers } from './notices.ts'
import { orderListHandlers } from './orderLists.ts'
import { fieldworkHandlers } from './fieldwork.ts'
import { orderFormHandlers } from './orderForms.ts'
import { orderStepHandlers } from './orderSteps.ts'
import { paymentHandlers } from './payments.ts'
import { receiptHandlers } from './receipts.ts'
import { visitHandlers } from './visits.ts'
import { handingHandlers } from './handing.ts'
import { orderChangeHandlers } from './orderChanges.ts'
import { reviewHandlers } from './reviews.ts'
import { orderChoiceHandlers } from './orderChoices.ts'
import { orderRecordHandlers } from './orderRecord.ts'
import { partHandlers } from './parts.ts'
import { productHandlers } from './products.ts'
import { recoveryHandlers } from './recovery.ts'
import { settingHandlers } from './settings.ts'
import { settlementHandlers } from './settlement.ts'
import { shortageHandlers } from './shortages.ts'
import { spareUpkeepHandlers } from './spareUpkeep.ts'
import { stockDocumentHandlers } from './stockDocuments.ts'
import { stockListHandlers } from './stockLists.ts'
import { teamHandlers } from './team.ts'
import { createWorld, type Member, type World, type WorldSettings } from './world.ts'

/** The fields of a query or a JSON body. Lists and records arrive as such, also from a query. */
export type Params = Record<string, unknown>

/**
 * Answers one endpoint: what it returns is the reply's `data`; a `Refusal` becomes its `msg`. Each names what it takes
 * as the app sends it; what comes from a query is text all the same.
 */
type Handler = (params: never, member: Member) => unknown
export type Handlers = Record<string, Handler>

/** Endpoints that answer without a login. */
export type OpenHandlers = Record<string, (params: never) => unknown>

/** One module a subject, one line a module. */
const families = [
  accountHandlers,
  homeHandlers,
  messageHandlers,
  settingHandlers,
  figureHandlers,
  orderListHandlers,
  orderRecordHandlers,
  orderChoiceHandlers,
  handingHandlers,
  orderChangeHandlers,
  reviewHandlers,
  orderFormHandlers,
  callDeskHandlers,
  orderStepHandlers,
  receiptHandlers,
  fieldworkHandlers,
  visitHandlers,
  paymentHandlers,
  approvalHandlers,
  dictionaryHandlers,
  dispatchHandlers,
  leaveMessageHandlers,
  inspectionHandlers,
  inspectionSiteHandlers,
  teamHandlers,
  settlementHandlers,
  costHandlers,
  customerHandlers,
  contactHandlers,
  departmentHandlers,
  contractHandlers,
  followUpHandlers,
  equipmentHandlers,
  partHandlers,
  productHandlers,
  shortageHandlers,
  spareUpkeepHandlers,
  stockDocumentHandlers,
  stockListHandlers,
  recoveryHandlers,
  knowledgeHandlers,
  noticeHandlers,
]

export class Refusal extends Error {}

/** A good reply whose `msg` the app shows. */
export class Said {
  constructor(
    readonly msg: string,
    readonly data: unknown = null,
  ) {}
}

export interface DemoRequest {
  path: string
  params: Params
  token: string
}

export interface DemoReply {
  code: number
  msg: string
  data: unknown
}

export interface Demo {
  world: World
  answer(request: DemoRequest): DemoReply
  /** The paths that it answers to whoever is signed in. */
  endpoints: string[]
}

/** A small company's server with made-up data, in memory. */
export function createDemo(settings: Partial<WorldSettings> = {}): Demo {
  const world = createWorld(settings)
  const open = entranceHandlers(world)
  const handlers: Handlers = Object.assign({}, ...families.map(family => family(world)))

  function answer({ path, params, token }: DemoRequest): DemoReply {
    try {
      const member = world.logins.get(token)
      const sent = unwrapped(params) as never
      let data: unknown
      if (open[path]) data = open[path](sent)
      else if (!member) return { code: 10001, msg: '登录已失效，请重新登录', data: null }
      else if (handlers[path]) data = handlers[path](sent, member)
      else throw new Refusal(`演示服务器没有此接口：${path}`)
      // Replies are copies, as over a network.
      if (data instanceof Said) return { code: 1, msg: data.msg, data: structuredClone(data.data) }
      return { code: 1, msg: '操作成功', data: structuredClone(data ?? null) }
    } catch (error) {
      if (error instanceof Refusal) return { code: 0, msg: error.message, data: null }
      throw error
    }
  }

  return { world, answer, endpoints: Object.keys(handlers) }
}

/** Some calls put all or most of their fields under `data`. */
function unwrapped({ data, ...rest }: Params): Params {
  const wrapped = typeof data === 'object' && data !== null && !Array.isArray(data)
  return wrapped ? { ...rest, ...data } : data === undefined ? rest : { ...rest, data }
}
