/*
 * Answers the requests of a demo company in memory. The families' handlers are built for a world
 * and joined into one map by path. A request is unwrapped, then tried on the paths that are open
 * without a login; after that the token must belong to a member, whose company's handlers give the
 * result. Results and refusals both become replies, while other errors are thrown on. Companies
 * other than the first get their own handlers with their first request.
 */
import { accountHandlers } from './account/account.ts'
import { approvalHandlers } from './approvals/approvals.ts'
import { contactHandlers } from './customers/contacts.ts'
import { contractHandlers } from './customers/contracts.ts'
import { costHandlers } from './products/costs.ts'
import { customerHandlers } from './customers/customerHandlers.ts'
import { departmentHandlers } from './customers/departmentHandlers.ts'
import { dictionaryHandlers } from './products/dictionaries.ts'
import { dispatchHandlers } from './orders/dispatch.ts'
import { entranceHandlers } from './account/entrance.ts'
import { machineHandlers } from './machines/machineHandlers.ts'
import { figureHandlers } from './home/figures.ts'
import { followUpHandlers } from './customers/followUps.ts'
import { homeHandlers } from './home/home.ts'
import { knowledgeHandlers } from './knowledge/knowledge.ts'
import { inspectionHandlers } from './inspections/inspections.ts'
import { inspectionSiteHandlers } from './inspections/inspectionSites.ts'
import { leaveMessageHandlers } from './orders/leaveMessages.ts'
import { messageHandlers } from './messages/messages.ts'
import { noticeHandlers } from './knowledge/notices.ts'
import { orderListHandlers } from './orders/orderLists.ts'
import { fieldworkHandlers } from './orders/fieldwork.ts'
import { orderFormHandlers } from './orders/orderForms.ts'
import { orderStepHandlers } from './orders/orderSteps.ts'
import { paymentHandlers } from './orders/payments.ts'
import { receiptHandlers } from './orders/receipts.ts'
import { visitHandlers } from './orders/visits.ts'
import { handoverHandlers } from './orders/handover.ts'
import { orderChangeHandlers } from './orders/orderChanges.ts'
import { reviewHandlers } from './orders/reviews.ts'
import { orderChoiceHandlers } from './orders/orderChoices.ts'
import { orderRecordHandlers } from './orders/orderRecord.ts'
import { pastedAddressHandlers } from './orders/pastedAddress.ts'
import { partHandlers } from './machines/parts.ts'
import { productHandlers } from './products/products.ts'
import { recoveryHandlers } from './stock/recovery.ts'
import { settingHandlers } from './account/settings.ts'
import { settlementHandlers } from './team/settlement.ts'
import { signatureHandlers } from './orders/signatures.ts'
import { shortageHandlers } from './stock/shortages.ts'
import { catalogueHandlers } from './stock/catalogueHandlers.ts'
import { stockDocumentHandlers } from './stock/stockDocuments.ts'
import { stockListHandlers } from './stock/stockLists.ts'
import { teamHandlers } from './team/team.ts'
import { type Handlers, type Params, Refusal, Success } from './answer.ts'
import { createCompany, createWorld, type Member, type World, type WorldSettings } from './world.ts'

/**
 * Each entry makes the handlers for one world. They must be named functions, because `familyOf`
 * returns their names. A path should be in one family only: when joined, the later one wins, but
 * `familyOf` finds the earlier one.
 */
const families = [
  accountHandlers,
  homeHandlers,
  messageHandlers,
  settingHandlers,
  figureHandlers,
  orderListHandlers,
  orderRecordHandlers,
  orderChoiceHandlers,
  handoverHandlers,
  orderChangeHandlers,
  reviewHandlers,
  orderFormHandlers,
  pastedAddressHandlers,
  signatureHandlers,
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
  machineHandlers,
  partHandlers,
  productHandlers,
  shortageHandlers,
  catalogueHandlers,
  stockDocumentHandlers,
  stockListHandlers,
  recoveryHandlers,
  knowledgeHandlers,
  noticeHandlers,
]

export interface DemoRequest {
  path: string
  params: Params
  token: string
}

export interface DemoReply {
  /**
   * 1 for success, 0 for a refusal, 10001 if the token belongs to no member.
   */
  code: number
  msg: string
  data: unknown
}

export interface Demo {
  world: World
  answer(request: DemoRequest): DemoReply
  /** The paths that need a login. */
  endpoints: string[]
  /** Returns the name of the function that handles a path. */
  familyOf: (path: string) => string
}

/** A small company's server with made-up data, in memory. */
export function createDemo(settings: Partial<WorldSettings> = {}): Demo {
  const world = createWorld(settings)
  // Built once, from the first world, and called without a member.
  const open = entranceHandlers(world)
  const handlersOf = (one: World) => families.map(family => family(one))
  const joined = (parts: Handlers[]): Handlers => Object.assign({}, ...parts)
  // Kept apart from the joined map, in the order of `families`, so that an index in one is valid
  // in the other.
  const parts = handlersOf(world)
  const handlers = joined(parts)
  // For an unknown path `findIndex` gives -1, there is no such family, and the name is empty.
  const familyOf = (path: string) =>
    (path in open ? entranceHandlers : families[parts.findIndex(part => path in part)])?.name ?? ''
  /** By the company's id. */
  const companies = new Map([[1, handlers]])

  // Returns the handlers of a member's company. They are bound to its world, so they are made once
  // and kept; later requests then work on the same world. Company 1 is in the map from the start.
  function companyOf(member: Member) {
    const { merchant_id } = member.user
    const own = companies.get(merchant_id) ?? joined(handlersOf(createCompany(world, member)))
    companies.set(merchant_id, own)
    return own
  }

  function answer({ path, params, token }: DemoRequest): DemoReply {
    try {
      const member = world.logins.get(token)
      // Each handler declares its own parameters, and `never` fits them all. Nothing is checked
      // here.
      const sent = unwrapped(params) as never
      let data: unknown
      // Open paths come before the login check, so that they also work without a token.
      if (open[path]) data = open[path](sent)
      else if (!member) return { code: 10001, msg: '登录已失效，请重新登录', data: null }
      else if (handlers[path]) data = companyOf(member)[path](sent, member)
      else {
        console.error(`The demo company does not answer ${path}`)
        // Caught below, so the caller gets a reply with code 0 and this message.
        throw new Refusal(`演示服务器没有此接口：${path}`)
      }
      // Replies are copies, as over a network.
      if (data instanceof Success) return { code: 1, msg: data.msg, data: structuredClone(data.data) }
      // A handler that returns nothing gives `null`, not `undefined`.
      return { code: 1, msg: '操作成功', data: structuredClone(data ?? null) }
    } catch (error) {
      // Only a refusal is an expected failure. Anything else is thrown on, so that a programming
      // error doesn't look like a reply.
      if (error instanceof Refusal) return { code: 0, msg: error.message, data: null }
      throw error
    }
  }

  return { world, answer, endpoints: Object.keys(handlers), familyOf }
}

/** Some calls put all or most of their fields under `data`. */
function unwrapped({ data, ...rest }: Params): Params {
  // `null` and arrays are objects for `typeof` too, but they have no named fields to spread, so
  // they stay under `data`.
  const wrapped = typeof data === 'object' && data !== null && !Array.isArray(data)
  // `{ id: 1, data: { name: 'A' } }` becomes `{ id: 1, name: 'A' }`, while `{ data: [1] }` stays
  // as it is. If a name is in both places, the one under `data` wins.
  return wrapped ? { ...rest, ...data } : data === undefined ? rest : { ...rest, data }
}
