/*
 * Runs `uploadRecord` against a fake `fetch`, mainly for the case that nobody knows whether an
 * earlier attempt arrived. `serve` sets the answers and lists the requests, which shows whether a
 * record was looked up, added or edited. The tests build their own offline task with one record,
 * and its `unconfirmed` flag means that the server may already have it.
 */
import { expect, test, vi } from 'vitest'
import type { AcceptanceRecord, AcceptanceTask } from '@/api/endpoints/xunjian_task'
import { ConnectionLost, uploadRecord } from './uploadRecord'
import { stored, type User } from '@/api/stored'
import type { KeptRecord, OfflineTask } from './offline'

vi.mock('@/platform/fileStore', () => ({ saveValues: async () => {} }))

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

/**
 * The key of the map must fit the record as in `keyOf`: type 2 and id 5 give '2-5'.
 */
const makeOffline = (kept: KeptRecord): OfflineTask => ({
  folder: 'acceptance/1-1/7',
  task: { id: 7 } as AcceptanceTask,
  records: new Map([['2-5', kept]]),
  forms: 0,
})
const control = { setState: () => {}, mayContinue: () => true }

/** Sets the server's answers by the last part of a path. Returns the list of requests. */
function serve(answers: Record<string, () => Response>) {
  // A path ending in `/detail?id=7` is listed as `detail`. A request without an entry in `answers`
  // rejects with a TypeError, as a real `fetch` does without a network, so give an entry to each
  // request you expect.
  const asked: string[] = []
  vi.stubGlobal('fetch', async (url: string) => {
    const name = url.split('/').at(-1)!.split('?')[0]!
    asked.push(name)
    return answers[name]!()
  })
  return asked
}

test('a record that may have arrived is not resent if the server cannot be asked', async () => {
  const kept: KeptRecord = { record, saved: 1, files: {}, unconfirmed: true }
  const offline = makeOffline(kept)
  const asked = serve({ detail: () => new Response('{"code":0,"msg":"系统繁忙"}') })
  await expect(uploadRecord(offline, kept, control)).rejects.toThrow('系统繁忙')
  // The lookup was the only request, so nothing was sent a second time.
  expect(asked).toEqual(['detail'])
  expect(offline.records.get('2-5')).toMatchObject({ unconfirmed: true })
})

const broken = () => new Response('', { status: 502 })
const holding = (is_xunjian: 0 | 1) => () =>
  Response.json({ code: 1, data: { xunjian_object: [{ object_type: 2, object_id: 5, is_xunjian }] } })

test('after a server error, an upload has failed only if the server does not have the record', async () => {
  const send = (detail: () => Response) => {
    const kept: KeptRecord = { record, saved: 1, files: {} }
    const offline = makeOffline(kept)
    serve({ add_xj_record: broken, detail })
    return { offline, sent: uploadRecord(offline, kept, control) }
  }
  // The upload itself got a 502, but the server lists the object as inspected, so it counts as a
  // success.
  expect(await send(holding(1)).sent).toBe(true)
  // Each `send` replaces the global `fetch`, so this upload has to end before the next one starts.
  const missing = send(holding(0))
  await expect(missing.sent).rejects.toThrow('上传失败：服务器异常')
  const unknown = send(broken)
  // With the lookup broken too, the outcome stays open. `upload` tries again after a
  // `ConnectionLost`, but keeps other errors with the record and stops sending it.
  await expect(unknown.sent).rejects.toThrow(ConnectionLost)
  // It may still be saved, so the next attempt asks the server first.
  for (const { offline } of [missing, unknown]) expect(offline.records.get('2-5')).toMatchObject({ unconfirmed: true })
})

test('an upload edits only a record of the same user, not that of a faster colleague', async () => {
  stored.user = { name: '王海波' } as User
  // Returns the last request, which is the one that saves. The server's answer 漏油 differs from the
  // empty record, so the upload can't be taken as already done.
  const send = async (merchant_user_name: string) => {
    const kept: KeptRecord = { record, saved: 1, files: {}, unconfirmed: true }
    const object = {
      object_type: 2,
      object_id: 5,
      is_xunjian: 1,
      merchant_user_name,
      xunjian_record_id: 8,
      xunjian_result: [{ fieldName: 'a', answer: '漏油' }],
    }
    const good = () => Response.json({ code: 1 })
    const asked = serve({
      add_xj_record: good,
      edit_xj_record: good,
      detail: () => Response.json({ code: 1, data: { xunjian_object: [object] } }),
    })
    await uploadRecord(makeOffline(kept), kept, control)
    return asked.at(-1)
  }
  expect(await send('王海波')).toBe('edit_xj_record')
  expect(await send('刘志强')).toBe('add_xj_record')
})
