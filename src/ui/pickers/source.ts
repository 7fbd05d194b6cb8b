import { computed, ref, shallowRef } from 'vue'
import { is } from '@/api/flags'
import type { Reply } from '@/api/request'
import type { Flag } from '@/api/stored'
import { type PagedRows, usePagedList } from '@/ui/lists/pagedList'
import { type Named, type TreeNode, useFolding } from '@/ui/lists/tree'

type Rows<Row> = Promise<Reply<Row[] | { list: Row[] }>>

/** The result of a sheet. With `add`, the user wants to add a row first. */
export interface PickResult<Row> {
  rows: Row[]
  add?: boolean
}

/** The result of the form for a new row: the text to search for it. */
export interface Added {
  text?: string
}

/** The rows to choose from. Rows with `children` make a tree. */
export type Source<Row extends Named = Named> = {
  title: string
  placeholder?: string
  /** The text of a row; by default its `name`. */
  label?: (row: Row) => string
  /** Further text to tell rows apart. */
  note?: (row: Row) => string | undefined
  /** The picture of a person; without one, the first letter of the name is shown. */
  avatar?: (row: Row) => string | undefined
  /** The letter under which a row is listed. Rows must be sorted by it. */
  letter?: (row: Row) => string
  /** Whether a row may be chosen; by default unless `is_disabled` is 1. */
  selectable?: (row: Row) => boolean
  /** Offers to add a missing row: opens its form, and resolves when the user is back. */
  add?: () => Promise<Added>
} & (
  | { all: Row[] | (() => Rows<Row>) }
  /** The server searches. Without a page size, the list ends with an empty page; `Infinity`: all rows come at once. */
  | { page: (page: number, text: string) => Rows<Row>; pageSize?: number }
)

const MAX_UNFOLDED = 10

const isEnabled = (row: Named & { is_disabled?: Flag }) => !is(row.is_disabled, 1)

/** Returns the rows of a source as a sheet shows them. */
export function useSource<Row extends Named>(source: Source<Row>, chosen: Row[], text = '') {
  const { label = ({ name }) => name ?? '', note, selectable = isEnabled } = source
  const keyword = ref(text)

  const isPaged = 'page' in source
  const list = usePagedList<Row[] | { list: Row[] }, Row>({
    fetch: isPaged ? page => source.page(page, keyword.value) : () => allOf(source.all),
    pageSize: isPaged ? source.pageSize : Infinity,
    watch: isPaged ? () => keyword.value : undefined,
    // Chosen rows are visible from the start, and so is a whole tree if it fits on the sheet.
    loaded() {
      const rows = tree.nodes.value.map(({ row }) => row)
      tree.reveal((rows.length <= MAX_UNFOLDED ? rows : chosen).map(({ id }) => id))
    },
  })
  const tree = useFolding(() => list.rows)

  const nodes = computed(() => {
    const text = isPaged ? '' : keyword.value.toLowerCase()
    const isFound = ({ row }: TreeNode<Row>) => `${label(row)} ${note?.(row) ?? ''}`.toLowerCase().includes(text)
    return text ? tree.nodes.value.filter(isFound) : tree.unfolded.value
  })
  const shownList = computed((): PagedRows<TreeNode<Row>> => {
    return { ...list, rows: nodes.value, key: ({ row }) => row.id }
  })
  const rankOf = (row: Row) => tree.nodes.value.findIndex(node => node.row.id === row.id)
  /** Updates a row that was chosen earlier, since its name may have changed. */
  const withCurrentName = (row: Row): Row => ({ ...row, ...tree.nodes.value[rankOf(row)]?.row })

  return {
    source,
    label,
    selectable,
    keyword,
    tree,
    shownList,
    /** Search results are a flat list, with nothing to unfold. */
    isTree: computed(() => (isPaged || !keyword.value) && list.rows.some(({ children }) => children?.length)),
    isListed: ({ id }: Row) => nodes.value.some(({ row }) => row.id === id),
    withCurrentName,
    inOrder: (rows: Row[]) => [...rows].sort((a, b) => rankOf(a) - rankOf(b)).map(withCurrentName),
  }
}

export type Choices<Row extends Named> = ReturnType<typeof useSource<Row>>

/** The marked rows, in the order of the taps; a second tap removes a row. */
export function useMarks<Row extends Named>({ selectable }: Choices<Row>, chosen: Row[], many = true) {
  const marked = shallowRef(chosen)
  function tap(row?: Row) {
    if (!row || !selectable(row)) return
    const others = marked.value.filter(({ id }) => id !== row.id)
    if (others.length < marked.value.length) marked.value = others
    else marked.value = many ? [...others, row] : [row]
  }
  return { marked, tap }
}

const allOf = async <Row>(all: Row[] | (() => Rows<Row>)) =>
  Array.isArray(all) ? { code: 1, msg: '', data: all } : all()
