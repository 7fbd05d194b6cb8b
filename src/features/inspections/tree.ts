import { objectTypes } from '@/api/endpoints/objectTypes'
import type { AcceptanceObject } from '@/api/endpoints/xunjian_task'
import { is } from '@/api/flags'

/** An object of a task with what lies below it. */
export interface ObjectNode extends AcceptanceObject {
  children?: ObjectNode[]
  /** Set while the record of this object still lies on the phone. */
  unsent?: '待上传' | '上传失败'
  /** Why the server did not take it. */
  fault?: string
}

/** The same id may stand for objects of two types. */
export const keyOf = ({ object_type, object_id }: Pick<AcceptanceObject, 'object_type' | 'object_id'>) =>
  `${object_type}-${object_id}`

/** What has lost its template cannot be inspected any more. */
export const hasChecks = ({ template_data }: AcceptanceObject) => !!template_data?.operationpoint?.length

/** How much of a task is done, and which objects wait, in the order in which an ordered task takes them. */
export function progressOf(objects?: AcceptanceObject[]) {
  const counted = (objects ?? []).filter(object => !is(object.only_parent, 1))
  const open = counted.filter(object => !is(object.is_xunjian, 1))
  return { total: counted.length, done: counted.length - open.length, waiting: open.filter(hasChecks) }
}

/** Whether there is work left, if only drafts to be finished. */
export const isUnfinished = (objects?: AcceptanceObject[]) =>
  progressOf(objects).waiting.length > 0 || !!objects?.some(({ is_save }) => is(is_save, 1))

/**
 * Parts below their machine, departments and items below their customer, all of these below the point that lists
 * them. A task in which nothing belongs to anything keeps the server's order.
 */
export function treeOf(listed?: AcceptanceObject[]): ObjectNode[] {
  const objects = listed ?? []
  const all: ObjectNode[] = objects.map(object => ({ ...object }))
  const of = (type: keyof typeof objectTypes) => all.filter(({ object_type }) => is(object_type, objectTypes[type]))
  const own = ({ object_id }: ObjectNode) => [String(object_id)]

  const items = nest(of('machine'), of('part'), own, ({ equip_id }) => String(equip_id))
  const customers = nest(of('customer'), [...of('department'), ...items], own, ({ customer_id }) => String(customer_id))
  const tree = nest(of('point'), customers, listedAt, keyOf, true)
  return tree.length === objects.length ? objects : sortNodes(tree)
}

const listedAt = ({ customer_ids, depart_ids, equip_ids }: ObjectNode) =>
  [customer_ids, depart_ids, equip_ids].flatMap((list, index) => (list || []).map(({ id }) => `${index + 1}-${id}`))

/** Puts each object below the first parent that claims its name. Gives the parents, then those that nobody claimed. */
function nest(
  parents: ObjectNode[],
  others: ObjectNode[],
  claims: (parent: ObjectNode) => string[],
  nameOf: (child: ObjectNode) => string,
  deep = false,
) {
  const owners = new Map<string, ObjectNode>()
  for (const parent of parents) for (const name of claims(parent)) if (!owners.has(name)) owners.set(name, parent)
  const free = others.filter(child => {
    const owner = owners.get(nameOf(child))
    if (owner) (owner.children ??= []).push(child)
    return !owner
  })
  for (const parent of parents) {
    const open = (is(parent.only_parent, 0) && is(parent.is_xunjian, 0)) || parent.children?.some(isOpen(deep))
    parent.is_all_xunjian = open ? 0 : 1
  }
  return [...parents, ...free]
}

/** What only groups others is never inspected: what lies below it counts. */
const isOpen = (deep: boolean) => (child: ObjectNode) => {
  const groups = is(child.only_parent, 1)
  return (!groups && is(child.is_xunjian, 0)) || ((groups || deep) && is(child.is_all_xunjian, 0))
}

function sortNodes(nodes: ObjectNode[]): ObjectNode[] {
  for (const node of nodes) if (node.children) node.children = sortNodes(node.children)
  return [...nodes].sort((one, other) => Number(one.xh || 0) - Number(other.xh || 0))
}
