/*
 * Answers the API calls on stock documents: creating, changing, listing, reviewing, issuing and
 * deleting them. The app sends a document as parallel lists, which `linesOf` turns into `Line`
 * objects; `rowOf` and `lineRow` turn stored documents back into what the app shows. The handlers
 * share the `documents` array and the `ledger` of one world and report problems by throwing
 * `Refusal`. A new document waits with status 0 until `decide` runs, either from a direct review
 * in `update_status` or, for expensive losses, from the end of an approval flow. What is left to
 * issue after that goes through `addSpareOutboundLog`.
 */
import { documentTypes } from '../../src/api/endpoints/documentTypes.ts'
import type { DocumentLine, OutboundStep, StockDocument, StockDocumentRow } from '../../src/api/endpoints/spare'
import type { SelfFieldEntry } from '../../src/api/fields'
import { stockFields } from '../fields.ts'
import { lossFlow } from '../approvals/flows.ts'
import { isCount, type Piece, type Place } from './ledger.ts'
import { may } from '../people.ts'
import { type Handlers, Refusal, Success } from '../answer.ts'
import { spareOptions } from '../account/settings.ts'
import {
  checkLines,
  createDocument,
  decide,
  type Document,
  inRange,
  issue,
  type Line,
  type Lots,
  maySeeDocument,
  outboundState,
  placeName,
  remainingOf,
  spareOf,
  steppable,
  stock,
  userName,
} from './stock.ts'
import { countReturns } from './recovery.ts'
import { makeStockHistory } from './stockHistory.ts'
import { pageOf, same } from '../tools.ts'
import { approvalsOf, needsPeople, stageOf, startApproval, waitingFor } from '../approvals/workFlow.ts'
import type { Member, World } from '../world.ts'

/**
 * Takes the keys of `documentTypes` instead of numbers, so a misspelt type name fails to compile.
 */
const isOneOf = (type: number, ...names: (keyof typeof documentTypes)[]) =>
  names.some(name => documentTypes[name] === type)

type Listed<Item> = Item[] | undefined
/**
 * The outer list has an entry for each line, the inner one an entry for each piece. A line without
 * serial numbers may send null.
 */
type Numbers = Listed<string[] | null>

/** The lines of a document as sent: one list for each value, in the order of the lines. */
interface SentLines {
  /**
   * Sets how many lines there are. The other lists are read at the same index, so a missing or
   * short list gives defaults, and surplus entries are ignored.
   */
  spare_ids?: number[]
  nums?: Listed<number | string>
  /**
   * The damaged quantity may come under either of two names. `linesOf` falls back to
   * `huaijian_nums` when this one is undefined, not when it is an empty list.
   */
  huaijian_num?: Listed<number | string>
  huaijian_nums?: Listed<number | string>
  store_ids?: Listed<number>
  staff_ids?: Listed<number>
  spare_serial_arr?: Numbers
  spare_serial_img_arr?: Numbers
  spare_huaijian_serial_arr?: Numbers
  spare_huaijian_serial_img_arr?: Numbers
  /**
   * Whether this list is present decides if `nowOf` returns quantities at all; the other outbound
   * lists have no effect without it.
   */
  outbound_nums?: Listed<number | string>
  outbound_serial_arr?: Numbers
  huaijian_outbound_nums?: Listed<number | string>
  huaijian_outbound_serial_arr?: Numbers
  cost_price_arr?: Listed<number | string>
  bjremark?: Listed<string>
}

interface SentDocument extends SentLines {
  type: number | string
  remark?: string
  store_id?: number | number[]
  staff_id?: number
  user_id?: number
  /**
   * The person the document is for, on types other than draw, giveBack and shortage, which use
   * `user_id`.
   */
  distribution_user_id?: number
  self_fields?: SelfFieldEntry[]
}

interface Query {
  page?: number
  pageSize?: number
  keyword?: string
  type?: number | string | null
  network_id?: number | string | null
  manager_name?: string
  order_sn?: string
  status?: number | string | null
  is_all_outbound?: number | string | null
  is_handle?: number | string | null
  create_time?: string[]
}

/** The right to create a document, by type. Other types need none. */
const writers: Record<number, [right: string, what: string]> = {
  [documentTypes.stockIn]: ['add_ruku', '入库单'],
  [documentTypes.stockOut]: ['add_chuku', '出库单'],
  [documentTypes.loss]: ['add_stock_dec', '报损单'],
  [documentTypes.surplus]: ['add_stock_inc', '报溢单'],
  [documentTypes.repair]: ['add_repair', '修复单'],
}

/**
 * Zero counts as set. A filter on status 0, the pending documents, would otherwise be ignored.
 */
const isSet = (value: unknown) => value !== undefined && value !== null && value !== ''

/** Creating, listing, reviewing and issuing stock documents. */
export function stockDocumentHandlers(world: World): Handlers {
  const { documents, ledger } = stock(world)
  // Must come before the loop further down that starts approval flows, because the history adds
  // pending losses that may need one.
  if (!world.settings.isNew) makeStockHistory(world)

  // Builds lines by index. `saved` supplies the id, cost price and remark where the app sent none;
  // store and engineer don't come from `saved` but from the two fallback arguments. With [3, 7] as
  // `spare_ids` and [2] as `nums`, the first line asks for 2 good pieces and the second for 0.
  function linesOf(sent: SentLines, store_id = 0, staff_id = 0, saved: Line[] = []): Line[] {
    return (sent.spare_ids ?? []).map((spare_id, index) => {
      const spare = spareOf(world, spare_id)
      // Reads one condition of the current line, so good and damaged pieces pass the same check. A
      // missing count becomes 0, and a bad count refuses the whole document before anything is
      // stored.
      const lot = (counts: Listed<number | string>, numbers: Numbers, photos?: Numbers) => {
        const num = Number(counts?.[index] ?? 0)
        if (!isCount(spare, num)) throw new Refusal(`${spare.spare_name}：数量应为不小于0的整数`)
        const pieces = (numbers?.[index] ?? []).map((number, pieceIndex): Piece => {
          const photo = photos?.[index]?.[pieceIndex]
          // Leaves the `photo` key out when there is no picture, or an empty one.
          return photo ? { number, photo } : { number }
        })
        return { num, pieces }
      }
      return {
        id: saved[index]?.id ?? index + 1,
        spare_id: spare.id,
        store_id: Number(sent.store_ids?.[index]) || store_id,
        staff_id: Number(sent.staff_ids?.[index]) || staff_id,
        asked: {
          good: lot(sent.nums, sent.spare_serial_arr, sent.spare_serial_img_arr),
          damaged: lot(
            sent.huaijian_num ?? sent.huaijian_nums,
            sent.spare_huaijian_serial_arr,
            sent.spare_huaijian_serial_img_arr,
          ),
        },
        cost_price: sent.cost_price_arr?.[index] ?? saved[index]?.cost_price ?? '',
        remark: sent.bjremark?.[index] ?? saved[index]?.remark ?? '',
      }
    })
  }

  /** The quantities to issue now; undefined if the app sent none. */
  function nowOf(sent: SentLines): Lots[] | undefined {
    // Callers rely on undefined being different from a list of zeros: the first means that the app
    // made no choice, the second that it chose to issue nothing.
    if (!sent.outbound_nums) return undefined
    // Renames the outbound lists to the ordinary ones, so that `linesOf` parses and checks them by
    // the same rules. Stores and engineers are left out because just the `asked` part is kept.
    const now = linesOf({
      spare_ids: sent.spare_ids,
      nums: sent.outbound_nums,
      spare_serial_arr: sent.outbound_serial_arr,
      huaijian_num: sent.huaijian_outbound_nums,
      spare_huaijian_serial_arr: sent.huaijian_outbound_serial_arr,
    })
    return now.map(({ asked }) => asked)
  }

  function find(id: unknown, member: Member) {
    const document = documents.find(one => same(one.id, id))
    // A document the member may not see gives the same answer as one that doesn't exist.
    if (!document || !maySeeDocument(document, member)) throw new Refusal('单据不存在')
    return document
  }

  function ownPending(id: unknown, member: Member) {
    const document = find(id, member)
    // The person and the author may differ, for example when someone hands in a return for an
    // engineer. Both may change or withdraw the document.
    if (![document.user_id, document.author_id].includes(member.user.id)) throw new Refusal('只能操作自己的申请')
    // Status is 0 while pending, 1 once approved and 2 once refused, so a truthy value means that
    // the review is over.
    if (document.status) throw new Refusal('单据已审核，不能再操作')
    return document
  }

  // Checks the right first and then visibility through `find`, so the reviewer also has to be
  // allowed to see this document.
  function reviewable(id: unknown, member: Member) {
    if (!may(member, 'spare', 'shenhe')) throw new Refusal('您没有审核出入库单据的权限')
    return find(id, member)
  }

  /** Applies the reviewer's lines, and restores the old ones if `act` fails. */
  function withLines(document: Document, lines: Line[], act: () => void) {
    const before = document.lines
    // Lines and quantities are matched by index, also in the steps already issued. A list of
    // another length would put quantities on the wrong spare.
    if (lines.length !== before.length) throw new Refusal('单据内容已变化，请刷新后重试')
    // The new lines go onto the document before `act` runs, since `decide` and `issue` get the
    // document itself and not the lines.
    document.lines = lines
    try {
      act()
    } catch (error) {
      // Puts back the old array, which works because callers build new line objects instead of
      // changing the old ones. The error is thrown on so that the caller still answers with the
      // refusal.
      document.lines = before
      throw error
    }
  }

  // Reads the option on each call, so a changed setting counts from the next review on.
  const inSteps = (document: Document) => steppable.includes(document.type) && !!spareOptions.is_open_batch_outbound

  function rowOf(document: Document): StockDocumentRow {
    const { id, order_sn, type, status, create_time, user_id, author_id, store_id, staff_id, remark } = document
    // The author is shown when someone else made the document. Allot and transfer show the author
    // even if that is the same person.
    const apart = author_id !== user_id || isOneOf(type, 'allot', 'transfer')
    // In `is_handle`, 1 is a handled shortage, 2 an approved one still to be handled, and 0 means
    // that the question doesn't arise: another type, or a shortage not approved.
    return {
      id,
      order_sn,
      type,
      status,
      create_time,
      remark,
      store_id,
      is_all_outbound: outboundState(document),
      is_handle: type === documentTypes.shortage && status === 1 ? (document.handled ? 1 : 2) : 0,
      manager_name: userName(world, user_id),
      distribution_user_name: apart ? userName(world, author_id) : '',
      store_name: store_id ? placeName(world, `store:${store_id}`) : '',
      staff_name: userName(world, staff_id),
    }
  }

  /** The text to search in. */
  function textOf({ order_sn, remark, lines }: Document) {
    // Includes the serial numbers of both conditions, so a document can be found by a single
    // piece. Missing fields become empty text in `join`, and the result is lower case to match the
    // lowered keyword in `search`.
    const spares = lines.flatMap(({ spare_id, asked }) => {
      const { spare_name, spare_code, param, model } = spareOf(world, spare_id)
      const numbers = [...asked.good.pieces, ...asked.damaged.pieces].map(({ number }) => number)
      return [spare_name, spare_code, param, model, ...numbers]
    })
    return [order_sn, remark, ...spares].join(' ').toLowerCase()
  }

  // `of` narrows the list for special views, such as a member's own applications. It comes on top
  // of the visibility check and doesn't replace it.
  function search(query: Query, member: Member, of: (document: Document) => boolean = () => true) {
    const { keyword = '', manager_name = '', order_sn = '', create_time } = query
    // An unset filter lets a document through, so the conditions below can simply be joined with
    // `&&`. The text filters get the same effect from an empty string, which every string
    // includes.
    const matches = (wanted: unknown, value: unknown) => !isSet(wanted) || same(wanted, value)
    // Members who belong to a network can't choose one in the query; what they see is left to
    // `maySeeDocument`.
    const network = member.user.network_id ? undefined : query.network_id
    const found = documents.filter(
      document =>
        of(document) &&
        maySeeDocument(document, member) &&
        matches(query.type, document.type) &&
        matches(network, document.network_id) &&
        matches(query.status, document.status) &&
        matches(query.is_all_outbound, outboundState(document)) &&
        matches(query.is_handle, rowOf(document).is_handle) &&
        inRange(document.create_time, create_time) &&
        document.order_sn.toLowerCase().includes(order_sn.toLowerCase()) &&
        userName(world, document.user_id).includes(manager_name) &&
        textOf(document).includes(keyword.trim().toLowerCase()),
    )
    // `total` counts the matches before paging, as the app needs it to work out the number of
    // pages. Rows are built for the current page.
    return { list: pageOf(found, query).map(rowOf), total: found.length }
  }

  // Combines what the line asks for with what the ledger holds at the time of the call, so the
  // stock figures change while the line stays the same. The source is the engineer on a transfer
  // and the store otherwise; `user_stock` is what the document's person holds.
  function lineRow(document: Document, line: Line): DocumentLine {
    const { money, ...spare } = spareOf(world, line.spare_id)
    const held = (place: Place) => {
      const { good, damaged } = ledger.held(place, line.spare_id)
      return { stock: good, huaijian_stock: damaged }
    }
    const { good, damaged } = line.asked
    const joined = (pieces: Piece[]) => pieces.map(({ number }) => number).join(',')
    // Keeps an empty place for a piece without a photo, so that photo and serial number share a
    // position: three pieces with a photo on the second give ",x,". Without this test, three
    // pieces with no photo would give ",," instead of an empty string.
    const photos = (pieces: Piece[]) =>
      pieces.some(({ photo }) => photo) ? pieces.map(one => one.photo ?? '').join() : ''
    return {
      id: line.id,
      spare_id: line.spare_id,
      spare: { ...spare, money },
      store_id: line.store_id,
      store_name: line.store_id ? placeName(world, `store:${line.store_id}`) : '',
      staff_id: line.staff_id,
      staff_name: userName(world, line.staff_id),
      num: good.num,
      huaijian_num: damaged.num,
      cost_price: line.cost_price,
      remark: line.remark,
      serial_nums: joined(good.pieces),
      serial_imgs: photos(good.pieces),
      huaijian_serial_nums: joined(damaged.pieces),
      huaijian_serial_imgs: photos(damaged.pieces),
      ...held(document.type === documentTypes.transfer ? `user:${line.staff_id}` : `store:${line.store_id}`),
      user_stock: held(`user:${document.user_id}`),
      ...(document.type === documentTypes.shortage && { is_handle: document.handled ? 1 : 2 }),
    }
  }

  /** Starts the work flow for a document. Reviewers may change its lines. */
  function startFlow(document: Document, { user }: Member) {
    const flow = startApproval(world, {
      about: { spare_inout_id: document.id },
      flow: lossFlow,
      initiator: user,
      time: document.create_time,
      notify: () => {},
      onSent(sent: SentLines, agreed) {
        // A step may send just an opinion without lines; the document then stays as it is.
        if (!sent.spare_ids) return
        const lines = linesOf(sent, 0, 0, document.lines)
        // Checks a copy before the lines are stored, so a refusal leaves the document unchanged.
        // Lines sent with a rejection skip the check.
        if (agreed) checkLines(world, { ...document, lines })
        document.lines = lines
      },
      onEnd(agreed, last) {
        // If the flow ends without a last participant, the initiator is recorded as the reviewer.
        const reviewer_id = last?.user.id ?? user.id
        decide(world, document, { status: agreed ? 1 : 2, reviewer_id, refund_content: last?.advice })
      },
    })
    // From here on `update_status` refuses the document and leaves the decision to the flow.
    document.flow_id = flow.flow.id
  }

  /** The document's approval values for this member. */
  function flowState({ id, flow_id }: Document, { user }: Member) {
    // Documents without a flow skip the lookup and get zeros as ids, which the detail answer
    // merges in like real values.
    const [approval] = flow_id ? approvalsOf(world, { spare_inout_id: id }) : []
    if (!approval) return { work_flow_id: 0, task_id: 0 }
    const { status, participants, step } = stageOf(approval)
    // `approval_users` is null while a deciding step still needs people, as opposed to a list of
    // those taking part. `has_appoval_permission` is 1 just for someone the flow is waiting for
    // now.
    return {
      work_flow_id: flow_id,
      task_id: approval.id,
      task_status: status,
      creater: approval.initiator.id,
      approval_users: step.kind === 'decide' && needsPeople(approval) ? null : participants.map(one => one.user.id),
      has_appoval_permission: waitingFor(approval).some(one => one.id === user.id) ? 1 : 0,
    }
  }

  const isOwnApplication = (member: Member) => (document: Document) =>
    isOneOf(document.type, 'draw', 'giveBack') && document.user_id === member.user.id

  // Pending documents from the history were not created through the handler below, so their flows
  // are started here. Without a matching account for the author no flow starts, and the document
  // stays open to direct review.
  for (const document of documents)
    if (!document.status && isExpensiveLoss(world, document)) {
      const author = world.accounts.find(({ user }) => user.id === document.author_id)
      if (author) startFlow(document, author)
    }

  return {
    'api/spare/spare_inout_field/index': ({ type }: { type: number }) => ({ list: stockFields[type] ?? [] }),

    'api/repair/spare/spare_inside_outside'(sent: SentDocument, member) {
      const type = Number(sent.type)
      // Types missing from `writers` give an undefined `right`, which skips the check.
      const [right, what] = writers[type] ?? []
      if (right && !may(member, 'spare', right)) throw new Refusal(`您没有新增${what}的权限`)
      const own = isOneOf(type, 'draw', 'giveBack', 'shortage')
      // A missing or zero id means the member. If user 2 allots to user 4, `user_id` becomes 4
      // while `author_id` stays 2.
      const user_id = Number((own ? sent.user_id : sent.distribution_user_id) || member.user.id)
      // Returning one's own spares needs no extra right; returning them for someone else does.
      if (type === documentTypes.giveBack && user_id !== member.user.id && !may(member, 'spare', 'return_spare'))
        throw new Refusal('您没有代师傅归还的权限')
      // Has to look at the sent value, because `user_id` has already fallen back to the member.
      if (isOneOf(type, 'allot', 'transfer') && !sent.distribution_user_id) throw new Refusal('请选择师傅')
      if (type === documentTypes.transfer && same(sent.staff_id, user_id)) throw new Refusal('出货师傅与师傅为同一人')
      // Accepts one id or a list and takes the first: 5 and [5, 6] both give 5, while nothing or
      // an empty list gives 0.
      const store_id = Number([sent.store_id].flat()[0]) || 0
      const staff_id = Number(sent.staff_id) || 0
      // On a draw, the document keeps its store, but lines that name none get 0 instead of
      // inheriting it.
      const document = createDocument(world, {
        type,
        user_id,
        store_id,
        staff_id,
        author_id: member.user.id,
        network_id: member.user.network_id,
        remark: sent.remark ?? '',
        self_fields: sent.self_fields ?? [],
        lines: linesOf(sent, type === documentTypes.draw ? 0 : store_id, staff_id),
      })
      if (isExpensiveLoss(world, document)) startFlow(document, member)
      return new Success('提交成功，请等待审核')
    },
    'api/repair/spare/update_apply_stock_data'(sent: SentDocument & { record_id: number }, member) {
      const document = ownPending(sent.record_id, member)
      const store_id = Number(sent.store_id) || document.store_id
      // Collects the changes apart from the document, so that an error in `linesOf` or
      // `checkLines` leaves it untouched. Lines are built without the saved ones: ids count from 1
      // again, and cost prices and remarks come from what was sent.
      const changed = {
        remark: sent.remark ?? document.remark,
        self_fields: sent.self_fields ?? document.self_fields,
        store_id,
        lines: linesOf(sent, document.type === documentTypes.giveBack ? store_id : 0),
      }
      checkLines(world, { ...document, ...changed })
      // Changes the object in place, because `documents` holds this same object.
      Object.assign(document, changed)
      return new Success('修改成功')
    },

    'api/repair/spare/spare_inout_list': (query: Query, member) => search(query, member),
    'api/repair/spare/spare_inout_alllist': (query: Query, member) => search(query, member),
    'api/repair/spare/my_spare_inout_list': (query: Query, member) => search(query, member, isOwnApplication(member)),
    'api/repair/sparedistribution/index'(query: Query, member) {
      // The type filter runs inside `search`, so paging and `total` already fit the two types.
      const found = search(query, member, ({ type }) => type === documentTypes.allot || type === documentTypes.transfer)
      // These lists show the source in `store_name`, even if it's an engineer.
      return {
        ...found,
        list: found.list.map(row =>
          row.type === documentTypes.transfer ? { ...row, store_name: row.staff_name } : row,
        ),
      }
    },
    'api/repair/spare/spare_inout_shenhe_num': (_: unknown, member) => waitingDocuments(world, member),

    'api/repair/spare/spare_inout_detail'({ id }: { id: number }, member): StockDocument {
      const document = find(id, member)
      // The reviewer and the time are left out while the document is pending.
      const reviewed = document.status
        ? { sh_user_name: userName(world, document.reviewer_id), sh_time: document.sh_time }
        : {}
      return {
        ...rowOf(document),
        ...reviewed,
        refund_content: document.refund_content,
        apply_mall_order_id: 0,
        ...flowState(document, member),
        detail_data: document.lines.map(line => lineRow(document, line)),
        self_field_list: document.self_fields.map(({ field, field_name, field_type, field_val, is_array }) => ({
          fieldName: field,
          name: field_name,
          fieldType: field_type,
          field_value: field_val,
          is_array,
        })),
      }
    },

    'api/repair/spare/update_status'(
      sent: SentLines & { id: number; status: number; refund_content?: string },
      member,
    ) {
      const document = reviewable(sent.id, member)
      if (document.flow_id) throw new Refusal('该单据由审批流程审核')
      const status = Number(sent.status) as 1 | 2
      if (status === 2 && !sent.refund_content?.trim()) throw new Refusal('如果拒绝，请填写拒绝理由')
      // Quantities to issue count just for types issued in steps, and while the option is on.
      // Otherwise `decide` gets undefined, even if the app sent some.
      const now = inSteps(document) ? nowOf(sent) : undefined
      const decision = { status, now, reviewer_id: member.user.id, refund_content: sent.refund_content ?? '' }
      // `linesOf` runs before `withLines` touches the document, so a bad quantity is refused with
      // nothing changed.
      withLines(document, linesOf(sent, 0, 0, document.lines), () => decide(world, document, decision))
      // Comes after the decision, for approvals and refusals alike; if `decide` throws, it isn't
      // reached.
      countReturns(world, document)
      return new Success(status === 1 ? '审核通过' : '已拒绝')
    },
    'api/spare/spare_stock/getSpareStockOutboundLog'({ spare_inout_id }: { spare_inout_id: number }, member) {
      const { steps, lines } = find(spare_inout_id, member)
      const joined = (pieces: Piece[]) => pieces.map(({ number }) => number).join(',')
      const list = steps.map(({ id, user_id, date_time, lots }): OutboundStep => ({
        id,
        date_time,
        action_user_name: userName(world, user_id),
        list: lines.map(({ spare_id }, index) => {
          // A step stores its lots in the order of the document's lines, so each step must have an
          // entry for each line.
          const { good, damaged } = lots[index]
          const { spare_name, spare_code, param, model } = spareOf(world, spare_id)
          return {
            spare_id,
            num: good.num,
            huaijian_num: damaged.num,
            serial_nums: joined(good.pieces),
            huaijian_serial_nums: joined(damaged.pieces),
            spare_data: { spare_name, spare_code, param, model },
          }
        }),
      }))
      return { list }
    },
    'api/spare/spare_stock/addSpareOutboundLog'(sent: SentLines & { spare_inout_id: number }, member) {
      const { user_type, roler_type } = member.user
      // A member with a 1 in either field may issue without the review right. `find` below still
      // applies the visibility check to them.
      if (![user_type, roler_type].includes(1)) reviewable(sent.spare_inout_id, member)
      const document = find(sent.spare_inout_id, member)
      if (![2, 3].includes(outboundState(document))) throw new Refusal('单据没有待出库的物料')
      const now = nowOf(sent)!
      // Also refuses an empty list, since `every` is true for one.
      if (now.every(({ good, damaged }) => !good.num && !damaged.num)) throw new Refusal('本次出库数量不能都为0')
      // Issuing may change where a line is taken from, but not what was asked for. Copies are
      // needed so that `withLines` can go back to the old lines.
      const lines = document.lines.map((line, index) => ({
        ...line,
        store_id: Number(sent.store_ids?.[index]) || line.store_id,
        staff_id: Number(sent.staff_ids?.[index]) || line.staff_id,
      }))
      withLines(document, lines, () => issue(world, document, now, member.user.id))
      // Looks at the remainder after `issue` has run. If 5 of 8 pieces are out, 3 remain and the
      // answer is the plain success; at 0 on every line it says that everything is issued.
      return new Success(
        remainingOf(document).some(({ good, damaged }) => good.num || damaged.num) ? '出库成功' : '已全部出库',
      )
    },

    'api/repair/spare/delete_record'({ id }: { id: number }, member) {
      // `ownPending` throws before `splice` is called, and what it returns comes from this same
      // array. An index of -1 would remove the last document instead.
      documents.splice(documents.indexOf(ownPending(id, member)), 1)
      return new Success('删除成功')
    },
    'api/repair/spare/del_stock_inout_record'({ id }: { id: number }, member) {
      const document = find(id, member)
      // The counterpart of `delete_record`, which takes pending documents: here the shortage must
      // already be refused.
      if (document.type !== documentTypes.shortage || document.status !== 2)
        throw new Refusal('只能删除已拒绝的缺货上报')
      documents.splice(documents.indexOf(document), 1)
      return new Success('删除成功')
    },
    'api/repair/spare/my_spare_detail'({ id }: { id: number }, member) {
      const document = find(id, member)
      const spares = document.lines.map(({ spare_id }) => spare_id)
      // Finds approved returns by the same person, reviewed after this document was created, that
      // share at least one spare with it. They are matched by spare, so a return isn't tied to one
      // particular draw.
      const returns = documents.filter(
        one =>
          one.type === documentTypes.giveBack &&
          one.status === 1 &&
          one.user_id === document.user_id &&
          one.sh_time > document.create_time &&
          one.lines.some(({ spare_id }) => spares.includes(spare_id)),
      )
      // A return may hold other spares too; those lines are left out.
      const use_list = returns.map(one => ({
        sh_time: one.sh_time,
        detail_data: one.lines.filter(line => spares.includes(line.spare_id)).map(line => lineRow(one, line)),
      }))
      return { use_list }
    },
  }
}

/** Losses above this value need a work flow. */
const EXPENSIVE = 1000
/**
 * Counts good pieces at the spare's own price, not the line's `cost_price`. The limit itself is
 * still allowed: 2 pieces at 500 make 1000 and need no flow, 3 at 400 make 1200 and do.
 */
const isExpensiveLoss = (world: World, { type, lines }: Document) =>
  type === documentTypes.loss &&
  lines.reduce((sum, { spare_id, asked }) => sum + Number(spareOf(world, spare_id).money) * asked.good.num, 0) >
    EXPENSIVE

/** The number of documents that await this member's review. */
export const waitingDocuments = (world: World, member: Member) =>
  may(member, 'spare', 'shenhe')
    ? stock(world).documents.filter(document => !document.status && maySeeDocument(document, member)).length
    : 0

/** The number of a member's own pending requests. */
export const ownApplications = (world: World, { user }: Member) =>
  stock(world).documents.filter(
    ({ type, status, user_id }) => !status && isOneOf(type, 'draw', 'giveBack') && user_id === user.id,
  ).length
