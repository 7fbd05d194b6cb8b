import dayjs from 'dayjs'
import { shallowReactive } from 'vue'
import type { AcceptanceRecord, AcceptanceTask } from '@/api/endpoints/xunjian_task'
import type { Id } from '@/api/id'
import { stored } from '@/api/stored'
import { forget, keepValue, keepValues, keptNames, keptValues } from '@/platform/files'
import { makeQueue } from '@/platform/queue'
import { nameOf, recall, type Work } from '@/ui/work'
import { type Addresses, addressesIn, fileEntries, writeResult } from './recordFiles'
import { isUnfinished, keyOf, type ObjectNode } from './tree'

/** A record that waits on the phone for the network. */
export interface KeptRecord {
  /** What was recorded. Photos, videos and signatures stand in it under their names on the phone. */
  record: AcceptanceRecord
  /** When the user saved it, which tells its versions apart. */
  saved: number
  /** What the server has stored already. */
  files: Addresses
  /** The record or an earlier version of it went out: the server is asked first what it has. */
  asked?: boolean
  /** Why the server did not take it. */
  fault?: string
  /** The server has it: it goes with the server's next word on the task. */
  sent?: boolean
}

/**
 * A task that is worked without a network. It stands as the server told it last; what was done since lies beside it, one
 * record an object, so that saving one costs the same however large the task is.
 */
export interface OfflineTask {
  folder: string
  task: AcceptanceTask
  records: Map<string, KeptRecord>
  /** How many forms are open on it: what is entered there has to find it. */
  forms: number
  /** The task has left the phone. What still holds it must not bring it back. */
  gone?: boolean
}

/** What one user leaves here no other sees or sends. It outlives a log-out. */
const ownFolder = () => `acceptance/${stored.user?.merchant_id}-${stored.user?.id}`
const folderOf = (task_id: Id) => `${ownFolder()}/${task_id}`

/** Files of a record stand under its name, so that nothing has to say what belongs where. */
export const recordName = (task_id: Id, key: string) => `${folderOf(task_id)}/${key}`

/** The form in which an object of a task is inspected. */
export const inspectionOf = (task_id: Id, key: string): Work => ['inspection', 'task', task_id, key]

const held = new Map<string, Promise<OfflineTask | undefined>>()

/** The task as it lies on the phone, if it does. Read once, then held in memory. */
export function offlineTask(task_id: Id): Promise<OfflineTask | undefined> {
  const folder = folderOf(task_id)
  if (!held.has(folder)) held.set(folder, readTask(folder))
  return held.get(folder)!
}

async function readTask(folder: string): Promise<OfflineTask | undefined> {
  const kept = await keptValues(folder, name => isTask(name) || isRecord(name))
  const task = kept.get(`${folder}/task`) as AcceptanceTask | undefined
  kept.delete(`${folder}/task`)
  return task && makeOffline(folder, task, [...kept.values()] as KeptRecord[])
}

function makeOffline(folder: string, task: AcceptanceTask, records: KeptRecord[] = []): OfflineTask {
  const entries = records.map(kept => [keyOf(kept.record), kept] as const)
  return shallowReactive({ folder, task, records: shallowReactive(new Map(entries)), forms: 0 })
}

const isTask = (name: string) => name.endsWith('/task')
const isRecord = (name: string) => /\/\d+-\d+$/.test(name)
const folderIn = (name: string) => name.slice(0, name.lastIndexOf('/'))
/** The object to whose record a name belongs, be it the record or one of its files. */
const keyIn = (name: string) => name.slice(name.lastIndexOf('/') + 1).split('.')[0]!
/** A whole file of a record: the phone marks what it is still writing. */
const isFile = (name: string) => /\/\d+-\d+\.[\w-]+\.[\w.-]*$/.test(name) && !name.endsWith('.half')

/** Files that lie on the phone for a record. Whoever wrote the record, it has none that belong to anything else. */
const ownFiles = ({ folder }: OfflineTask, record: AcceptanceRecord, names: unknown[]) =>
  names.filter(
    (name): name is string =>
      typeof name === 'string' && isFile(name) && folderIn(name) === folder && keyIn(name) === keyOf(record),
  )

/** What a record has on the phone, in the order of its form. */
export const filesOf = (offline: OfflineTask, record: AcceptanceRecord): string[] =>
  ownFiles(
    offline,
    record,
    fileEntries(record.result).map(({ url }) => url),
  )

/** What the server has of them already; the app may have ended before the phone's own made room. */
const sentFilesOf = (offline: OfflineTask, record: AcceptanceRecord) =>
  ownFiles(offline, record, Object.keys(addressesIn(record.result)))

/**
 * Photos and other files of forms that were begun and never submitted: no record names them, but the form does when it is
 * opened again. What the user has removed there waits for nothing.
 */
export async function unsubmittedFiles(offline: OfflineTask): Promise<string[]> {
  const records = [...offline.records.values()].map(({ record }) => record)
  const named = records.flatMap(record => [...filesOf(offline, record), ...sentFilesOf(offline, record)])
  const others = (await keptNames(offline.folder)).filter(name => isFile(name) && !named.includes(name))
  const begun = await Promise.all(others.map(name => recall(nameOf(inspectionOf(offline.task.id, keyIn(name))))))
  return others.filter((name, index) => JSON.stringify(begun[index]?.values ?? '').includes(name))
}

/** All tasks of the user that lie on the phone. */
export async function offlineTasks(): Promise<OfflineTask[]> {
  const folders = await inTurn(async () => {
    const names = await keptNames(ownFolder())
    const folders = names.filter(isTask).map(folderIn)
    // The app ended while a task was leaving the phone.
    await forget(...names.filter(name => !folders.includes(folderIn(name))))
    return folders
  })
  const tasks = await Promise.all(folders.map(folder => offlineTask(folder.split('/').at(-1)!)))
  return tasks.filter(task => task !== undefined)
}

/** The records of a task that the server does not have. */
export const unsentOf = ({ records }: OfflineTask) => [...records.values()].filter(({ sent }) => !sent)

/** How many records wait on the phone. */
export const countUnsent = async () => (await offlineTasks()).flatMap(unsentOf).length

/** Changes take their turn: a later one must not be overtaken by an earlier one. */
const inTurn = makeQueue()

/** Puts a task on the phone. Throws when there is no room. */
export const takeOffline = (task: AcceptanceTask) =>
  inTurn(async () => {
    const folder = folderOf(task.id)
    // The app may have ended while the task was leaving the phone the last time: its old records must not go out.
    await forget(...(await keptNames(folder)))
    await keepValue(`${folder}/task`, task)
    held.set(folder, Promise.resolve(makeOffline(folder, task)))
  })

async function remove(offline: OfflineTask) {
  const { folder, records } = offline
  offline.gone = true
  held.delete(folder)
  records.clear()
  // First the task: what is left without one belongs to nobody.
  await forget(`${folder}/task`)
  await forget(...(await keptNames(folder)))
}

/** Takes a task off the phone, with all that was not sent. */
export const leaveOffline = (offline: OfflineTask) => inTurn(() => remove(offline))

/** Takes a task off the phone in which nothing is left to do, be it a form that was begun. */
export const leaveFinished = (offline: OfflineTask) =>
  inTurn(async () => {
    const { records, task, forms } = offline
    if (records.size || forms || isUnfinished(task.xunjian_object)) return
    if (!(await unsubmittedFiles(offline)).length) await remove(offline)
  })

/** What the server says now of the task. */
export const renew = (offline: OfflineTask, told: Partial<AcceptanceTask>) =>
  inTurn(async () => {
    if (offline.gone) return
    offline.task = { ...offline.task, ...told }
    await keepValue(`${offline.folder}/task`, offline.task)
  })

/** Keeps a record in the place of an earlier one of the same object. Throws when the phone has no room. */
export const keepRecord = (offline: OfflineTask, record: AcceptanceRecord) =>
  inTurn(async () => {
    const key = keyOf(record)
    const before = offline.records.get(key)
    const known = offline.task.xunjian_object?.find(object => keyOf(object) === key)
    // The form may have been open since before its files were sent.
    const result = JSON.parse(
      writeResult(record.result, {
        ...addressesIn(known?.xunjian_result),
        ...addressesIn(before?.record.result),
        ...before?.files,
      }),
    )
    const saved = Math.max(Date.now(), (before?.saved ?? 0) + 1)
    // The server may have the earlier one, which this one then changes.
    const asked = before?.asked || before?.sent
    const kept: KeptRecord = { record: { ...record, result }, saved, files: {}, asked }
    const files = filesOf(offline, kept.record)
    // Everything else was done while the user was still at this one.
    if (offline.gone) await keepValue(`${offline.folder}/task`, offline.task)
    if (offline.gone) held.set(offline.folder, Promise.resolve(offline))
    offline.gone = false
    await keepValue(`${offline.folder}/${key}`, kept)
    offline.records.set(key, kept)
    const names = await keptNames(offline.folder)
    await forget(...names.filter(name => keyIn(name) === key && !isRecord(name) && !files.includes(name)))
  })

type Change = () => [name: string, value: KeptRecord] | undefined
let next: { changes: Change[]; written: Promise<void> } | undefined

/** Changes that come while another one is being written are written in one go. */
function writeTogether(change: Change) {
  if (!next) {
    const changes: Change[] = []
    const written = inTurn(async () => {
      next = undefined
      const values = changes.map(change => change()).filter(value => value !== undefined)
      // A full phone must not keep its records from leaving.
      await keepValues(values).catch(error => console.warn('not noted', error))
    })
    next = { changes, written }
  }
  next.changes.push(change)
  return next.written
}

/** Notes how far a record is. Undefined when the user has saved a new version meanwhile, or the task has left. */
export async function changeRecord(offline: OfflineTask, { record, saved }: KeptRecord, change: Partial<KeptRecord>) {
  const key = keyOf(record)
  let changed: KeptRecord | undefined
  await writeTogether(() => {
    const present = offline.records.get(key)
    if (present?.saved !== saved) return undefined
    changed = { ...present, ...change }
    offline.records.set(key, changed)
    return [`${offline.folder}/${key}`, changed]
  })
  return changed
}

/** Removes records that the server has taken, but none of which there is a new version. */
export const dropRecords = (offline: OfflineTask, taken: KeptRecord[]) =>
  inTurn(async () => {
    const gone = taken.filter(({ record, saved }) => offline.records.get(keyOf(record))?.saved === saved)
    for (const { record } of gone) offline.records.delete(keyOf(record))
    await forget(
      ...gone.flatMap(({ record }) => [`${offline.folder}/${keyOf(record)}`, ...sentFilesOf(offline, record)]),
    )
  })

/** The task as the user left it: what the server told, and on it what was done since. */
export function withRecords({ task, records }: OfflineTask): AcceptanceTask {
  const withWork = (object: ObjectNode): ObjectNode => {
    const kept = records.get(keyOf(object))
    return kept ? { ...object, ...workOf(kept) } : object
  }
  return { ...task, xunjian_object: task.xunjian_object?.map(withWork) }
}

/** What a record on the phone says of its object. */
const workOf = ({ record, saved, sent, fault }: KeptRecord): Partial<ObjectNode> => ({
  is_xunjian: 1,
  is_save: record.is_save,
  xunjian_status: record.status,
  xunjian_result: record.result,
  xunjian_time: dayjs(saved).format('YYYY-MM-DD HH:mm:ss'),
  merchant_user_name: stored.user?.name,
  sign_address: record.sign_address,
  fault,
  ...(!sent && { unsent: fault ? '上传失败' : '待上传' }),
})
