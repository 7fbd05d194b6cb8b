import { objectTypes } from '@/api/endpoints/objectTypes'
import type { AcceptanceObject } from '@/api/endpoints/xunjian_task'
import { is } from '@/api/flags'

/** An object of a task with the objects below it. */
export interface ObjectNode extends AcceptanceObject {
  children?: ObjectNode[]
  /** Set until the record of this object is uploaded. */
  unsent?: '待上传' | '上传失败'
  /** Why the server refused it. */
  error?: string
}

/** Objects of different types may have the same id. */
export const keyOf = ({ object_type, object_id }: Pick<AcceptanceObject, 'object_type' | 'object_id'>) =>
  `${object_type}-${object_id}`

/** Objects that have lost their template can't be inspected. */
export const hasChecks = ({ template_data }: AcceptanceObject) => !!template_data?.operationpoint?.length

/** Counts the inspected objects, and returns those still to inspect, in the order of the task. */
export function progressOf(objects?: AcceptanceObject[]) {
  const counted = (objects ?? []).filter(object => !is(object.only_parent, 1))
  const uninspected = counted.filter(object => !is(object.is_xunjian, 1))
  return { total: counted.length, done: counted.length - uninspected.length, waiting: uninspected.filter(hasChecks) }
}

/** Whether there is work left, even if only unfinished records. */
export const isUnfinished = (objects?: AcceptanceObject[]) =>
  progressOf(objects).waiting.length > 0 || !!objects?.some(({ is_save }) => is(is_save, 1))

/**
 * Puts parts below their machine, departments and machines below their customer, and all of these below the point that
 * lists them. If nothing belongs together, the server's order stays.
 */
export function treeOf(listed?: AcceptanceObject[]): ObjectNode[] {
  const objects = listed ?? []
  const all: ObjectNode[] = objects.map(object => ({ ...object }))
  const ofType = (type: keyof typeof objectTypes) => all.filter(({ object_type }) => is(object_type, objectTypes[type]))
  const ownId = ({ object_id }: ObjectNode) => [String(object_id)]

  const machines = nest(ofType('machine'), ofType('part'), ownId, ({ equip_id }) => String(equip_id))
  const customers = nest(ofType('customer'), [...ofType('department'), ...machines], ownId, ({ customer_id }) =>
    String(customer_id),
  )
  const tree = nest(ofType('point'), customers, listedAt, keyOf, true)
  return tree.length === objects.length ? objects : sortNodes(tree)
}

const listedAt = ({ customer_ids, depart_ids, equip_ids }: ObjectNode) =>
  [customer_ids, depart_ids, equip_ids].flatMap((list, index) => (list || []).map(({ id }) => `${index + 1}-${id}`))

/**
 * Puts each child below the first parent with its key. Returns the parents, then the children without one. Also sets
 * whether a parent is finished together with its children (`is_all_xunjian`) and, with `deep`, with those below them.
 */
function nest(
  parents: ObjectNode[],
  children: ObjectNode[],
  keysOfParent: (parent: ObjectNode) => string[],
  keyOfChild: (child: ObjectNode) => string,
  deep = false,
) {
  const parentByKey = new Map<string, ObjectNode>()
  for (const parent of parents)
    for (const key of keysOfParent(parent)) if (!parentByKey.has(key)) parentByKey.set(key, parent)
  const withoutParent = children.filter(child => {
    const parent = parentByKey.get(keyOfChild(child))
    if (parent) (parent.children ??= []).push(child)
    return !parent
  })
  for (const parent of parents) {
    const isIncomplete =
      (is(parent.only_parent, 0) && is(parent.is_xunjian, 0)) || parent.children?.some(hasWorkLeft(deep))
    parent.is_all_xunjian = isIncomplete ? 0 : 1
  }
  return [...parents, ...withoutParent]
}

/** Whether an object is not inspected yet. For one that only groups others, and with `deep`, those below it count. */
const hasWorkLeft = (deep: boolean) => (child: ObjectNode) => {
  const isGroup = is(child.only_parent, 1)
  return (!isGroup && is(child.is_xunjian, 0)) || ((isGroup || deep) && is(child.is_all_xunjian, 0))
}

function sortNodes(nodes: ObjectNode[]): ObjectNode[] {
  for (const node of nodes) if (node.children) node.children = sortNodes(node.children)
  return [...nodes].sort((one, other) => Number(one.xh || 0) - Number(other.xh || 0))
}
