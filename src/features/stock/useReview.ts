import { shallowRef, watch } from 'vue'
import { useRecord } from '@/ui/records/record'
import { keyOf, type StockLine } from './lines'
import { loadReview, type Review } from './review'

/** What a document says of itself: as long as it stays so, the reviewer's changes stay too. */
const stateOf = ({ document: { status, is_all_outbound, detail_data }, log }: Review) =>
  JSON.stringify([
    status,
    is_all_outbound,
    log.length,
    ...detail_data.map(({ id, num, huaijian_num, serial_nums, store_id, staff_id }) => [
      id,
      num,
      huaijian_num,
      serial_nums,
      store_id,
      staff_id,
    ]),
  ])

/** A document under review, with its lines as the reviewer has them. `start` makes them of those that were loaded. */
export function useReview(id: string, start = (review: Review) => review.lines) {
  const record = useRecord(() => loadReview(id))
  const lines = shallowRef<StockLine[]>([])
  let known = ''

  watch(
    () => record.data,
    review => {
      if (!review) return
      const state = stateOf(review)
      if (state !== known) lines.value = start(review)
      known = state
    },
    { flush: 'sync' },
  )

  const isSame = (one: StockLine, other: StockLine) => (one.id ? one.id === other.id : keyOf(one) === keyOf(other))
  return {
    record,
    lines,
    change: (line: StockLine) => (lines.value = lines.value.map(one => (isSame(one, line) ? line : one))),
  }
}
