import { computed, reactive, shallowRef } from 'vue'
import { useUnsaved } from '@/ui/forms/unsaved'
import { useRecord } from '@/ui/records/record'
import type { Work } from '@/ui/work'
import { applyChanges, type LineChanges, type ReviewedLine } from './lineChanges'
import type { StockLine } from './lines'
import { loadReview, type Review, savedValues } from './review'

/** The changes by the saved values of their line, so that they no longer apply once a colleague has edited it. */
type Changes = Record<string, LineChanges>

/**
 * A document to review or issue, and its lines with the user's changes. `start` returns the initial lines of a loaded
 * document, in its order.
 */
export function useReview(action: 'review' | 'issue', id: string, start = (review: Review) => review.lines) {
  const work: Work = [action, 'stock document', id]
  const record = useRecord(() => loadReview(id))
  const changes = shallowRef<Changes>({})

  const keyFor = (line: StockLine) => JSON.stringify([record.data!.document.status, line.id, ...savedValues(line)])
  const lines = computed(() => {
    const { data } = record
    if (!data) return []
    // Keys from the saved lines, since those to issue change with each step of a colleague.
    return start(data).map((line, index) =>
      applyChanges(data.document, line, changes.value[keyFor(data.lines[index]!)]),
    )
  })

  useUnsaved(work, reactive({ changes }), {
    isReady: () => !!record.data,
    fits: ({ changes = {} }) => record.data!.lines.some(line => keyFor(line) in (changes as Changes)),
  })

  function change({ id }: ReviewedLine, lineChanges: LineChanges) {
    const saved = record.data?.lines.find(line => line.id === id)
    if (saved) changes.value = { ...changes.value, [keyFor(saved)]: lineChanges }
  }

  return { work, record, lines, change }
}
