/*
 * Checks that deliver sends nothing while it is unknown whether an earlier upload arrived. The
 * server fails each request, and the test looks at the requests made and the state kept on the
 * phone.
 */
import { expect, test, vi } from 'vitest'
import type { AcceptanceRecord, AcceptanceTask } from '@/api/endpoints/xunjian_task'
import { deliver } from './deliver'
import type { KeptRecord, OfflineTask } from './offline'

const record: AcceptanceRecord = {
  task_id: 7,
  status: 0,
  sign_lat: '',
  sign_lng: '',
  sign_address: '',
  object_id: 5,
  object_name: '配电箱',
  object_type: 2,
  is_add_order: 0,
  is_save: 0,
  xunjian_record_id: '0',
  result: [],
}

test('a record that may have arrived waits until the server has said what it holds', async () => {
  const kept: KeptRecord = { record, saved: 1, files: {}, asked: true }
  const phone: OfflineTask = {
    folder: 'acceptance/1-1/7',
    task: { id: 7 } as AcceptanceTask,
    records: new Map([['2-5', kept]]),
  }
  const asked: string[] = []
  vi.stubGlobal('fetch', async (url: string) => {
    // Keeps the last part of the path without its query.
    asked.push(url.split('/').at(-1)!.split('?')[0]!)
    return new Response('{"code":0,"msg":"系统繁忙"}')
  })
  await expect(deliver(phone, kept, { say: () => {}, goesOn: () => true })).rejects.toThrow('系统繁忙')
  // Only the question was sent; no upload followed its failure.
  expect(asked).toEqual(['detail'])
  // The flag has to survive, so that the next attempt asks first again.
  expect(phone.records.get('2-5')).toMatchObject({ asked: true })
})
