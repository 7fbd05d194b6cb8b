import { computed, reactive } from 'vue'
import type { Id } from '@/api/id'

/** Anything with an id and a name, maybe with children. */
export interface Named {
  id: Id
  name?: string
  children?: Named[]
}

/** Returns the row with this id; if there is none, a row without a name. */
export const rowWith = (id: Named['id'], rows: Named[] = []): Named =>
  rows.find(row => String(row.id) === String(id)) ?? { id }

/** Returns the text for a chosen row, even if its name is unknown. */
export const shownName = ({ id, name }: Named) => name ?? `编号 ${id}`

/** A row of a tree with its parents, from the top down. */
export interface Place<Row> {
  row: Row
  above: Row[]
}

const below = <Row extends Named>(row: Row) => (row.children ?? []) as Row[]

/** Lists all rows of a tree, parents before children. */
export const placesOf = <Row extends Named>(rows: Row[], above: Row[] = []): Place<Row>[] =>
  rows.flatMap(row => [{ row, above }, ...placesOf(below(row), [...above, row])])

export function useFolding<Row extends Named>(rows: () => Row[]) {
  const open = reactive(new Set<Named['id']>())
  const places = computed(() => placesOf(rows()))
  return {
    places,
    /** The rows whose parents are all unfolded. */
    unfolded: computed(() => places.value.filter(({ above }) => above.every(({ id }) => open.has(id)))),
    isOpen: ({ id }: Row) => open.has(id),
    toggle: ({ id }: Row) => open.delete(id) || open.add(id),
    fold: () => open.clear(),
    /** Unfolds the parents of these rows. */
    reveal(ids: Named['id'][]) {
      for (const { row, above } of places.value) if (ids.includes(row.id)) for (const { id } of above) open.add(id)
    },
  }
}

/** A row with the id of its parent. */
export interface Part extends Named {
  parent_id?: Id
}

/** Turns a list whose rows name their parents into a tree. Rows with an unknown parent go to the top. */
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
