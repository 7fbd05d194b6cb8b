import type { SettlementPeriod } from '@/api/endpoints/customer'
import { listOf } from '@/ui/forms/definition'

/** The schedule of settlement reminders. `type`: 0 never, or certain days of each week (1), month (2) or year (3). */
export interface Period {
  type: '0' | '1' | '2' | '3'
  month: string[]
  day: string[]
  week: string[]
}

/** The units of which each type of schedule needs values, and the messages for missing ones. */
const messages = {
  0: {},
  1: { week: '请选择周几' },
  2: { day: '请选择天' },
  3: { month: '请选择月份', day: '请选择天' },
} satisfies Record<Period['type'], Partial<Record<keyof SettlementPeriod, string>>>

export const unitsOf = ({ type }: Period) => Object.keys(messages[type]) as ('month' | 'day' | 'week')[]

export const readPeriod = ({ type, month, day, week }: SettlementPeriod = {}): Period => ({
  type: (['1', '2', '3'] as const).find(kind => kind === String(type)) ?? '0',
  month: listOf(month),
  day: listOf(day),
  week: listOf(week),
})

export const periodError = (period: Period) =>
  unitsOf(period)
    .filter(unit => !period[unit].length)
    .map(unit => (messages[period.type] as Record<string, string>)[unit])[0]

/** Returns a settlement period in the server's format; empty without a reminder. */
export function encodePeriod(period: Period): SettlementPeriod {
  if (period.type === '0') return {}
  const ascending = (numbers: string[]) => [...numbers].sort((a, b) => Number(a) - Number(b)).join(',')
  return {
    type: Number(period.type),
    ...Object.fromEntries(unitsOf(period).map(unit => [unit, ascending(period[unit])])),
  }
}
