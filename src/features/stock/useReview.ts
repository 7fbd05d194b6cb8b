import { computed, reactive, shallowRef, watch } from 'vue'
import { useUnsaved } from '@/ui/forms/unsaved'
import { useRecord } from '@/ui/records/record'
import { endWork, type Work } from '@/ui/work'
import { lineKey, type StockLine } from './lines'
import { loadReview, type Review } from './review'

/** What a document says of itself: as long as it stays so, the reviewer's changes stay too. */
const stateOf = ({ document: { status, is_all_outbound, detail_data }, log }: Review) =>
  JSON.stringify([
    status,
    is_all_outbound,
    log.length,
    ...(detail_data ?? []).map(({ id, num, huaijian_num, serial_nums, store_id, staff_id }) => [
      id,
      num,
      huaijian_num,
      serial_nums,
      store_id,
      staff_id,
    ]),
  ])

interface Held {
  /** What the document said when the lines were made. */
  state: string
  lines: StockLine[]
}

/**
 * A document under review or on its way out, with its lines as the user has them. `start` makes them of those that were
 * loaded.
 */
export function useReview(deed: 'review' | 'issue', id: string, start = (review: Review) => review.lines) {
  const work: Work = [deed, 'stock document', id]
  const record = useRecord(() => loadReview(id))
  const held = shallowRef<Held>({ state: '', lines: [] })
  const lines = computed({
    get: () => held.value.lines,
    set: lines => (held.value = { ...held.value, lines }),
  })

  // What was left from last time counts only as long as the document has not changed.
  watch(
    [() => record.data, () => held.value.state],
    ([review, known]) => {
      if (!review) return
      const state = stateOf(review)
      if (state === known) return
      held.value = { state, lines: start(review) }
      if (known) void endWork(work)
    },
    { flush: 'sync' },
  )
  useUnsaved(work, reactive({ held }), {
    isReady: () => !!record.data,
    fits: ({ held }) => (held as Held).state === stateOf(record.data!),
  })

  return {
    work,
    record,
    lines,
    /** A line that the document no longer has does not come back. */
    change: (line: StockLine) => (lines.value = lines.value.map(one => (lineKey(one) === lineKey(line) ? line : one))),
  }
}
