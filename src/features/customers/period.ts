import type { SettlementPeriod } from '@/api/endpoints/customer'
import { listOf } from '@/ui/forms/definition'

/** The schedule of settlement reminders: never, or certain days of each week, month or year. */
export interface Period {
  type: '0' | '1' | '2' | '3'
  month: string[]
  day: string[]
  week: string[]
}

/** The values that each kind of reminder needs, and the messages for missing ones. */
const parts = {
  0: {},
  1: { week: '请选择周几' },
  2: { day: '请选择天' },
  3: { month: '请选择月份', day: '请选择天' },
} satisfies Record<Period['type'], Partial<Record<keyof SettlementPeriod, string>>>

export const partsOf = ({ type }: Period) => Object.keys(parts[type]) as ('month' | 'day' | 'week')[]

export const readPeriod = ({ type, month, day, week }: SettlementPeriod = {}): Period => ({
  type: (['1', '2', '3'] as const).find(kind => kind === String(type)) ?? '0',
  month: listOf(month),
  day: listOf(day),
  week: listOf(week),
})

export const periodError = (period: Period) =>
  partsOf(period)
    .filter(part => !period[part].length)
    .map(part => (parts[period.type] as Record<string, string>)[part])[0]

/** Returns a settlement period in the server's format; empty without a reminder. */
export function encodePeriod(period: Period): SettlementPeriod {
  if (period.type === '0') return {}
  const ascending = (ids: string[]) => [...ids].sort((one, other) => Number(one) - Number(other)).join(',')
  return {
    type: Number(period.type),
    ...Object.fromEntries(partsOf(period).map(part => [part, ascending(period[part])])),
  }
}
