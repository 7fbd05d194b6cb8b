import { computed, reactive, shallowRef } from 'vue'
import { useUnsaved } from '@/ui/forms/unsaved'
import { useRecord } from '@/ui/records/record'
import type { Work } from '@/ui/work'
import { keyOf, lineKey, measured, type StockLine } from './lines'
import { loadReview, type Review, saidOf } from './review'

/** A line as the user has changed it, by its key. */
type Changes = Record<string, { line: StockLine; said: string }>

/** What a line said when it was changed. Once it says something else, the change no longer counts. */
const stampOf = ({ document: { status } }: Review, line: StockLine) => JSON.stringify([status, ...saidOf(line)])

/**
 * A document under review or on its way out, with its lines as the user has them: as they are saved now, and with the
 * user's changes where the document still says what it said then. `start` makes them of those that were loaded.
 */
export function useReview(deed: 'review' | 'issue', id: string, start = (review: Review) => review.lines) {
  const work: Work = [deed, 'stock document', id]
  const record = useRecord(() => loadReview(id))
  const saved = computed(() => (record.data ? start(record.data) : []))
  const changes = shallowRef<Changes>({})

  function withChange(line: StockLine, { [lineKey(line)]: change }: Changes) {
    if (change?.said !== stampOf(record.data!, line)) return line
    return keyOf(change.line) === keyOf(line) ? measured(change.line, line) : change.line
  }
  const lines = computed(() => saved.value.map(line => withChange(line, changes.value)))

  useUnsaved(work, reactive({ changes }), {
    isReady: () => !!record.data,
    fits: ({ changes = {} }) => saved.value.some(line => withChange(line, changes as Changes) !== line),
  })

  /** A line that the document no longer has does not come back. */
  function change(line: StockLine) {
    const key = lineKey(line)
    const before = saved.value.find(one => lineKey(one) === key)
    if (before) changes.value = { ...changes.value, [key]: { line, said: stampOf(record.data!, before) } }
  }

  return { work, record, lines, change }
}
