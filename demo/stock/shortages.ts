/*
 * Answers requests about shortage reports: a list merged by spare part, the reports behind one
 * part, and marking reports as handled. No rows are stored. Each request filters the stock
 * documents down to the shortage reports that the member may see, and derives their state anew.
 * Handling only sets a flag on those documents, and the next listing picks it up.
 */
import { documentTypes } from '../../src/api/endpoints/documentTypes.ts'
import type { Shortage, ShortageEntry } from '../../src/api/endpoints/spare'
import { may } from '../people.ts'
import { type Handlers, Refusal, Success } from '../answer.ts'
import { rounded } from './ledger.ts'
import { type Document, inRange, maySeeDocument, spareOf, stock, userName } from './stock.ts'
import { pageOf, same } from '../tools.ts'
import type { Member, World } from '../world.ts'

interface Query {
  page?: number
  pageSize?: number
  keyword?: string
  is_handle?: number | string | null
  spare_id?: number | string
  spare_inout_ids?: number[]
  network_id?: number | string
  create_time?: string[]
}

/**
 * is_handle is 0 while a report is pending or refused, whatever handled says. Once approved, it is
 * 2 until somebody handles it, then 1.
 */
const stateOf = ({ status, handled }: Document) => ({ status, is_handle: status === 1 ? (handled ? 1 : 2) : 0 })

/** Reported shortages, one row per spare part. Refused reports have their own rows, so that they can be deleted. */
export function shortageHandlers(world: World): Handlers {
  const reports = (member: Member) =>
    stock(world).documents.filter(
      document => document.type === documentTypes.shortage && maySeeDocument(document, member),
    )

  function rowsOf(member: Member, { network_id = '', create_time }: Query): Shortage[] {
    const rows = new Map<string, Shortage>()
    // Members with a network of their own can't choose another, so their filter is dropped and
    // maySeeDocument alone limits them. For the others only '' means no filter.
    const network = member.user.network_id ? '' : network_id
    const found = reports(member).filter(
      report => (network === '' || same(report.network_id, network)) && inRange(report.create_time, create_time),
    )
    for (const report of found)
      for (const { spare_id, asked } of report.lines) {
        const { spare_name, spare_code } = spareOf(world, spare_id)
        const state = stateOf(report)
        // A refused report 7 for spare 3 gets the key "7:3", while all other reports for that
        // spare share the key "3".
        const key = report.status === 2 ? `${report.id}:${spare_id}` : String(spare_id)
        // Documents are newest first, so a shared row keeps the id of the newest matching report,
        // even if an older one changes its state below.
        const row = rows.get(key) ?? { id: report.id, spare_id, spare_name, spare_code, nums: 0, ...state }
        rows.set(key, row)
        // Handled reports add nothing: 5 handled, 3 unhandled and 2 pending give 5.
        row.nums = rounded(Number(row.nums) + (state.is_handle === 1 ? 0 : asked.good.num))
        // One unhandled report makes the whole row unhandled.
        if (state.is_handle === 2) Object.assign(row, state)
      }
    return [...rows.values()]
  }

  return {
    'api/spare/spare_stock_out/getSpareStockList'(query: Query, member) {
      const text = (query.keyword ?? '').trim()
      // An empty keyword matches every row. A missing, null or numeric 0 is_handle doesn't filter,
      // whereas the handler for a single spare part compares it strictly.
      const found = rowsOf(member, query).filter(
        ({ spare_name, spare_code, is_handle }) =>
          (spare_name.includes(text) || spare_code.includes(text)) &&
          (!query.is_handle || same(is_handle, query.is_handle)),
      )
      return { list: pageOf(found, query), total: found.length }
    },
    'api/spare/spare_stock_out/getOneSpareStockList'(query: Query, member) {
      const found = reports(member).flatMap(report =>
        report.lines
          .filter(({ spare_id }) => same(spare_id, query.spare_id) && same(stateOf(report).is_handle, query.is_handle))
          .map(({ asked }): ShortageEntry => ({
            spare_inout_id: report.id,
            order_sn: report.order_sn,
            status: report.status,
            apply_user_name: userName(world, report.user_id),
            num: asked.good.num,
            create_time: report.create_time,
          })),
      )
      return { list: pageOf(found, query), total: found.length }
    },
    'api/spare/spare_stock_out/handle_spare_stock_out'({ spare_inout_ids = [] }: Query, member) {
      if (!may(member, 'spare', 'set_stockout')) throw new Refusal('您没有处理缺货的权限')
      const handled = reports(member).filter(({ id }) => spare_inout_ids.some(one => same(one, id)))
      // All reports are checked before the first is changed, so a refusal leaves the whole
      // selection as it was. Pending and refused reports are stopped here too.
      if (handled.some(report => stateOf(report).is_handle !== 2)) throw new Refusal('所选单据已由其他同事处理')
      for (const report of handled) report.handled = true
      return new Success('处理成功')
    },
  }
}
