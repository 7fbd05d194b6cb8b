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
export interface TreeNode<Row> {
  row: Row
  parents: Row[]
}

/** Lists all rows of a tree, parents before children. */
export const nodesOf = <Row extends Named>(rows: Row[], parents: Row[] = []): TreeNode<Row>[] =>
  rows.flatMap(row => [{ row, parents }, ...nodesOf((row.children ?? []) as Row[], [...parents, row])])

export function useFolding<Row extends Named>(rows: () => Row[]) {
  const open = reactive(new Set<Named['id']>())
  const nodes = computed(() => nodesOf(rows()))
  return {
    nodes,
    /** The rows whose parents are all unfolded. */
    unfolded: computed(() => nodes.value.filter(({ parents }) => parents.every(({ id }) => open.has(id)))),
    isOpen: ({ id }: Row) => open.has(id),
    toggle: ({ id }: Row) => open.delete(id) || open.add(id),
    foldAll: () => open.clear(),
    /** Unfolds the parents of these rows. */
    reveal(ids: Named['id'][]) {
      for (const { row, parents } of nodes.value) if (ids.includes(row.id)) for (const { id } of parents) open.add(id)
    },
  }
}

/** A row with the id of its parent. */
export interface ChildRow extends Named {
  parent_id?: Id
}

/** Turns a list whose rows name their parents into a tree. Rows with an unknown parent are on the first level. */
export function nestRows<Row extends ChildRow>(rows: Row[]): Row[] {
  const ids = new Set(rows.map(({ id }) => String(id)))
  const childrenOf = new Map<string, Row[]>()
  for (const row of rows) {
    const id = String(row.parent_id || '')
    const parent = ids.has(id) && id !== String(row.id) ? id : ''
    childrenOf.set(parent, [...(childrenOf.get(parent) ?? []), row])
  }
  const nest = (row: Row): Row => ({ ...row, children: row.children ?? childrenOf.get(String(row.id))?.map(nest) })
  return (childrenOf.get('') ?? []).map(nest)
}
