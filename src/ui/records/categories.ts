import type { Reply } from '@/api/request'
import type { Named } from '@/ui/lists/tree'

export interface Category extends Named {
  name: string
  list_order?: number | string
  children?: Category[]
}

/** How a tree of categories is kept. `above` names what a category lies below, from the first level down. */
export interface Upkeep {
  /** The module whose rights `add_cate`, `edit_cate` and `delete_cate` count. */
  module: string
  load: () => Promise<Reply<{ list: Category[] }>>
  add: (name: string, above: Category[]) => Promise<Reply>
  rename: (category: Category, name: string, above: Category[]) => Promise<Reply>
  remove: (category: Category) => Promise<Reply>
  /** Open to all. */
  sort?: (category: Category, order: string) => Promise<Reply>
}
