/*
 * Tests that the form of an acceptance object survives changes a colleague makes while it is open.
 * The first test changes the offline copy of a task under an open form; the second works with a
 * task on the server and switches between two accounts to make the edits overlap. Both then submit
 * the form and check what was recorded.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { login } from '@/api/endpoints/login'
import { type AcceptanceObject, type AcceptanceTask, xunjian_task_detail } from '@/api/endpoints/xunjian_task'
import type { FieldDef } from '@/api/fields'
import { stored } from '@/api/stored'
import { type OfflineTask, offlineTask, saveOfflineTask, updateOfflineTask } from '@/features/inspections/offline'
import { recordOf } from '@/features/inspections/record'
import { answersOf } from '@/features/inspections/result'
import { sendRecord } from '@/features/inspections/uploadRecord'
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

test('an open form is kept when a colleague has inspected the same object', async () => {
  // Object 6 stays uninspected, so the task still has work left once object 5 is done.
  const task: AcceptanceTask = { id: 7, status: 1, xunjian_object: [machine, { ...machine, object_id: 6 }] }
  await saveOfflineTask(task)
  const offline = (await offlineTask(7)) as OfflineTask
  mount(xunjian, { task_id: '7', object_type: '3', object_id: '5' })
  const answer = page.getByRole('textbox', { name: '噪音' })
  await userEvent.fill(answer, '62')
  const theirs = { ...machine, is_xunjian: 1, merchant_user_name: '刘志强', xunjian_record_id: 8, xunjian_result: [] }
  await updateOfflineTask(offline, { xunjian_object: [theirs, { ...machine, object_id: 6 }] })
  // Gives the page a frame to react to the update; otherwise the old value might be checked too
  // early.
  await new Promise(requestAnimationFrame)
  await expect.element(answer).toHaveValue('62')
  await userEvent.click(page.getByRole('button', { name: '提交' }))
  // The new record doesn't edit the colleague's.
  await vi.waitFor(() => expect(offline.records.get('3-5')?.record).toMatchObject({ task_record_id: undefined }))
})

test('editing a record keeps what a colleague has changed meanwhile', async () => {
  // Later requests carry the new token, while the form that is already open stays as it is.
  const signIn = async (username: string) =>
    (stored.user_token = (await login({ username, password: 'demo1234' })).data.token)
  const task = { id: 8 }
  const read = async () => (await xunjian_task_detail(task)).data.xunjian_object![1]!
  await signIn('diaodu')
  const theirs = await read()
  await signIn('wang')
  mount(xunjian, { task_id: '8', object_type: '3', object_id: String(theirs.object_id), action: '修改' })
  await userEvent.fill(page.getByRole('textbox', { name: '备注' }), '已复查')

  await signIn('diaodu')
  const fields = theirs.template_data!.operationpoint!
  // Starts from the earlier answers and changes only the two noise values, so beizhu remains the
  // user's own edit.
  const answers = { ...answersOf(theirs.xunjian_result), zaoyin: '62', 'zaoyin#2': '55' }
  await sendRecord(recordOf({ task_id: 8, object: theirs, fields, answers, is_save: 0 }))
  await signIn('wang')
  // The form was opened before 62 and 55 were stored, so sending all its answers unmerged would
  // undo them.
  await userEvent.click(page.getByRole('button', { name: '提交' }))
  const saved = async () => answersOf((await read()).xunjian_result)
  await vi.waitFor(async () =>
    expect(await saved()).toMatchObject({ beizhu: '已复查', zaoyin: '62', 'zaoyin#2': '55' }),
  )
})
