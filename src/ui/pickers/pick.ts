import { openModal } from '@/platform/modal'
import type { Named } from '@/ui/lists/tree'
import type { PickResult, Source } from './source'

export type { Source }

interface Question<Row extends Named> {
  source: Source<Row>
  chosen: Row[]
  /** The label for choosing none. */
  none?: string
  /** The first search text. */
  text?: string
}

/** Opens a picker. If the user adds a missing row there, it opens again and searches for the new row. */
async function choose<Row extends Named>(
  sheet: Parameters<typeof openModal>[0],
  question: Question<Row>,
): Promise<Row[] | undefined> {
  const result = await openModal<PickResult<Row>>(sheet, { ...question })
  if (!result?.add) return result?.rows
  const { text } = await question.source.add!()
  return choose(sheet, { ...question, chosen: result.rows, text })
}

/** Lets the user choose one row or, with the label `none`, no row: an empty list. Undefined if unchanged. */
export const pickOneOrNone = <Row extends Named>(source: Source<Row>, chosen?: Row, none?: string) =>
  choose(() => import('./singlePopup.vue'), { source, chosen: chosen ? [chosen] : [], none })

/** Lets the user choose one row. Undefined if the choice is unchanged. */
export const pick = async <Row extends Named>(source: Source<Row>, chosen?: Row) =>
  (await pickOneOrNone(source, chosen))?.[0]

/** Lets the user change which rows are chosen. Undefined if they are unchanged. */
export async function pickMany<Row extends Named>(source: Source<Row>, chosen: Row[]) {
  const rows = await choose(() => import('./morePopup.vue'), { source, chosen })
  const isUnchanged = rows?.length === chosen.length && rows.every(({ id }) => chosen.some(row => row.id === id))
  return isUnchanged ? undefined : rows
}
