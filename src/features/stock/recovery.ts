import { documentTypes } from '@/api/endpoints/documentTypes'
import type { RecoveryLog } from '@/api/endpoints/spare'
import { count } from './lines'

/** What became of the damaged parts of an order. */
function countsOf({ use_num, recycle_num, reback_num, scrap_num }: RecoveryLog) {
  const [used, recycled, returned, scrapped] = [use_num, recycle_num, reback_num, scrap_num].map(count) as [
    ...[number, number, number, number],
  ]
  return { used, recycled, returned, scrapped }
}

/** How many were never taken back from the customer. */
export function countUnrecycled(log: RecoveryLog) {
  const { used, recycled, scrapped } = countsOf(log)
  return Math.max(0, used - recycled - scrapped)
}

export interface Handling {
  /** The kind of document that it makes. */
  type: 9 | 6 | 10
  name: string
  right: string
  /** How many pieces wait for it. */
  left: (log: RecoveryLog) => number
}

const countReturnable = (log: RecoveryLog) => countsOf(log).recycled - countsOf(log).returned

export const handlings: Handling[] = [
  {
    type: documentTypes.scrap,
    name: '废弃',
    right: 'abandon_huaijian',
    left(log) {
      const { used, returned, scrapped } = countsOf(log)
      return used - returned - scrapped
    },
  },
  { type: documentTypes.giveBack, name: '归还', right: 'return_huaijian', left: countReturnable },
  { type: documentTypes.recovery, name: '回收', right: 'recycle_huaijian', left: countUnrecycled },
]

/** How many can be scrapped of those that were taken back, or of the others. */
export const countScrappable = (log: RecoveryLog, recycled: boolean) =>
  Math.min(recycled ? countReturnable(log) : countUnrecycled(log), handlings[0]!.left(log))
