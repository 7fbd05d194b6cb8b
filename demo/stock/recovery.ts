/*
 * Follows the old parts that come off when spare parts are used on orders, with one log for each
 * order and spare part. Logs start from the order's details, which also book the old parts as
 * damaged stock of the engineer. From then on, return documents and the handling requests change a
 * log's counts. Ledger and logs are separate records of the same parts, so code that changes one
 * must keep the other in step. Statuses are not stored but worked out from the counts for each
 * row.
 */
import { documentTypes } from '../../src/api/endpoints/documentTypes.ts'
import type { RecoveryLog } from '../../src/api/endpoints/spare'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { detailsOf } from '../orders/orderDetails.ts'
import type { Piece } from './ledger.ts'
import type { Order } from '../orders/orders.ts'
import { isEngineer, may } from '../people.ts'
import { type Handlers, Refusal, Success } from '../answer.ts'
import { createDocument, decide, type Document, inRange, noLots, spareOf, stock, userName } from './stock.ts'
import { pageOf, perWorld, same } from '../tools.ts'
import type { Member, World } from '../world.ts'

/** A spare part used on an order whose old part is taken back. The engineer keeps the old part until he returns it. */
interface Recovery {
  id: number
  order: Order
  user_id: number
  spare_id: number
  /**
   * Replaced by the receipt's current sum whenever the order is recorded again.
   */
  used: number
  /**
   * All parts ever taken back, including those since returned or scrapped.
   */
  recycled: number
  returned: number
  /**
   * Includes parts that were scrapped without being taken back. Only the others are in `lost` as
   * well.
   */
  scrapped: number
  /** Scrapped parts that the engineer had taken back before. */
  lost: number
  /** The engineer's recycled parts with serial numbers. */
  pieces: Piece[]
  create_time: string
  update_time: string
}

const isRepaired = ({ status, repair_man_id }: Order) =>
  (status === orderStates.underWay || status === orderStates.completed) && !!repair_man_id

/** The number of past orders to include. */
const ORDERS = 30

/** The old parts from the last orders, newest first. */
export const recoveries = perWorld((world: World): Recovery[] => {
  const logs: Recovery[] = []
  // Filtering makes a new array, so reversing it below doesn't disturb the world's orders.
  const completed = world.orders
    .filter(order => isRepaired(order) && order.status === orderStates.completed)
    .slice(0, ORDERS)
  // New logs go to the front of the list, so going backwards keeps them in the order of
  // `world.orders`.
  for (const order of completed.reverse()) recordOldParts(world, logs, order, order.complete_time ?? '')
  return logs
})

/** Adds an order's old parts to its engineer's stock. An edited receipt may add more. */
function recordOldParts(world: World, logs: Recovery[], order: Order, time: string) {
  const { ledger } = stock(world)
  // The order must have an engineer, because the parts are booked to his place in the ledger.
  const user_id = order.repair_man_id!
  const lines = detailsOf(world, order).spare_detail.filter(({ spare }) => spare?.is_recycle)
  // A spare part on several lines of the order still has only one log.
  for (const spare_id of new Set(lines.map(line => line.spare_id))) {
    const own = lines.filter(line => line.spare_id === spare_id)
    const logsOfOrder = logs.filter(log => log.order === order)
    const log = logsOfOrder.find(log => log.spare_id === spare_id) ?? {
      id: order.id * 10 + logsOfOrder.length,
      order,
      user_id,
      spare_id,
      used: 0,
      recycled: 0,
      returned: 0,
      scrapped: 0,
      lost: 0,
      pieces: [],
      create_time: time,
      update_time: time,
    }
    // An existing log stays where it is; only a new one goes to the front.
    if (!logsOfOrder.includes(log)) logs.unshift(log)

    const sum = (counts: (number | undefined)[]) => counts.reduce<number>((all, count = 0) => all + count, 0)
    // Only what is new is booked. If the receipt says 3 and the log has 2, this is 1; if the
    // receipt is lowered to 1, it is 0 and nothing is taken back.
    const num = Math.max(0, sum(own.map(({ recycle_num }) => recycle_num)) - log.recycled)
    // Not every damaged part has a readable serial number.
    const known = ledger.pieces(spare_id).map(({ number }) => number)
    const numbers = new Set(own.flatMap(line => line.huaijian_serial_nums))
    // The ledger would refuse the whole booking for a number it knows already or for more numbers
    // than pieces. So known and blank numbers are left out, and the rest is cut to the quantity.
    const fresh = [...numbers].filter(number => number.trim() && !known.includes(number)).slice(0, num)
    const pieces = fresh.map(number => ({ number }))
    // A copy that isn't strict, since the ledger would otherwise demand a number for each part.
    // The catalogue's own entry stays unchanged.
    const spare = { ...spareOf(world, spare_id), is_open_spare_strict: 0 as const }
    // Comes before the log's counts change, so that a refused booking leaves them as they were.
    ledger.book([{ spare, from: 'outside', to: `user:${user_id}`, condition: 'damaged', num, pieces }])
    const recycled = log.recycled + num
    Object.assign(log, { used: sum(own.map(line => line.num)), recycled, pieces: [...log.pieces, ...pieces] })
  }
}

/**
 * If the first call of `recoveries` has just recorded this order, recording it again adds 0.
 */
export const bookOldParts = (world: World, order: Order) => recordOldParts(world, recoveries(world), order, world.now())

/**
 * With 5 recycled, 2 returned and 1 lost, he still has 2. `scrapped` would be wrong here, as it
 * includes parts he never had.
 */
const heldByEngineer = ({ recycled, returned, lost }: Recovery) => recycled - returned - lost

/**
 * Counts the damaged parts of a return document as returned. Serial numbers tell which order they are from; those
 * without one count for the oldest orders first.
 */
export function countReturns(world: World, { type, status, user_id, lines, sh_time }: Document) {
  if (type !== documentTypes.giveBack || status !== 1) return
  for (const { spare_id, asked } of lines) {
    const own = recoveries(world).filter(log => log.user_id === user_id && log.spare_id === spare_id)
    const known = own.flatMap(log => log.pieces.map(({ number }) => number))
    // A new serial number doesn't tell which order the part is from.
    const gone = asked.damaged.pieces.map(({ number }) => number).filter(number => known.includes(number))
    // With 3 damaged parts and one known number, 2 are left to spread over the orders.
    let unnumbered = asked.damaged.num - gone.length
    for (const log of own.toReversed()) {
      const pieces = log.pieces.filter(({ number }) => !gone.includes(number))
      // Parts with a number are not used up for those without: an engineer who holds 4, one of
      // them numbered, can give at most 3 here.
      const others = Math.max(0, Math.min(unnumbered, heldByEngineer(log) - log.pieces.length))
      const taken = log.pieces.length - pieces.length + others
      // A log that gives nothing keeps its old update time.
      if (!taken) continue
      Object.assign(log, { pieces, returned: log.returned + taken, update_time: sh_time })
      // The rest goes on to the next order. If 3 are left and the oldest log can give 2, the next
      // one gives 1.
      unnumbered -= others
    }
  }
}

interface Query {
  page?: number
  pageSize?: number
  keyword?: string
  user_id?: number
  recycle_status?: number
  reback_status?: number
  create_time?: string[]
  update_time?: string[]
}

interface Handling {
  recycle_log_id: number
  /**
   * Only the first entry is read.
   */
  huaijian_nums: (number | string)[]
  spare_huaijian_serial_arr?: string[]
  type: keyof typeof rights
  store_id?: number
  /** 2: scraps parts that were taken back, else parts that weren't. */
  scrap_use_type?: number
}

/** The ways to handle an old part, and the right for each. */
const rights = {
  /** Taken back from the customer. */
  [documentTypes.recovery]: 'recycle_huaijian',
  /** Returned to a store. */
  [documentTypes.giveBack]: 'return_huaijian',
  [documentTypes.scrap]: 'abandon_huaijian',
}
/**
 * For 3 parts, 0 done gives 1, 2 done give 2, and 3 done give 3. Nothing done gives 1 even if
 * there is nothing to do.
 */
const progress = (done: number, all: number) => (done <= 0 ? 1 : done < all ? 2 : 3)

/** The spare parts used on orders, and what happened to the old parts. */
export function recoveryHandlers(world: World): Handlers {
  const logs = recoveries(world)

  function rowOf(log: Recovery): RecoveryLog {
    const { spare_name, spare_code, param, model, unit } = spareOf(world, log.spare_id)
    // Lost parts are in both `recycled` and `scrapped`, so the first status subtracts them once.
    // With 4 used, 3 recycled, 2 scrapped and 1 lost, that is 4 of 4, status 3. For returning,
    // lost parts count as settled: with 1 returned, 2 of 3 are done, status 2.
    return {
      id: log.id,
      spare_id: log.spare_id,
      spare_name,
      spare_code,
      param,
      model,
      unit,
      user_name: userName(world, log.user_id),
      order_sn: log.order.order_sn!,
      update_time: log.update_time,
      use_num: log.used,
      recycle_num: log.recycled - log.lost,
      reback_num: log.returned,
      scrap_num: log.scrapped,
      recycle_status: progress(log.recycled + log.scrapped - log.lost, log.used),
      reback_status: progress(log.returned + log.lost, log.recycled),
      recycle_serial_nums: log.pieces.map(({ number }) => number),
      create_time: log.create_time,
    }
  }

  // Members without a network see all logs, others only those of their own network's orders.
  const seen = ({ user }: Member, { order }: Recovery) => !user.network_id || order.network_id === user.network_id

  // Makes all its checks and books the document before it touches the log, so a refusal on the way
  // leaves the counts unchanged.
  function handle(log: Recovery, sent: Handling, member: Member) {
    const type = Number(sent.type) as Handling['type']
    const num = Number(sent.huaijian_nums[0])
    const given = (sent.spare_huaijian_serial_arr ?? []).map(number => ({ number }))
    // The parts not taken back yet. With 5 used, 3 recycled and 2 scrapped, 1 of them lost, 1 is
    // left; without adding `lost`, that part would be subtracted twice.
    const there = log.used - log.recycled - log.scrapped + log.lost
    const fromEngineer =
      type === documentTypes.giveBack || (type === documentTypes.scrap && same(sent.scrap_use_type, 2))
    const most = fromEngineer ? heldByEngineer(log) : there
    // Written this way round so that `NaN`, from a missing or unreadable number, is refused too.
    if (!(num > 0)) throw new Refusal('数量不能为空！')
    if (num > most) throw new Refusal(`最多可处理${Math.max(0, most)}件`)
    if (type !== documentTypes.scrap && !sent.store_id) throw new Refusal('请选择仓库！')

    // Only parts that were taken back are in the ledger.
    if (type === documentTypes.recovery || fromEngineer) {
      const line = { id: 1, spare_id: log.spare_id, store_id: Number(sent.store_id) || 0, staff_id: 0 }
      const asked = { ...noLots(), damaged: { num, pieces: given } }
      // The document is for the log's engineer, even if another member sends the request.
      const document = createDocument(world, {
        type,
        user_id: log.user_id,
        author_id: member.user.id,
        network_id: log.order.network_id,
        store_id: line.store_id,
        remark: `订单${log.order.order_sn}`,
        lines: [{ ...line, asked, cost_price: '', remark: '' }],
      })
      // Decided at once, with the sender as reviewer, so the request needs no second step.
      decide(world, document, { status: 1, reviewer_id: member.user.id })
    }
    if (type === documentTypes.recovery) {
      log.recycled += num
      log.pieces.push(...given)
    } else {
      // Numbers that have left must go, because `countReturns` takes the listed ones for parts
      // that the engineer still has.
      log.pieces = log.pieces.filter(({ number }) => !given.some(one => one.number === number))
      if (type === documentTypes.giveBack) log.returned += num
      else log.scrapped += num
      if (type === documentTypes.scrap && fromEngineer) log.lost += num
    }
    log.update_time = world.now()
  }

  return {
    'api/repair/spare_recycle/index'(query: Query, member) {
      const text = (query.keyword ?? '').toLowerCase()
      // An empty filter or 0 matches everything.
      const matches = (wanted: unknown, value: unknown) => !wanted || same(wanted, value)
      const found = logs.filter(log => {
        // The filters need the worked-out statuses, so each log's row is built before paging.
        const row = rowOf(log)
        const words = [row.spare_name, row.spare_code, row.param, row.model, row.order_sn].join(' ').toLowerCase()
        return (
          seen(member, log) &&
          words.includes(text) &&
          matches(query.user_id, log.user_id) &&
          matches(query.recycle_status, row.recycle_status) &&
          matches(query.reback_status, row.reback_status) &&
          inRange(row.create_time, query.create_time) &&
          inRange(log.update_time, query.update_time)
        )
      })
      // The total counts all matches, not just those on the page.
      return { list: pageOf(found, query).map(rowOf), total: found.length }
    },
    'api/repair/spare_recycle/add_spare_recycle_log'(sent: Handling, member) {
      if (!may(member, 'spare', rights[sent.type])) throw new Refusal('您没有处理旧件的权限')
      const log = logs.find(({ id }) => same(id, sent.recycle_log_id))
      // A log of another network gets the same answer as one that doesn't exist.
      if (!log || !seen(member, log)) throw new Refusal('记录不存在')
      handle(log, sent, member)
      return new Success('处理成功')
    },
    'api/repair/spare/spare_detail'({ id }: { id: number }, member) {
      const mine = (order: Order) => isRepaired(order) && order.repair_man_id === member.user.id
      // Members who aren't engineers get an empty list. The limit of 200 applies to the engineer's
      // orders before they are searched for the part, so older uses may not appear.
      const order_list = (isEngineer(member) ? world.orders.filter(mine) : []).slice(0, 200).flatMap(order =>
        detailsOf(world, order)
          .spare_detail.filter(({ spare_id }) => same(spare_id, id))
          .map(({ num }) => ({
            order_id: order.id,
            num,
            order: { order_sn: order.order_sn, company: order.custome_name },
          })),
      )
      return { spare: spareOf(world, id), order_list }
    },
  }
}
