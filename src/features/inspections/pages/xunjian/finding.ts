import { scanTarget } from '@/features/home/scan'
import { matchOf, type ObjectAction, outOfTurn } from '@/features/inspections/objects'
import type { ObjectNode } from '@/features/inspections/tree'
import type { AcceptanceTask } from '@/api/endpoints/xunjian_task'
import { open } from '@/navigation/stack'
import { readTag } from '@/platform/nfc'
import { showToast } from '@/ui/toast'

/** Finds the object for a scanned code. This needs the server. */
export async function findByCode(objects: ObjectNode[]) {
  const target = await scanTarget()
  const match = target && matchOf(target, objects)
  if (typeof match !== 'string') return match
  showToast(match)
}

/** Finds the object for a scanned tag. This also works offline. */
export async function findByTag(objects: ObjectNode[]) {
  const id = await readTag()
  const object = objects.find(({ nfc_id }) => nfc_id && nfc_id === id)
  if (id && !object) showToast('当前验收任务没有匹配到该对象！')
  return object
}

/** Opens an object, unless another one is next in an ordered task. Records can be edited at any time. */
export function openObject(task: AcceptanceTask, object: ObjectNode, action?: ObjectAction) {
  const { object_type, object_id } = object
  const error = action !== '修改' && outOfTurn(object, task)
  if (error) showToast(error)
  else void open('pages/xunjian/xunjian', { task_id: task.id, object_type, object_id, action })
}
