/*
 * Runs the app's real code for offline inspections against the demo server, with storage, file
 * uploads and HTTP replaced by mocks. A test saves a task and its records to the `kept` map,
 * starts `upload` and then compares three places: the server's records, the requests in
 * `network.sent` and what is left on the phone. Tests replace `network.answer` or `network.store`
 * to lose a reply, refuse a photo or act in the middle of an upload. `beforeEach` resets demo,
 * storage and network, so these replacements last for one test.
 */
import { objectTypes } from '../../src/api/endpoints/objectTypes.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import { acceptanceTasks } from './acceptance.ts'
import { acceptanceRecords } from './acceptanceRecords.ts'
import { createDemo, type DemoReply } from '../server.ts'
import { type AcceptanceObject, xunjian_task_detail } from '@/api/endpoints/xunjian_task'
import type { Answers } from '@/api/fields'
import { RequestError } from '@/api/request'
import { stored } from '@/api/stored'
import { sendRecord } from '@/features/inspections/uploadRecord'
import { keepRecord, offlineTask, recordName, saveOfflineTask, unsentOf } from '@/features/inspections/offline'
import { recordOf } from '@/features/inspections/record'
import { keyOf } from '@/features/inspections/tree'
import { type Run, upload, WAITING } from '@/features/inspections/upload'

/**
 * `vi.mock` is moved above the imports, so the state its factories use has to be created by
 * `vi.hoisted`. Plain constants wouldn't exist yet.
 */
const { kept, network } = vi.hoisted(() => ({
  kept: new Map<string, unknown>(),
  network: {
    /** Can change a reply of the server, or lose it. */
    answer: async (_path: string, reply: unknown) => reply,
    store: async (name: string) => `https://files/${name}`,
    sent: [] as string[],
  },
}))
vi.mock('@/platform/fileStore', () => ({
  // Cloning imitates real storage: changing an object after it was saved, or after it was read,
  // doesn't change the stored copy.
  saveValue: async (name: string, value: unknown) => void kept.set(name, structuredClone(value)),
  saveValues: async (values: [string, unknown][]) =>
    values.forEach(([name, value]) => kept.set(name, structuredClone(value))),
  readValue: async (name: string) => structuredClone(kept.get(name)),
  readValues: async (folder: string, isWanted: (name: string) => boolean) =>
    structuredClone(new Map([...kept].filter(([name]) => name.startsWith(`${folder}/`) && isWanted(name)))),
  readFile: async (name: string) => kept.get(name),
  listNames: async (folder: string) => [...kept.keys()].filter(name => name.startsWith(`${folder}/`)),
  deleteSaved: async (...names: string[]) => names.forEach(name => kept.delete(name)),
}))
vi.mock('@/ui/media/uploadFile', () => ({
  uploadFile: (_kind: string, _file: File, { key }: { key: string }) => network.store(key),
}))
vi.mock('@/platform/http', () => ({
  TIMEOUT: 1000,
  async send(url: string, { headers, body }: { headers: Record<string, string>; body?: string }) {
    const { pathname, searchParams } = new URL(url)
    // A request with a body has its parameters there as JSON; one without has them in the query.
    const params = body ? JSON.parse(body) : Object.fromEntries(searchParams)
    // The paths of the demo have no leading slash. `demo` is looked up at each request, so the one
    // made by `beforeEach` is used.
    const reply = demo.answer({ path: pathname.slice(1), params, token: headers['XX-Token']! })
    // Noted once the server has accepted the request and before `network.answer` can lose the
    // reply. A lost reply therefore still counts as sent, and a refused request doesn't.
    if (reply.code === 1) network.sent.push(pathname.split('/').at(-1)!)
    const received = await network.answer(pathname, reply)
    return { status: 200, text: async () => JSON.stringify(received) }
  },
}))

let demo = createDemo()
const login = (username: string) => {
  const { data } = demo.answer({
    path: 'api/repair_app/login/login',
    params: { username, password: 'demo1234' },
    token: '',
  }) as DemoReply & { data: { token: string; user: never } }
  // The app's requests take token and user from `stored`, so another login switches who sends and
  // whose offline tasks are found.
  stored.user_token = data.token
  stored.user = data.user
}

/**
 * Throws the kind of error that `fetch` gives when the connection fails, not a refusal by the
 * server.
 */
const loseReply = () => {
  throw new TypeError('Failed to fetch')
}
const answers: Answers = { yunxing: '1', louyou: '无', waiguan: '良好', tongdao: '1', zhaoming: '1', zongjie: '1' }

const TASK = 3
/** Saves a task offline and inspects `count` objects, each with a photo. */
async function inspectOffline(count: number) {
  const { data } = await xunjian_task_detail({ id: TASK })
  await saveOfflineTask(data)
  // Read back from storage, so the tests work with the task as the app would find it offline.
  const phone = (await offlineTask(TASK))!
  const objects = data.xunjian_object!.filter(({ object_type }) => object_type === objectTypes.machine).slice(0, count)
  for (const object of objects) await save(object)
  return { phone, objects }
}

async function save(object: AcceptanceObject, more: Answers = {}) {
  // The name starts with that of the record, which places the photo in the task's folder. The
  // random part keeps a second photo of the same object from replacing the first.
  const name = `${recordName(TASK, keyOf(object))}.${Math.random()}.jpg`
  kept.set(name, new File(['photo'], 'photo.jpg', { type: 'image/jpeg' }))
  // `more` comes last, so a test can change single answers, such as `zongjie`.
  const all = { ...answers, xianchang: [{ url: name, uuid: '1' }], ...more }
  await keepRecord(
    (await offlineTask(TASK))!,
    recordOf({ task_id: TASK, object, fields: object.template_data!.operationpoint!, answers: all, is_save: 0 }),
  )
}

const savedRecords = () => acceptanceRecords(demo.world).filter(({ task_id }) => task_id === TASK)
const inspectors = () => savedRecords().map(({ merchant_user_name }) => merchant_user_name)
/**
 * Only the last part of each name. `task` is the saved task itself; anything else is a record or a
 * photo still waiting.
 */
const onPhone = () => [...kept.keys()].map(name => name.split('/').at(-1)!)

beforeEach(() => {
  demo = createDemo()
  kept.clear()
  login('wang')
  Object.assign(network, {
    sent: [],
    store: async (name: string) => `https://files/${name}`,
    answer: async (_: string, reply: unknown) => reply,
  })
})

test('offline records are uploaded once, with their files, and removed from the phone', async () => {
  const { phone, objects } = await inspectOffline(3)
  await upload(phone).ended
  expect(
    savedRecords()
      .map(({ object_id }) => object_id)
      .sort(),
  ).toEqual(objects.map(({ object_id }) => object_id).sort())
  expect(JSON.stringify(savedRecords()[0]!.result)).toContain('https://files/3-')
  // Records and photos are gone after the upload, but the task stays for further work.
  expect(onPhone()).toEqual(['task'])
  expect(phone.task.xunjian_object!.filter(({ is_xunjian }) => is_xunjian)).toHaveLength(3)
})

test('a record is not sent again if the reply was lost', async () => {
  const { phone } = await inspectOffline(1)
  // Loses only the first reply to `add_xj_record`. The normal answer is restored before the error,
  // so that later requests get through. By then the server has already stored the record.
  network.answer = async (path, reply) => {
    if (!path.endsWith('add_xj_record')) return reply
    network.answer = async (_, reply) => reply
    return loseReply()
  }
  const run = upload(phone)
  // After a lost reply the record has to wait instead of failing. The test polls for this state,
  // since it passes before the run ends.
  await vi.waitFor(() => expect([...run.states.values()]).toEqual([WAITING]))
  await run.ended
  expect(network.sent.filter(path => path === 'add_xj_record')).toHaveLength(1)
  expect(savedRecords()).toHaveLength(1)
  expect(onPhone()).toEqual(['task'])
})

test('a new upload does not resend a record that the previous one is still sending', async () => {
  const { phone } = await inspectOffline(1)
  network.answer = async (path, reply) => {
    // Runs while the first upload still waits for its reply, though the server already has the
    // record. `!second` keeps the second upload's own requests from starting a third.
    if (path.endsWith('add_xj_record') && !second) {
      first.stop()
      second = upload(phone)
    }
    return reply
  }
  let second: Run | undefined
  const first = upload(phone)
  await first.ended
  await second!.ended
  // The common ending covers both adding and editing, so a repeated change would be noticed as
  // well.
  expect(network.sent.filter(path => path.endsWith('_xj_record'))).toEqual(['add_xj_record'])
  expect([...second!.states.values()]).toEqual(['上传成功'])
})

test('a record changed during its upload arrives in its latest version', async () => {
  const { phone, objects } = await inspectOffline(1)
  network.answer = async (path, reply) => {
    if (path.endsWith('add_xj_record')) {
      network.answer = async (_, reply) => reply
      // Saves a newer version after the server has taken the old one, but before the phone knows.
      // When the reply arrives, the upload must not delete the newer version as sent.
      await save(objects[0]!, { zongjie: '2' })
    }
    return reply
  }
  await upload(phone).ended
  expect(savedRecords().map(({ status }) => status)).toEqual([1])
  // The second upload edits the first: companies may keep two added records.
  expect(network.sent.filter(path => path.endsWith('_xj_record'))).toEqual(['add_xj_record', 'edit_xj_record'])
  expect(onPhone()).toEqual(['task'])
})

test('a refused photo keeps only its own record on the phone, with the reason', async () => {
  const { phone, objects } = await inspectOffline(3)
  const refused = keyOf(objects[1]!)
  network.store = async name => {
    // The photo's name begins with the key of its object, so only the second of the three uploads
    // fails.
    if (name.startsWith(`${refused}.`)) throw new RequestError('文件过大', '', 413)
    return `https://files/${name}`
  }
  const run = upload(phone)
  await run.ended
  expect(run.states.get(refused)).toBe('上传图片、视频、附件失败：文件过大')
  expect(savedRecords()).toHaveLength(2)
  expect(unsentOf(phone).map(({ error }) => error)).toEqual(['上传图片、视频、附件失败：文件过大'])
  // What remains is the task, the refused record and its photo.
  expect(onPhone()).toHaveLength(3)
})

test('a task finished by a colleague refuses a new record, then accepts it as a change', async () => {
  const { phone, objects } = await inspectOffline(1)
  const [object] = objects as [AcceptanceObject]
  login('liu')
  const all = { ...answers, xianchang: [{ url: 'https://files/liu.jpg', uuid: '1' }] }
  const fields = object.template_data!.operationpoint!
  await sendRecord(recordOf({ task_id: TASK, object, fields, answers: all, is_save: 0 }))
  // Finishes the task on the server only. The phone still has the old status and learns of it
  // through the refusal.
  acceptanceTasks(demo.world).find(({ id }) => id === TASK)!.status = 2
  login('wang')

  await upload(phone).ended
  expect(unsentOf(phone).map(({ error }) => error)).toEqual(['上传失败：验收任务已完成，不能再提交'])
  expect(phone.task.status).toBe(2)
  expect(inspectors()).toEqual(['刘志强'])

  // Takes the object from `phone.task`, which the refused upload has brought up to date. The
  // `object` from before knows nothing of the colleague's record, which this change replaces.
  await save(phone.task.xunjian_object!.find(one => keyOf(one) === keyOf(object))!)
  await upload(phone).ended
  expect(inspectors()).toEqual(['王海波'])
})

test('two inspectors of an object have one record each, and the task shows the later one', async () => {
  const { data: task } = await xunjian_task_detail({ id: TASK })
  const object = task.xunjian_object!.find(({ object_type }) => object_type === objectTypes.machine)!
  const fields = object.template_data!.operationpoint!
  const all = { ...answers, xianchang: [{ url: 'https://files/1.jpg', uuid: '1' }] }
  // 刘志强 sends twice, and two records are expected in total: the second one replaces that
  // inspector's first.
  for (const username of ['wang', 'liu', 'liu']) {
    login(username)
    await sendRecord(recordOf({ task_id: TASK, object, fields, answers: all, is_save: 0 }))
  }
  expect(inspectors()).toEqual(['刘志强', '王海波'])
  const { data: now } = await xunjian_task_detail({ id: TASK })
  expect(now.xunjian_object!.find(one => keyOf(one) === keyOf(object))!.merchant_user_name).toBe('刘志强')
})

test('records are not marked as failed when the login ends, and other users never send them', async () => {
  const { phone } = await inspectOffline(2)
  // Ends all logins on the server. The answer below also deletes the stored token, as when the app
  // notices that the login is over.
  demo.world.logins.clear()
  network.answer = async (_, reply) => {
    delete stored.user_token
    return reply
  }
  await upload(phone).ended
  // Both records still wait and have no error, so they can be sent after the next login.
  expect(unsentOf(phone).map(({ error }) => error)).toEqual([undefined, undefined])

  network.answer = async (_, reply) => reply
  login('liu')
  expect(await offlineTask(TASK)).toBeUndefined()
  login('wang')
  await upload((await offlineTask(TASK))!).ended
  expect(inspectors()).toEqual(['王海波', '王海波'])
})

test('a stopped upload sends no more records, and the next one continues', async () => {
  const { phone } = await inspectOffline(3)
  const run = upload(phone)
  network.store = async name => {
    // Stops while a photo is being stored, before its record is sent. The server must have no
    // record then, and the next upload sends all three.
    run.stop()
    return `https://files/${name}`
  }
  await run.ended
  expect(savedRecords()).toHaveLength(0)
  await upload(phone).ended
  expect(savedRecords()).toHaveLength(3)
})

test('discarded records do not return with their task, even if the app ended meanwhile', async () => {
  const { phone } = await inspectOffline(1)
  // Removes the task but leaves its record and photo, as if the app had ended halfway through
  // discarding. Saving the task again has to clear these leftovers.
  kept.delete(`${phone.folder}/task`)
  await saveOfflineTask(phone.task)
  expect(onPhone()).toEqual(['task'])
})
