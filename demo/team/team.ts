/*
 * Answers queries about engineers, office staff and dealers. Accounts are first narrowed to those
 * the member may see, then filtered by the query, and rowsOf turns them into rows with today's
 * track and order counts. The track handlers go through findEngineer, which uses the same
 * narrowing, so an engineer hidden from the lists can't be looked up by id either.
 */
import type { EngineerQuery } from '../../src/api/endpoints/order'
import type { Engineer } from '../../src/api/endpoints/repair_man'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { dealers } from '../company.ts'
import { ordersOf } from '../orders/orders.ts'
import { type Account, isEngineer } from '../people.ts'
import { underReview } from '../orders/search.ts'
import { type Handlers, Refusal } from '../answer.ts'
import { kilometres, pageOf, same } from '../tools.ts'
import { trackDays, trackOf } from './tracks.ts'
import type { Member, World } from '../world.ts'

/** The staff that a member may see: the company's, or that of the member's dealer. Engineers come first. */
const staffOf = ({ accounts }: World, { user }: Member) =>
  accounts
    .filter(account => !user.network_id || account.user.network_id === user.network_id)
    .sort((one, other) => Number(isEngineer(other)) - Number(isEngineer(one)))

/**
 * Returns a new array, so callers may reorder it without touching world.accounts.
 */
export const engineersOf = (world: World, member: Member) => staffOf(world, member).filter(isEngineer)

interface StaffQuery {
  page: number
  pageSize: number
  keyword?: string
}

/** Engineers with their orders, positions and tracks, and the dealers. */
export function teamHandlers(world: World): Handlers {
  // A function, because the handlers outlive a single request and the day must be read anew each
  // time.
  const today = () => world.now().slice(0, 10)

  // Creates a row with zero counts for each account, then fills the counts in one pass over the
  // orders. The map finds a row by engineer and keeps the order of staff, and people without
  // orders stay in the result with zeros.
  function rowsOf(staff: Account[]): Engineer[] {
    const rows = new Map(
      staff.map(account => {
        const { id, name, mobile, avatar } = account.user
        const { lat, lng, update_time, is_work } = account
        const { total_distance, total_hour, total_minute } = trackOf(account, world.now(), today())
        const row: Engineer = {
          id,
          repair_man_id: id,
          name,
          mobile,
          avatar,
          lat,
          lng,
          update_time,
          is_work,
          total_distance,
          total_hour,
          total_minute,
          djd_repair_num: 0,
          cur_repair_num: 0,
          hzdsh_repair_num: 0,
          ywc_repair_num: 0,
          today_repair_num: 0,
        }
        return [id, row]
      }),
    )
    for (const order of world.orders) {
      const row = rows.get(order.repair_man_id!)
      // Skips orders without an engineer, those of people not in this list, and archived ones,
      // which count nowhere.
      if (!row || order.is_archive) continue
      // These tests are independent, so one order can raise several counts: one assigned today
      // adds 1 to both djd_repair_num and today_repair_num.
      if (order.status === orderStates.assigned) row.djd_repair_num++
      if (order.status === orderStates.underWay) row.cur_repair_num++
      if (order.status === orderStates.completed) row.ywc_repair_num++
      if (underReview(order)) row.hzdsh_repair_num++
      if (order.paidan_time?.startsWith(today())) row.today_repair_num++
    }
    return [...rows.values()]
  }

  return {
    'api/repair/repair_man/repair_man_list'(query: EngineerQuery, member): { list: Engineer[] } {
      const { order_id, repair_man_name = '' } = query
      // Searched among the orders the member may see. If none is found, the rows lack
      // is_service_staff and is_xietong_staff altogether.
      const order = order_id && ordersOf(world, member).find(({ id }) => same(id, order_id))
      // The member's own dealer takes precedence over the one asked for. Empty text stands for no
      // filter, while a 0 in the query survives `??` and is compared.
      const dealer = member.user.network_id || (query.network_id ?? '')
      // Filters also offer the office staff, who assign orders.
      const staff = query.user_all ? staffOf(world, member) : engineersOf(world, member)
      const found = staff.filter(
        ({ user }) => user.name.includes(repair_man_name) && (dealer === '' || same(user.network_id, dealer)),
      )
      // The distance needs a position in the query and is undefined without one.
      const list = rowsOf(found).map(row => ({
        ...row,
        distance: query.lat ? kilometres(row, { lat: String(query.lat), lng: String(query.lng) }) : undefined,
        ...(order && {
          is_service_staff: order.repair_man_id === row.id ? 1 : 0,
          is_xietong_staff: order.coworkers.some(({ id }) => id === row.id) ? 1 : 0,
        }),
        order_count: row.cur_repair_num,
        comp_repair_num: row.ywc_repair_num,
      }))
      // Without a page number, the whole list is returned.
      return { list: query.page ? pageOf(list, query) : list }
    },
    'api/repair/repair_man/all_repair_man_list'(query: { page: number; pageSize: number }, member) {
      const engineers = engineersOf(world, member)
      // Cuts the page first, so tracks and counts are computed only for the engineers on it.
      return { list: rowsOf(pageOf(engineers, query)), total: engineers.length }
    },
    'api/merchant_user/user/staff_list'({ keyword = '', ...query }: StaffQuery, member) {
      const found = staffOf(world, member).filter(({ user }) => user.name.includes(keyword))
      const list = pageOf(found, query).map(({ user: { id, name, mobile } }) => ({ id, name, mobile }))
      return { list, total: found.length }
    },
    'api/repair/repair_man/repair_man_guiji_data'(sent: { user_id: number; date_arr: [string, string] }, member) {
      const account = findEngineer(sent.user_id, member)
      // The two dates become the last two arguments of trackOf. Taking node_list out leaves the
      // totals, which join the user's data.
      const { node_list, ...totals } = trackOf(account, world.now(), ...sent.date_arr)
      return { user_data: { name: account.user.name, avatar: account.user.avatar, ...totals }, node_list }
    },
    'api/repair/repair_man/repair_man_guiji_date_list': (sent: { user_id: number; month: string }, member) => ({
      date_list: trackDays(findEngineer(sent.user_id, member), sent.month, today()),
    }),

    'api/network/network/index'({ keyword = '', ...query }: { keyword?: string; page: number; pageSize: number }) {
      // A new company has no dealers to list.
      const found = (world.settings.isNew ? [] : dealers).filter(({ name }) => name.includes(keyword))
      const list = pageOf(found, query)
      // The same page is sent under both keys.
      return { list, data: list, total: found.length }
    },
    'api/network/network/detail'({ id }: { id: number }) {
      const dealer = dealers.find(one => same(one.id, id))
      if (!dealer) throw new Refusal('经销商不存在')
      return dealer
    },
  }

  // Being a function declaration, it is available to the handlers above although it follows the
  // return. An unknown id and an engineer the member may not see get the same refusal.
  function findEngineer(id: number, member: Member) {
    const account = engineersOf(world, member).find(({ user }) => same(user.id, id))
    if (!account) throw new Refusal('维修人员不存在')
    return account
  }
}
