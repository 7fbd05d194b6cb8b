import { is } from '@/api/flags'
import type { Flag } from '@/api/stored'

/** A row that a picker offers, as its host has it. */
export interface Choice {
  id?: unknown
  is_disabled?: Flag
  /** Rows below it in a tree. */
  children?: Choice[]
}

/** The picker's own copy of a row. */
export type Marked<Row> = Row & {
  show: boolean
  /** How deep it lies in the tree. */
  level: number
  /** Its children are in sight. */
  Lv: boolean
}

const copy = <Row extends Choice>(row: Row, marked: unknown[], level = 0): Marked<Row> => ({
  ...row,
  ...{ show: marked.includes(row.id), level, Lv: false },
})

/** In a flat list, every row may be chosen that is not expressly disabled. */
export const flatRows = <Row extends Choice>(rows: Row[], marked: unknown[]) =>
  rows.map(row => copy({ ...row, is_disabled: is(row.is_disabled, 1) ? 1 : 0 }, marked))

/** The three levels of a tree in one list, each row before its children. */
export const treeRows = <Row extends Choice>(rows: Row[], marked: unknown[], level = 0): Marked<Row>[] =>
  rows.flatMap(row => [
    copy(row, marked, level),
    ...(level < 2 ? treeRows((row.children ?? []) as Row[], marked, level + 1) : []),
  ])

/** The rows of a tree whose parents are all unfolded. */
export function unfolded<Row>(rows: Marked<Row>[]) {
  let folded = Infinity
  return rows.filter(({ level, Lv }) => {
    if (level > folded) return false
    folded = Lv ? Infinity : level
    return true
  })
}

/** What a row is called, under whatever name its host keeps that. */
export const labelOf = (row: object, key: string) => String(Reflect.get(row, key) ?? '')

/** The rows whose label holds the text. */
export function matching<Row extends object>(rows: Row[], key: string, text: string) {
  const wanted = text.toLowerCase()
  return rows.filter(row => labelOf(row, key).toLowerCase().includes(wanted))
}

export const selectable = (row: Choice) => is(row.is_disabled, 0)

/** Marks a row, or takes its mark away; with `radio` no other row keeps one. */
export function toggle<Row>(rows: Marked<Row>[], row: Marked<Row>, radio: boolean) {
  const show = !row.show
  if (radio) for (const other of rows) other.show = false
  row.show = show
}
