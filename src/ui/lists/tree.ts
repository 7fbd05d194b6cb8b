import { computed, reactive } from 'vue'
import type { Id } from '@/api/id'

/** What has an id and a name, and maybe more of its kind below it. */
export interface Named {
  id: Id
  name?: string
  children?: Named[]
}

/** The row with this id; when it is no longer among them, one without a name. */
export const rowWith = (id: Named['id'], rows: Named[] = []): Named =>
  rows.find(row => String(row.id) === String(id)) ?? { id }

/** What a chosen row is called on the screen, also one whose name nobody knows. */
export const shownName = ({ id, name }: Named) => name ?? `编号 ${id}`

/** A row of a tree, and the rows that it lies below, from the first level down. */
export interface Place<Row> {
  row: Row
  above: Row[]
}

const below = <Row extends Named>(row: Row) => (row.children ?? []) as Row[]

/** All rows of a tree, each before those below it. */
export const placesOf = <Row extends Named>(rows: Row[], above: Row[] = []): Place<Row>[] =>
  rows.flatMap(row => [{ row, above }, ...placesOf(below(row), [...above, row])])

/** A tree that folds. */
export function useFolding<Row extends Named>(rows: () => Row[]) {
  const open = reactive(new Set<Named['id']>())
  const places = computed(() => placesOf(rows()))
  return {
    places,
    /** What does not lie below a folded row. */
    unfolded: computed(() => places.value.filter(({ above }) => above.every(({ id }) => open.has(id)))),
    isOpen: ({ id }: Row) => open.has(id),
    toggle: ({ id }: Row) => open.delete(id) || open.add(id),
    fold: () => open.clear(),
    /** Unfolds what lies above these rows. */
    reveal(ids: Named['id'][]) {
      for (const { row, above } of places.value) if (ids.includes(row.id)) for (const { id } of above) open.add(id)
    },
  }
}

/** A row that names the one that it lies below. */
export interface Part extends Named {
  parent_id?: Id
}

/** A list whose rows name what they lie below, as a tree. What lies below nothing known stands on the first level. */
export function nestRows<Row extends Part>(rows: Row[]): Row[] {
  const known = new Set(rows.map(({ id }) => String(id)))
  const below = new Map<string, Row[]>()
  for (const row of rows) {
    const parent = String(row.parent_id || '')
    const above = known.has(parent) && parent !== String(row.id) ? parent : ''
    below.set(above, [...(below.get(above) ?? []), row])
  }
  const branch = (row: Row): Row => ({ ...row, children: row.children ?? below.get(String(row.id))?.map(branch) })
  return (below.get('') ?? []).map(branch)
}
