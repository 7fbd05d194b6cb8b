import type { Reply } from '@/api/request'
import type { Named } from '@/ui/lists/tree'

export interface Category extends Named {
  name: string
  list_order?: number | string
  children?: Category[]
}

/** The requests for a tree of categories. `parents` are listed from the top down. */
export interface CategoryApi {
  /** The module with the rights `add_cate`, `edit_cate` and `delete_cate`. */
  module: string
  load: () => Promise<Reply<{ list: Category[] }>>
  add: (name: string, parents: Category[]) => Promise<Reply>
  rename: (category: Category, name: string, parents: Category[]) => Promise<Reply>
  remove: (category: Category) => Promise<Reply>
  /** Changes the category's place in the order. Needs no right. */
  sort?: (category: Category, order: string) => Promise<Reply>
}
