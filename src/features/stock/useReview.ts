import { computed, reactive, shallowRef } from 'vue'
import { useUnsaved } from '@/ui/forms/unsaved'
import { useRecord } from '@/ui/records/record'
import type { Work } from '@/ui/work'
import { keyOf, lineKey, type StockLine, withCurrentStock } from './lines'
import { loadReview, type Review, savedValues } from './review'

/** The lines that the user has changed, by their keys. */
type Changes = Record<string, { line: StockLine; stamp: string }>

/** The saved values of a line, as text. If they change later, the user's change is dropped. */
const stampOf = ({ document: { status } }: Review, line: StockLine) => JSON.stringify([status, ...savedValues(line)])

/**
 * A document to review or issue, and its lines with the user's changes. A change is dropped if the saved line has
 * changed since. `start` returns the initial lines of a loaded document.
 */
export function useReview(action: 'review' | 'issue', id: string, start = (review: Review) => review.lines) {
  const work: Work = [action, 'stock document', id]
  const record = useRecord(() => loadReview(id))
  const saved = computed(() => (record.data ? start(record.data) : []))
  const changes = shallowRef<Changes>({})

  function withChange(line: StockLine, { [lineKey(line)]: change }: Changes) {
    if (change?.stamp !== stampOf(record.data!, line)) return line
    return keyOf(change.line) === keyOf(line) ? withCurrentStock(change.line, line) : change.line
  }
  const lines = computed(() => saved.value.map(line => withChange(line, changes.value)))

  useUnsaved(work, reactive({ changes }), {
    isReady: () => !!record.data,
    fits: ({ changes = {} }) => saved.value.some(line => withChange(line, changes as Changes) !== line),
  })

  /** Ignores lines that the document no longer has. */
  function change(line: StockLine) {
    const key = lineKey(line)
    const before = saved.value.find(one => lineKey(one) === key)
    if (before) changes.value = { ...changes.value, [key]: { line, stamp: stampOf(record.data!, before) } }
  }

  return { work, record, lines, change }
}
