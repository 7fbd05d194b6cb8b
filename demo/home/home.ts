/*
 * Answers the home page: counters, banners, the calendar of appointments, reported positions and
 * scanned codes. Counters and calendar start from `listedOrders`, so they cover the orders that
 * the member may list. They are calculated anew for a request, so a changed order shows at once.
 * Only `update_address` writes: it stores a position in the member's account.
 */
import type { CalendarDay, CalendarOrder, CalendarSlot, CodeQuery, HomeData } from '../../src/api/endpoints/home'
import type { Banner } from '../../src/api/endpoints/order'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { waitingApprovals } from '../approvals/approvals.ts'
import { targetOf } from '../codes.ts'
import { listedOrders, type Order } from '../orders/orders.ts'
import { search, tabs } from '../orders/search.ts'
import { type Handlers, Refusal } from '../answer.ts'
import { FILES } from '../pictures.ts'
import { ownApplications, waitingDocuments } from '../stock/stockDocuments.ts'
import { groupBy } from '../tools.ts'
import type { World } from '../world.ts'

const banners: Banner[] = [
  { platform: 2, status: 1, img: `${FILES}banner/0.svg`, link_type: 1, link_url: 'knowledge' },
  { platform: 2, status: 1, img: `${FILES}banner/1.svg`, link_type: 1, link_url: 'mobiles' },
  { platform: 1, status: 1, img: `${FILES}photo/3.svg` },
]

/** The home page's counters, banners and calendar, reported positions, and the lookup of codes. */
export function homeHandlers(world: World): Handlers {
  return {
    'api/repair_app/index/get_new_index'(_: unknown, member): HomeData {
      const orders = listedOrders(world, member)
      // Taken by position, so the order of `tabs` decides which counter is which. The test of the
      // second tab, for example, has to be the one for the pool.
      const [total, pond, dzp, djd, jxz, dsh, ywc] = tabs.map(([, test]) => orders.filter(test).length)
      return {
        order_count: {
          total_count: total,
          total_pond_count: pond,
          total_dzp_count: dzp,
          total_djd_count: djd,
          total_jxz_count: jxz,
          total_dsh_count: dsh,
          total_ywc_count: ywc,
          total_chaoshi_count: orders.filter(({ is_overrun }) => is_overrun === 1).length,
          total_my_count: search(orders, { my_order: 1 }, member, world).length,
          total_shenpi_count: waitingApprovals(world, member),
          total_yygd_count: orders.filter(({ status, yjsm_time }) => status < orderStates.completed && yjsm_time)
            .length,
        },
        spare_data: {
          user_apply_spare_count: waitingDocuments(world, member),
          self_apply_spare_count: ownApplications(world, member),
        },
        xunjian_data: {},
      }
    },

    'api/repair_app/order/get_calendar_order_list'({ date, month }: { date?: string; month?: string }, member) {
      // The result is used as a prefix, so a day and a month work alike: 2026-1 becomes 2026-01
      // and matches the appointments of that January.
      const wanted = padded(date ?? month ?? '')
      // `filter` makes a new array, so sorting doesn't reorder the list it came from. Sorting
      // comes before grouping, so that orders enter the groups by time.
      const due = listedOrders(world, member)
        .filter(({ yjsm_time }) => yjsm_time?.startsWith(wanted))
        .sort((one, other) => (one.yjsm_time! < other.yjsm_time! ? -1 : 1))
      // For a single day, 2026-01-05 09:30:00 goes to the slot 09:30; for a month it goes to the
      // day 2026-01-05.
      const groups = groupBy(due, ({ yjsm_time }) => (date ? yjsm_time!.slice(11, 16) : yjsm_time!.slice(0, 10)))
      const calendar_list = [...groups].map(([when, orders]): CalendarSlot | CalendarDay => {
        const order_list = orders.map(appointment)
        return date ? { time: when, order_list } : { date: when, order_list }
      })
      return { calendar_list }
    },
    'api/repair_app/index/mer_adv': () => banners,
    'api/repair_app/index/update_user_guide': () => null,

    'api/repair_app/index/update_cid': () => null,
    'api/repair_app/index/update_address'(sent: { lat: number; lng: number; address?: string }, member) {
      // `??` replaces only a missing coordinate, and 0 becomes the string '0', which is truthy. A
      // position on the equator or the prime meridian is therefore accepted.
      const [lat, lng] = [String(sent.lat ?? ''), String(sent.lng ?? '')]
      if (!lat || !lng) throw new Refusal('没有收到位置')
      const time = world.now()
      // The account keeps the latest position, and the list below it keeps the earlier ones too.
      // Both get the same `time`.
      Object.assign(member, { lat, lng, update_time: time })
      member.reportedPositions.push({ time, lat, lng, address: sent.address })
    },

    'api/repair_app/index/get_qrcode_data': ({ qrcode_param = '', nfc_id }: CodeQuery) =>
      targetOf(world, nfc_id ?? qrcode_param),
  }
}

/** Turns 2026-1-5 into 2026-01-05. */
const padded = (date: string) =>
  date
    .split('-')
    .map(part => part.padStart(2, '0'))
    .join('-')

/**
 * `yjsm_time` is set here because the calendar has already filtered out orders without an
 * appointment. An order without helpers gets an empty string for their names.
 */
const appointment = ({ id, yjsm_time, custome_name, repair_man_name, coworkers, status }: Order): CalendarOrder => ({
  order_id: id,
  yjsm_time: yjsm_time!,
  custome_name: custome_name!,
  repair_man_name: repair_man_name!,
  status,
  xietong_man_list: coworkers.map(({ name }) => name).join('，'),
})
