import type { WarrantyTerm } from '@/api/endpoints/product'
import type { FieldDef } from '@/api/fields'

/** By `sanbao_time_type`; 3 are days. */
const units: Record<string, string> = { 1: '年', 2: '月' }

/** Returns a warranty's length as a text; undefined without one. */
export const warrantyText = ({ sanbao_time, sanbao_time_type }: WarrantyTerm) =>
  Number(sanbao_time) ? `${sanbao_time}${units[String(sanbao_time_type)] ?? '日'}` : undefined

/** Returns the error if a warranty has no unit: it would count as days. */
export const warrantyUnitError = ({ name }: FieldDef, { sanbao_time, sanbao_time_type }: WarrantyTerm) =>
  Number(sanbao_time) && !Number(sanbao_time_type) ? `请选择${name}的单位` : undefined

/** Formats a date like the server: 2026-01-05. */
export const dayOf = (date: Date) => date.toLocaleDateString('sv')

/** Returns the day on which a warranty ends; empty without one. If the last month is too short, it ends in the next. */
export function warrantyEnd(begin: Date, { sanbao_time, sanbao_time_type }: WarrantyTerm): string {
  const length = Number(sanbao_time)
  const unit = Number(sanbao_time_type)
  if (!length || ![1, 2, 3].includes(unit)) return ''
  const [years, months, days] = [1, 2, 3].map(type => (type === unit ? length : 0)) as [number, number, number]
  return dayOf(new Date(begin.getFullYear() + years, begin.getMonth() + months, begin.getDate() + days))
}
