import dayjs from 'dayjs'
import type { Order } from '@/api/endpoints/order_detail'
import { is } from '@/api/flags'

/** The limit if the order type sets none. */
const MAX_REWORKS = 10

/** Whether a completed order can be reworked, by the rules of its type; undefined until these are loaded. */
export function mayBeReworked({ gdlx, is_rework, rework_order_list, complete_time }: Order) {
  if (!gdlx) return undefined
  const rules = gdlx.order_basics_set
  // A rework order (2) can't be reworked again.
  if (is(is_rework, 2) || !is(rules?.is_open_rework, 1)) return false
  if ((rework_order_list ?? []).length >= (Number(rules.rework_max_num) || MAX_REWORKS)) return false
  const maxDays = Number(rules.rework_max_days)
  // Counts calendar days, whatever the hour.
  const daysPassed = complete_time && dayjs().startOf('day').diff(dayjs(complete_time).startOf('day'), 'day')
  return is(rules.is_open_overdue_rework, 1) || !maxDays || (typeof daysPassed === 'number' && daysPassed <= maxDays)
}
