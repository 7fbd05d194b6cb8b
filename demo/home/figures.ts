/*
 * Calculates the rankings of engineers, customers and fault types, with their trend over time. A
 * row of `rankings` says what to group by, what to measure and under which keys the app expects
 * the result. The handler chooses a row by the query's `type`, finds the member's orders in the
 * period and passes them to `figures` three times: by name, by date and for the member alone.
 */
import type { Analysis, AnalysisQuery } from '../../src/api/endpoints/home'
import { type Order, ordersOf } from '../orders/orders.ts'
import { priceOf } from '../orders/progress.ts'
import { search } from '../orders/search.ts'
import type { Handlers } from '../answer.ts'
import { groupBy } from '../tools.ts'
import type { World } from '../world.ts'

/** An order's contribution to a figure; undefined or 0 if it doesn't count. */
type Measure = (order: Order) => number | undefined

type Ranking = [
  by: 'repair_man_name' | 'custome_name' | 'gzlx_name',
  measure: Measure,
  how: 'sum' | 'mean',
  // The app's keys for the rows and the trend.
  name: string,
  value: string,
  trend: string,
  point: string,
]

const one = () => 1
const stars = ({ star }: Order) => star
/**
 * An unfinished order gives 0, which `figures` drops, so it doesn't pull the mean down.
 */
const hours = ({ create_time, complete_time }: Order) =>
  complete_time ? (Date.parse(complete_time) - Date.parse(create_time)) / 3_600_000 : 0

/**
 * The query's `type` is an index into this list, and `self_data` reads rows 0, 1, 2 and 6. Add new
 * rankings at the end.
 */
const rankings: Ranking[] = [
  ['repair_man_name', one, 'sum', 'name', 'total_repair_num', 'order_analysis_trend', 'total_order_num'],
  ['repair_man_name', priceOf, 'sum', 'repair_man_name', 'total_price', 'order_yingshou_trend', 'total_order_price'],
  ['repair_man_name', hours, 'mean', 'repair_man', 'xiaolv', 'order_xiaolv_trend', 'avg_hour'],
  ['custome_name', one, 'sum', 'custome_name', 'total_num', 'order_curtomer_trend', 'total_order_num'],
  ['custome_name', priceOf, 'sum', 'custome_name', 'total_price', 'order_cus_price_trend', 'total_order_price'],
  ['gzlx_name', one, 'sum', 'gzlx_name', 'gzlx_count', 'order_gzlx_trend', 'total_order_gzlx'],
  ['repair_man_name', stars, 'mean', 'repair_man_name', 'score', 'order_evaluate_trend', 'avg_star'],
]

/** Subtracts days and months from a date. */
function before(time: string, days: number, months = 0) {
  // `Date.UTC` carries months below zero into the year before: 2026-01-01 less two months is month
  // -2 of 2026, which gives 2025-11-01. Working in UTC keeps the time zone from shifting the day.
  const [year, month, day] = time.slice(0, 10).split('-').map(Number)
  return new Date(Date.UTC(year!, month! - 1 - months, day! - days)).toISOString().slice(0, 10)
}
/**
 * Adding 6 modulo 7 turns the weekday into the days since Monday: Monday 1 gives 0, Sunday 0 gives
 * 6. 2026-12-22 is a Tuesday, so it goes back one day to 12-21.
 */
const mondayOf = (time: string) => before(time, (new Date(time.slice(0, 10)).getUTCDay() + 6) % 7)

/** A report covers the current period and the two before, as many as fit into a chart. */
const reports = {
  day: { start: (now: string) => before(now, 2), point: (time: string) => time.slice(5, 10) },
  week: { start: (now: string) => before(mondayOf(now), 14), point: (time: string) => mondayOf(time).slice(5) },
  month: { start: (now: string) => before(`${now.slice(0, 7)}-01`, 0, 2), point: (time: string) => time.slice(0, 7) },
}

/** Calculates a figure for each `key`, such as an engineer or a day. */
function figures(orders: Order[], [, measure, how]: Ranking, key: (order: Order) => string | undefined) {
  // Orders without a key or with a measure of 0 are left out of both the sum and the number that a
  // mean divides by.
  const counted = orders.filter(order => key(order) && measure(order))
  return [...groupBy(counted, order => key(order)!)].map(([name, members]): [string, number] => {
    const sum = members.reduce((total, order) => total + measure(order)!, 0)
    // Means are rounded to one decimal: stars of 4, 5 and 5 give 14 / 3, shown as 4.7.
    return [name, how === 'sum' ? sum : Math.round((sum / members.length) * 10) / 10]
  })
}

/** Rankings with trends. */
export function figureHandlers(world: World): Handlers {
  return {
    'api/repair_app/analysis/get_analysis'(query: AnalysisQuery, member): Analysis {
      const ranking = rankings[Number(query.type)]
      const [by, measure, , name, value, trend, point] = ranking
      const { start_time, end_time, date_type, status, is_overrun } = query
      // `zdy`: a period that the user chooses, charted by day. Without its start, the monthly report.
      const report = reports[date_type === 'zdy' ? (start_time ? 'day' : 'month') : date_type]
      const create_time = [start_time ?? report.start(world.now()), end_time ?? world.now().slice(0, 10)]
      const conditions = { create_time, is_overrun: is_overrun ? (1 as const) : undefined }
      const found = search(ordersOf(world, member), conditions, member, world)
      const orders = status ? found.filter(order => order.status === Number(status)) : found

      // The fewest hours rank first.
      const sign = measure === hours ? 1 : -1
      const rows = figures(orders, ranking, order => order[by]).sort(([, a], [, b]) => (a - b) * sign)
      // Nothing sorts the points by date. They take the order of the orders found, reversed, so
      // the chart depends on how `search` sorts.
      const points = figures(orders, ranking, order => report.point(order.create_time)).reverse()
      const own = orders.filter(({ repair_man_id }) => repair_man_id === member.user.id)
      // The constant key puts the member's orders into one group, so there is at most one figure.
      // With no counted orders it is 0.
      const ownFigure = (type: number) => figures(own, rankings[type], () => 'own')[0]?.[1] ?? 0
      // Found by name among the rows, so a rank appears when the ranking is by engineer.
      const index = rows.findIndex(([who]) => who === member.user.name)
      return {
        list: rows.map(([who, figure]) => ({ [name]: who, [value]: figure })),
        [trend]: points.map(([date, figure]) => ({ date, [point]: figure })),
        // Members without a figure have no rank.
        self_data:
          index < 0
            ? undefined
            : {
                self_avatar: member.user.avatar,
                self_name: member.user.name,
                self_rank: index + 1,
                self_repair_num: ownFigure(0),
                self_total_price: ownFigure(1),
                self_xiaolv: ownFigure(2),
                self_score: ownFigure(6),
              },
      }
    },
  }
}
