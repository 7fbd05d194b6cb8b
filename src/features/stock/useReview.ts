import { computed, reactive, shallowRef, watch } from 'vue'
import { forgetUnsaved, useUnsaved } from '@/ui/forms/unsaved'
import { usePage } from '@/navigation/stack'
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
  const page = usePage()
  const record = useRecord(() => loadReview(id))
  /** The lines, with what the document said when they were made. */
  const work = shallowRef({ state: '', lines: [] as StockLine[] })
  const lines = computed({
    get: () => work.value.lines,
    set: lines => (work.value = { ...work.value, lines }),
  })

  // What was left from last time counts only as long as the document has not changed.
  watch(
    [() => record.data, () => work.value.state],
    ([review, known]) => {
      if (!review) return
      const state = stateOf(review)
      if (state === known) return
      work.value = { state, lines: start(review) }
      forgetUnsaved(page)
    },
    { flush: 'sync' },
  )
  useUnsaved(reactive({ work }), { isReady: () => !!record.data })

  const isSame = (one: StockLine, other: StockLine) => (one.id ? one.id === other.id : keyOf(one) === keyOf(other))
  return {
    record,
    lines,
    change: (line: StockLine) => (lines.value = lines.value.map(one => (isSame(one, line) ? line : one))),
  }
}
