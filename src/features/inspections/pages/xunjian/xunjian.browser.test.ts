import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { type AcceptanceObject, type AcceptanceTask } from '@/api/endpoints/xunjian_task'
import type { FieldDef } from '@/api/fields'
import { type OfflineTask, offlineTask, renew, takeOffline } from '@/features/inspections/offline'
import { mount } from '@/navigation/mount'
import xunjian from './xunjian.vue'

const noise = { id: 1, name: '噪音', fieldName: 'zaoyin', fieldType: 'text', defType: 'self', display: 1 } as FieldDef
const machine: AcceptanceObject = {
  object_type: 3,
  object_id: 5,
  object_name: '中央空调',
  is_xunjian: 0,
  template_data: { operationpoint: [noise] },
}

test('a form that is being filled in stays when a colleague has inspected the same object', async () => {
  const task: AcceptanceTask = { id: 7, status: 1, xunjian_object: [machine, { ...machine, object_id: 6 }] }
  await takeOffline(task)
  const offline = (await offlineTask(7)) as OfflineTask
  mount(xunjian, { task_id: '7', object_type: '3', object_id: '5' })
  const answer = page.getByRole('textbox', { name: '噪音' })
  await userEvent.fill(answer, '62')
  const theirs = { ...machine, is_xunjian: 1, merchant_user_name: '刘志强', xunjian_record_id: 8, xunjian_result: [] }
  await renew(offline, { xunjian_object: [theirs, { ...machine, object_id: 6 }] })
  await new Promise(requestAnimationFrame)
  await expect.element(answer).toHaveValue('62')
  await userEvent.click(page.getByRole('button', { name: '提交' }))
  // The colleague's record is none that this one changes.
  await vi.waitFor(() => expect(offline.records.get('3-5')?.record).toMatchObject({ task_record_id: undefined }))
})
