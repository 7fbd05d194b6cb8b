import { documentTypes } from '@/api/endpoints/documentTypes'
import type { RecoveryLog } from '@/api/endpoints/spare'
import { count, remaining } from './lines'

/** `recycled`: taken back from the customer; `returned`: given back to a store. */
const countsOf = (log: RecoveryLog) => ({
  used: count(log.use_num),
  recycled: count(log.recycle_num),
  returned: count(log.reback_num),
  scrapped: count(log.scrap_num),
})

/** Counts the damaged pieces that can still be taken back, assuming that scrapped ones never were. */
export function countUnrecycled(log: RecoveryLog) {
  const { used, recycled, scrapped } = countsOf(log)
  return remaining(used, recycled, scrapped)
}

/** An action on damaged pieces from an order. */
export interface Handling {
  /** The type of document that it creates. */
  type: (typeof documentTypes)['scrap' | 'giveBack' | 'recovery']
  name: string
  right: string
  /** Counts the pieces that can still be handled like this. */
  left: (log: RecoveryLog) => number
}

function countReturnable(log: RecoveryLog) {
  const { recycled, returned } = countsOf(log)
  return remaining(recycled, returned)
}

/** Counts the damaged pieces that are still with the customer or the engineer. */
function countLeft(log: RecoveryLog) {
  const { used, returned, scrapped } = countsOf(log)
  return remaining(used, returned, scrapped)
}

export const handlings: Handling[] = [
  { type: documentTypes.scrap, name: '废弃', right: 'abandon_huaijian', left: countLeft },
  { type: documentTypes.giveBack, name: '归还', right: 'return_huaijian', left: countReturnable },
  { type: documentTypes.recovery, name: '回收', right: 'recycle_huaijian', left: countUnrecycled },
]

/** Counts the damaged pieces that can be scrapped: those taken back or, without `recycled`, the others. */
export const countScrappable = (log: RecoveryLog, recycled: boolean) =>
  Math.min(recycled ? countReturnable(log) : countUnrecycled(log), countLeft(log))
