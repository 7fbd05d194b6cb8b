import type { WarrantyTerm } from '@/api/endpoints/product'

const units: Record<string, string> = { 1: '年', 2: '月' }

/** How long a warranty lasts, in words; nothing without one. */
export const termOf = ({ sanbao_time, sanbao_time_type }: WarrantyTerm) =>
  Number(sanbao_time) ? `${sanbao_time}${units[String(sanbao_time_type)] ?? '日'}` : undefined
