import type { Analysis, AnalysisQuery } from '@/api/endpoints/home'
import { orderStates } from '@/api/endpoints/orderStates'
import { yuan } from '@/ui/money'

type OwnFigures = NonNullable<Analysis['self_data']>

interface Ranking {
  tab: string
  trendWord: string
  /** The reply's key for the trend, and the key for the value of a day, week or month. */
  trend: [list: string, value: string]
  /** The keys for the name and the value of a row. */
  label: string
  value: string
  /** The key of the user's own figure, if the ranking has one, and its format. */
  ownFigure?: [figure: keyof OwnFigures, format: (figure: number | string) => string]
}

/** The rankings, in the order of their numbers on the server. */
export const rankings: Ranking[] = [
  {
    tab: '订单排行',
    trendWord: '订单',
    trend: ['order_analysis_trend', 'total_order_num'],
    label: 'name',
    value: 'total_repair_num',
    ownFigure: ['self_repair_num', orders => `${orders}单`],
  },
  {
    tab: '营收排行',
    trendWord: '营收',
    trend: ['order_yingshou_trend', 'total_order_price'],
    label: 'repair_man_name',
    value: 'total_price',
    ownFigure: ['self_total_price', yuan],
  },
  {
    tab: '效率排行',
    trendWord: '效率',
    trend: ['order_xiaolv_trend', 'avg_hour'],
    label: 'repair_man',
    value: 'xiaolv',
    ownFigure: ['self_xiaolv', hours => `平均${hours}h`],
  },
  {
    tab: '客户维修排行',
    trendWord: '客户维修',
    trend: ['order_curtomer_trend', 'total_order_num'],
    label: 'custome_name',
    value: 'total_num',
  },
  {
    tab: '客户维修费排行',
    trendWord: '客户维修费',
    trend: ['order_cus_price_trend', 'total_order_price'],
    label: 'custome_name',
    value: 'total_price',
  },
  {
    tab: '维修问题类型排行',
    trendWord: '维修问题类型',
    trend: ['order_gzlx_trend', 'total_order_gzlx'],
    label: 'gzlx_name',
    value: 'gzlx_count',
  },
  {
    tab: '师傅评价排行',
    trendWord: '师傅评价',
    trend: ['order_evaluate_trend', 'avg_star'],
    label: 'repair_man_name',
    value: 'score',
    ownFigure: ['self_score', stars => `${stars}星`],
  },
]

/** Returns the text of one of the user's own figures, which may be missing. */
export const figureOf = (self: OwnFigures, [figure, format]: NonNullable<Ranking['ownFigure']>) =>
  String(self[figure] ?? '') ? format(self[figure]!) : '–'

export const periods = { day: '日报', week: '周报', month: '月报', zdy: '自定义' }

/** The orders that the first ranking can count, with their filters. */
export const orderClasses = [
  { text: '全部订单', query: {} },
  { text: '完成订单', query: { status: orderStates.completed } },
  { text: '进行中订单', query: { status: orderStates.underWay } },
  { text: '超时订单', query: { is_overrun: 1 } },
]

/** The user's choices. */
export interface Choice {
  /** The index of the ranking in `rankings`. */
  curr: number
  date_type: keyof typeof periods
  classIndex: number
  /** The first and the last day of a custom period. */
  range?: string[]
}

export function queryOf({ curr, date_type, classIndex, range: [start_time, end_time] = [] }: Choice): AnalysisQuery {
  return { type: curr, date_type, start_time, end_time, ...(curr === 0 && orderClasses[classIndex]!.query) }
}

type Series = { arr_x: string[]; arr_y: number[] }

/** Converts a list of the reply for a chart. */
export const series = (rows: unknown, label: string, value: string): Series => {
  const list = (Array.isArray(rows) ? rows : []) as Record<string, string | number>[]
  return { arr_x: list.map(row => String(row[label] ?? '')), arr_y: list.map(row => Number(row[value])) }
}
