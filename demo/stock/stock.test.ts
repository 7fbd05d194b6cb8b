/*
 * Checks the stock rules through a demo server, mostly by sending the requests that a logged-in
 * user would send and then reading the ledger and documents directly. Each test builds a demo of
 * its own, so the bookings of one don't disturb the counts of another. The ledger and the document
 * list are live objects: they show what a request changed without being fetched again. Many
 * expectations build on the steps before them, so the order of calls within a test matters.
 */
import { documentTypes } from '../../src/api/endpoints/documentTypes.ts'
import { expect, test } from 'vitest'
import { recoveries } from './recovery.ts'
import { type Params } from '../answer.ts'
import { createDemo } from '../server.ts'
import { firstStock, spares } from './spares.ts'
import { outboundState, overdrawn, spareOf, stock } from './stock.ts'

const today = '2026-12-22'

/**
 * Logging in through `as` returns a sender that keeps the user's token and puts "api/" before each
 * path. New documents are put at the front of the list, so the tests find the one just added at
 * documents[0].
 */
function company() {
  const demo = createDemo({ today })
  const { ledger, documents } = stock(demo.world)
  const as = (username: string) => {
    const login = { username, password: 'demo1234' }
    const { data } = demo.answer({ path: 'api/repair_app/login/login', params: login, token: '' })
    const { token } = data as { token: string }
    return (path: string, params: Params) => demo.answer({ path: `api/${path}`, params, token })
  }
  const good = (place: 'outside' | `store:${number}` | `user:${number}`, spare: number) =>
    ledger.held(place, spare).good
  return { demo, ledger, documents, as, good }
}

const add = 'repair/spare/spare_inside_outside'
const decide = 'repair/spare/update_status'

test('total stock is what came in minus what went out', () => {
  const { demo, ledger, documents } = company()
  const approved = documents.filter(({ status }) => status === 1)
  for (const spare of spares) {
    const sum = ledger
      .placesOf(spare.id)
      .map(place => ledger.held(place, spare.id))
      .reduce((all, { good, damaged }) => all + good + damaged, 0)
    const first = firstStock(spare).reduce((all, { good, damaged }) => all + good + damaged, 0)
    // The negative stock is carried over without a document, so it has to be added here: -5 for
    // that one spare, 0 for the others.
    const owed = spare.id === overdrawn.spare_id ? overdrawn.num : 0
    // Only documents that bring pieces in or take them out count. Moves between stores and people
    // leave the total unchanged and give 0.
    const moved = approved.flatMap(({ type, steps, lines }) =>
      lines.map((line, index) => {
        if (line.spare_id !== spare.id) return 0
        if (type === documentTypes.stockIn || type === documentTypes.surplus) return line.asked.good.num
        if (type === documentTypes.loss) return -line.asked.good.num
        // Outbound documents count by what their steps issued, not by what was asked: 5 asked with
        // steps of 2 and 1 gives -3. The lots of a step are in the order of the document's lines,
        // so the line's index finds them.
        return type === documentTypes.stockOut ? -steps.reduce((all, { lots }) => all + lots[index].good.num, 0) : 0
      }),
    )
    const back = recoveries(demo.world).filter(({ spare_id }) => spare_id === spare.id)
    const recycled = back.reduce((all, one) => all + one.recycled, 0)
    // The name is compared along with the sum so that a failure shows which spare is wrong.
    expect([spare.spare_name, sum]).toEqual([
      spare.spare_name,
      moved.reduce((all, one) => all + one, first + recycled + owed),
    ])
    // Spares with serial numbers must have exactly one recorded piece for each unit of stock.
    if (spare.is_open_spare_strict) expect(ledger.pieces(spare.id)).toHaveLength(sum)
  }
})

test('a document is refused if its piece has left meanwhile, and can take another', () => {
  const { as, ledger, documents } = company()
  const office = as('admin')
  const numbers = ledger.piecesAt(4, 'store:1', 'good').map(({ number }) => number)
  const out = { type: 2, store_id: [1], store_ids: [1], spare_ids: [4], nums: [1], huaijian_num: [0] }
  const writes = () => office(add, { ...out, spare_serial_arr: [[numbers[0]]] }).code
  // Both documents may ask for the same piece, because adding one only makes a trial booking and
  // reserves nothing.
  expect([writes(), writes()]).toEqual([1, 1])
  const approve = (id: number, number: string) =>
    office(decide, { ...out, id, status: 1, spare_serial_arr: [[number]] })
  // Newest first, so the document added last comes first here.
  const [second, first] = documents
  expect(approve(first.id, numbers[0]).code).toBe(1)
  expect(approve(first.id, numbers[0]).msg).toBe('单据已审核，请勿重复操作')
  expect(approve(second.id, numbers[0]).msg).toBe(`涡旋压缩机：序列号${numbers[0]}已不在天河中心仓，请重新选择`)
  // The booking throws before the decision is written to the document, so it stays pending and can
  // be approved with another piece.
  expect(second.status).toBe(0)
  expect(approve(second.id, numbers[1]).code).toBe(1)
})

test('stock is issued in steps, never more than requested', () => {
  const { as, documents, good } = company()
  const office = as('diaodu')
  const lines = { spare_ids: [1, 1], store_ids: [1, 2], nums: [5, 3] }
  // Read before the document is added, as the starting point for the final comparison.
  const before = [good('store:1', 1), good('store:2', 1)]
  office(add, { type: 2, ...lines })
  const [document] = documents
  // Sends the document's id under both names, so that one helper serves approval and later issues.
  const step = (path: string, outbound_nums: number[], more = {}) =>
    office(path, { ...lines, id: document.id, spare_inout_id: document.id, outbound_nums, ...more })
  const issue = (...counts: number[]) => step('spare/spare_stock/addSpareOutboundLog', counts)

  // Approval issues 2 of 5 and 0 of 3 at once, which leaves 3 and 3 and the state 2, partly
  // issued.
  expect(step(decide, [2, 0], { status: 1 }).code).toBe(1)
  expect(outboundState(document)).toBe(2)
  // 4 is more than the 3 left on the first line. Neither this refusal nor the next uses up
  // anything, so 3 and 3 can still be issued afterwards.
  expect(issue(4, 0).msg).toBe('空调压缩机接触器：待出库数量只有3')
  expect(issue(0, 0).msg).toBe('本次出库数量不能都为0')
  expect(issue(3, 3).msg).toBe('已全部出库')
  // Nothing is left now. This has to be noticed before issue() compares quantities, which would
  // name a spare with 0 remaining instead.
  expect(issue(3, 3).msg).toBe('单据没有待出库的物料')
  expect([good('store:1', 1), good('store:2', 1)]).toEqual([before[0] - 5, before[1] - 3])
})

test('adding and reviewing need rights, and a refused quantity names its spare', () => {
  const { as } = company()
  const [wang, office] = [as('wang'), as('diaodu')]
  const sent = { store_id: [1], spare_ids: [20], nums: [99] }
  expect(wang(add, { ...sent, type: 2 }).msg).toBe('您没有新增出库单的权限')
  expect(wang(decide, { id: 30, status: 1 }).msg).toBe('您没有审核出入库单据的权限')
  // Store 1 starts with 4 pieces of spare 20 and 42 good ones of spare 1, so 99 is too many for
  // both.
  expect(office(add, { ...sent, type: 2 }).msg).toMatch(/^限速器：/)
  expect(office(add, { ...sent, spare_ids: [1], type: 3 }).msg).toMatch(
    /^空调压缩机接触器：天河中心仓良品库存只有\d+，不足99$/,
  )
})

test('damaged parts from orders are returned to a store, and never twice', () => {
  const { demo, as, ledger } = company()
  const office = as('admin')
  // A log with exactly one recycled part makes the limits below predictable: 2 is refused, 1
  // succeeds, and then 0 remain.
  const log = recoveries(demo.world).find(({ recycled }) => recycled === 1)!
  const before = ledger.held('store:1', log.spare_id).damaged
  const sent = { recycle_log_id: log.id, type: 6, huaijian_nums: [1], store_id: 1 }
  const handle = (more = {}) => office('repair/spare_recycle/add_spare_recycle_log', { ...sent, ...more })
  expect(handle({ huaijian_nums: [2] }).msg).toBe('最多可处理1件')
  expect(handle({ spare_huaijian_serial_arr: log.pieces.map(({ number }) => number) }).msg).toBe('处理成功')
  expect(handle().msg).toBe('最多可处理0件')
  expect(ledger.held('store:1', log.spare_id).damaged).toBe(before + 1)
})

test('damaged parts returned by a document count as returned on their order', () => {
  const { demo, as, documents } = company()
  // An older log has the same spare part: only the serial number tells them apart.
  const log = recoveries(demo.world).find(
    (one, index, all) =>
      one.recycled === 1 &&
      all.slice(index + 1).some(({ user_id, spare_id }) => user_id === one.user_id && spare_id === one.spare_id),
  )!
  const { username } = demo.world.accounts.find(({ user }) => user.id === log.user_id)!
  const numbers = log.pieces.map(({ number }) => number)
  // No good pieces and one damaged piece, identified by the serial number from the log.
  const sent = { spare_ids: [log.spare_id], nums: [0], huaijian_num: [1], spare_huaijian_serial_arr: [numbers] }
  expect(as(username)(add, { ...sent, type: 6, store_id: [1], store_ids: [1] }).msg).toContain('成功')
  expect(as('admin')(decide, { ...sent, id: documents[0].id, status: 1, store_ids: [1] }).msg).toBe('审核通过')
  const own = recoveries(demo.world).filter(one => one.user_id === log.user_id && one.spare_id === log.spare_id)
  // Exactly one of this person's logs for the spare may count as returned, and it must be the one
  // whose serial number was sent.
  expect(own.filter(({ returned }) => returned)).toEqual([log])
})

test('a damaged part counts as returned even if its serial number is first read on return', () => {
  const { demo, as, documents, ledger } = company()
  const [log] = recoveries(demo.world)
  // The copy turns off serial numbers for this booking only, so that a damaged piece can reach the
  // engineer without one. The spare in the catalogue still requires them.
  const spare = { ...spareOf(demo.world, log.spare_id), is_open_spare_strict: 0 }
  ledger.book([{ spare, from: 'outside', to: `user:${log.user_id}`, condition: 'damaged', num: 1 }])
  // The piece was booked directly, so the log has to be raised by hand to agree with the ledger.
  log.recycled++
  const { username } = demo.world.accounts.find(({ user }) => user.id === log.user_id)!
  const sent = { spare_ids: [log.spare_id], nums: [0], huaijian_num: [1], spare_huaijian_serial_arr: [['READ1']] }
  expect(as(username)(add, { ...sent, type: 6, store_id: [1], store_ids: [1] }).msg).toContain('成功')
  expect(as('admin')(decide, { ...sent, id: documents[0].id, status: 1, store_ids: [1] }).msg).toBe('审核通过')
  // toMatchObject also compares the length of arrays, so the log must end with exactly one piece,
  // whatever its content.
  expect(log).toMatchObject({ returned: 1, pieces: [{}] })
})

test('spares and shortages can be filtered by dealer and date, and messages warn of low stock', () => {
  const { demo, as } = company()
  const office = as('admin')
  const count = (path: string, params: Params) => (office(path, params).data as { total: number }).total
  const counts = (path: string, ...queries: Params[]) => queries.map(query => count(path, query))
  const [all, ofDealer, none] = counts('repair/sparemsg/spare_list', {}, { network_id: 1 }, { network_id: 2 })
  expect([ofDealer < all, ofDealer > 0, none]).toEqual([true, true, 0])
  // Store 4 is the only one with network_id 1, so both filters must find the same spares.
  const [dealerStore, sameStore] = counts('repair/spare/index', { network_id: 1 }, { store_id: 4 })
  expect(dealerStore).toBe(sameStore)
  // Both ends are plain days. inRange cuts a time to the length of the end before comparing, so
  // reports from any hour of today are included.
  const lately = { create_time: [demo.world.at(-3).slice(0, 10), today] }
  expect(counts('spare/spare_stock_out/getSpareStockList', {}, lately, { network_id: 1 })).toEqual([4, 2, 0])

  // The page size exceeds the 41 spares of the catalogue, so the list holds all matches on one
  // page.
  const low = office('repair/sparemsg/spare_list', { select_type: 'warning', pageSize: 99 }).data as {
    list: { id: number }[]
  }
  const warned = demo.world.messages.filter(({ notice_type }) => notice_type === 6).map(({ type_id }) => type_id)
  // Checked in one direction: every spare with a warning message must be listed as low, but the
  // list may hold others without a message.
  expect(low.list.map(({ id }) => id)).toEqual(expect.arrayContaining(warned))
})
