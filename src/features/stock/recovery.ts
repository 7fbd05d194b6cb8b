import { documentTypes } from '@/api/endpoints/documentTypes'
import type { RecoveryLog } from '@/api/endpoints/spare'
import { count, less } from './lines'

/** What became of the damaged parts of an order. */
const countsOf = (log: RecoveryLog) => ({
  used: count(log.use_num),
  recycled: count(log.recycle_num),
  returned: count(log.reback_num),
  scrapped: count(log.scrap_num),
})

/** How many were never taken back from the customer. */
export function countUnrecycled(log: RecoveryLog) {
  const { used, recycled, scrapped } = countsOf(log)
  return less(used, recycled, scrapped)
}

export interface Handling {
  /** The kind of document that it makes. */
  type: (typeof documentTypes)['scrap' | 'giveBack' | 'recovery']
  name: string
  right: string
  /** How many pieces wait for it. */
  left: (log: RecoveryLog) => number
}

function countReturnable(log: RecoveryLog) {
  const { recycled, returned } = countsOf(log)
  return less(recycled, returned)
}

/** How many are still there, with the customer or with the engineer. */
function countLeft(log: RecoveryLog) {
  const { used, returned, scrapped } = countsOf(log)
  return less(used, returned, scrapped)
}

export const handlings: Handling[] = [
  { type: documentTypes.scrap, name: '废弃', right: 'abandon_huaijian', left: countLeft },
  { type: documentTypes.giveBack, name: '归还', right: 'return_huaijian', left: countReturnable },
  { type: documentTypes.recovery, name: '回收', right: 'recycle_huaijian', left: countUnrecycled },
]

/** How many can be scrapped of those that were taken back, or of the others. */
export const countScrappable = (log: RecoveryLog, recycled: boolean) =>
  Math.min(recycled ? countReturnable(log) : countUnrecycled(log), countLeft(log))
