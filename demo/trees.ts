/*
 * Builds numbered category trees and answers requests to list, add, rename and delete their
 * branches. Searches flatten a tree with `everyBranch`, which yields the tree's own objects, not
 * copies. `treeHandlers` changes the caller's `tree` in place, so later searches in it see the
 * change at once. Handlers that change something check the member's right first, then look for the
 * list in which the category stands.
 */
import { may } from './people.ts'
import { type Handlers, Refusal, Success } from './answer.ts'
import { listOf, nextId, same } from './tools.ts'

/** A category with its subcategories. */
export interface Branch {
  id: number
  name: string
  /** 0: offered in forms. */
  is_disabled: 0 | 1
  list_order?: number
  children: Branch[]
}

/** Names with their subcategories; the last level is a list. */
type Names = { [name: string]: Names | string[] }

/** Creates a tree of categories, numbered from top to bottom. */
export function grow(names: Names, next = { id: 1 }): Branch[] {
  // The shared `next` numbers a branch before its children: { A: ['x', 'y'], B: [] } gives A 1, x
  // 2, y 3 and B 4. A list becomes an object of empty lists, on which the recursion ends.
  return Object.entries(names).map(([name, below]) => ({
    id: next.id++,
    name,
    is_disabled: 0,
    children: grow(Array.isArray(below) ? Object.fromEntries(below.map(one => [one, []])) : below, next),
  }))
}

export const everyBranch = (tree: Branch[]): Branch[] => tree.flatMap(one => [one, ...everyBranch(one.children)])

export const branchOf = (tree: Branch[], id: unknown) => everyBranch(tree).find(one => same(one.id, id))

export const idOf = (tree: Branch[], name: string) => everyBranch(tree).find(one => one.name === name)!.id

/** Whether a category is `wanted` or below it. */
export const isWithin = (tree: Branch[], id: unknown, wanted: unknown) => {
  const top = branchOf(tree, wanted)
  // A category counts as within itself; an unknown `wanted` contains nothing.
  return !!top && everyBranch([top]).some(one => same(one.id, id))
}

interface SentCategory {
  name: string
  parent_id?: number | ''
}

/** Endpoints for a tree of categories. Those that are used or have subcategories can't be deleted. */
export function treeHandlers(
  path: string,
  module: string,
  tree: Branch[],
  isUsed: (id: number) => boolean = () => false,
): Handlers {
  // Returns the very list that holds the category, so that `delete` can splice it. It throws if
  // there is none, which is why callers may use `!` on their own search.
  function siblingsOf(id: number): Branch[] {
    const found = [tree, ...everyBranch(tree).map(({ children }) => children)].find(list =>
      list.some(one => same(one.id, id)),
    )
    if (!found) throw new Refusal('该分类不存在或已被删除')
    return found
  }
  function checkName(name: string, siblings: Branch[], self?: Branch) {
    if (!name?.trim()) throw new Refusal('请输入分类名称')
    // Leaving out `self` lets a category be saved under its present name.
    if (siblings.some(one => one !== self && one.name === name.trim()))
      throw new Refusal(`已有名为“${name.trim()}”的分类`)
  }
  const requireRight = (allowed: boolean) => {
    if (!allowed) throw new Refusal('您没有管理分类的权限')
  }

  return {
    [`${path}/index`]: () => ({ list: tree }),
    [`${path}/add_post`]({ name, parent_id }: SentCategory, member) {
      requireRight(may(member, module, 'add_cate'))
      // Without a `parent_id`, the category goes to the top level.
      const above = parent_id ? siblingsOf(parent_id).find(({ id }) => same(id, parent_id))! : undefined
      const siblings = above?.children ?? tree
      checkName(name, siblings)
      // Takes the highest id of the whole tree, since a search by id covers all levels.
      const id = nextId(everyBranch(tree))
      siblings.push({ id, name: name.trim(), is_disabled: 0, children: [] })
      return new Success('添加成功', { id })
    },
    [`${path}/edit_post`]({ id, name }: SentCategory & { id: number }, member) {
      requireRight(may(member, module, 'edit_cate'))
      const siblings = siblingsOf(id)
      const one = siblings.find(other => same(other.id, id))!
      checkName(name, siblings, one)
      one.name = name.trim()
      return new Success('修改成功')
    },
    [`${path}/delete`]({ id, ids = id }: { id?: number; ids?: unknown }, member) {
      requireRight(may(member, module, 'delete_cate'))
      // Goes one by one, so the order counts: if 5 is the only subcategory of 4 and both are
      // unused, '5,4' deletes both, while '4,5' is refused.
      for (const gone of listOf(ids)) {
        const siblings = siblingsOf(Number(gone))
        const index = siblings.findIndex(one => same(one.id, gone))
        if (siblings[index].children.length) throw new Refusal('请先删除下级分类')
        if (isUsed(siblings[index].id)) throw new Refusal('该分类正在使用，不能删除')
        siblings.splice(index, 1)
      }
      return new Success('删除成功')
    },
  }
}
