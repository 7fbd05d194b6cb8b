import type { CodeTarget } from '@/api/endpoints/home'
import { objectTypes } from '@/api/endpoints/objectTypes'
import type { AcceptanceTask } from '@/api/endpoints/xunjian_task'
import { is } from '@/api/flags'
import { can } from '@/api/rights'
import { hasChecks, keyOf, type ObjectNode, progressOf } from './tree'

/** The types of objects that can be inspected. */
export const typeNames: Record<string, string | undefined> = {
  [objectTypes.customer]: '客户',
  [objectTypes.department]: '部门',
  [objectTypes.machine]: '维修项目',
  [objectTypes.point]: '点位',
  [objectTypes.part]: '部件',
}

/** Returns the state of an object. `whole`: includes the objects below it. */
export function stateOf(object: ObjectNode, whole = false) {
  if (object.error) return '上传失败'
  // An unfinished record has to be submitted, whether it is uploaded or not.
  if (is(object.is_save, 1)) return '已保存'
  if (object.unsent) return object.unsent
  return is(whole ? object.is_all_xunjian : object.is_xunjian, 1) ? '已验收' : '未验收'
}

export type ObjectAction = '验收' | '查看' | '修改'

/** Returns what the user can do with an object. He can always edit records that are not uploaded yet. */
export function objectActions(object: ObjectNode, task: AcceptanceTask): ObjectAction[] {
  if (is(object.only_parent, 1)) return []
  if (is(object.is_save, 1)) return ['验收']
  if (is(object.is_xunjian, 1)) {
    // Records can't change during the task's review (1) or after its approval (2).
    const isLocked = is(task.shenhe_status, 1) || is(task.shenhe_status, 2)
    return object.unsent || (!isLocked && can('xunjian', 'edit_xj_task')) ? ['修改', '查看'] : ['查看']
  }
  return isOpen(task) && !is(task.only_scan, 1) ? ['验收'] : []
}

/** Whether a task can still be worked on: it is neither finished nor suspended. */
export const isOpen = ({ status }: Pick<AcceptanceTask, 'status'>) => !is(status, 2) && !is(status, 4)

/** Returns the message if it's too early for a task. Tasks without a readable time can start at once. */
export function tooEarly({ xunjian_time }: Pick<AcceptanceTask, 'xunjian_time'>, now = new Date()) {
  const [year, month, day, ...time] = (xunjian_time?.match(/\d+/g) ?? []).map(Number)
  const start = day && new Date(year!, month! - 1, day, ...time)
  return start && now < start ? '还未到达验收时间！' : undefined
}

/** Returns the message if the task has a fixed order (`is_order` 2) and another object is next. */
export function outOfTurn(object: ObjectNode, task: AcceptanceTask) {
  if (is(object.is_xunjian, 1) || !hasChecks(object) || !is(task.is_order, 2)) return undefined
  const [next] = progressOf(task.xunjian_object).waiting
  return next && keyOf(next) !== keyOf(object) ? '该验收任务要求有序验收，请按验收对象的顺序进行验收！' : undefined
}

const typesByCode: Partial<Record<CodeTarget['type'], number>> = {
  custome: objectTypes.customer,
  depart: objectTypes.department,
  equipment: objectTypes.machine,
  xj_location: objectTypes.point,
  equip_part: objectTypes.part,
}

/** Returns the object for a scanned code, or why there is none. */
export function matchOf({ type, id, depart_id }: CodeTarget, objects: ObjectNode[]): ObjectNode | string {
  const object_type = typesByCode[type]
  if (!object_type) return '没有匹配到该对象！'
  const key = keyOf({ object_type, object_id: type === 'depart' ? depart_id! : id })
  return objects.find(object => keyOf(object) === key) ?? `当前验收任务没有匹配到该${typeNames[object_type]}！`
}
