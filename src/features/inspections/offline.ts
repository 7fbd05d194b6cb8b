import dayjs from 'dayjs'
import { shallowReactive } from 'vue'
import type { AcceptanceRecord, AcceptanceTask } from '@/api/endpoints/xunjian_task'
import type { Id } from '@/api/id'
import { stored } from '@/api/stored'
import { deleteSaved, listNames, readValues, saveValue, saveValues } from '@/platform/fileStore'
import { makeQueue } from '@/platform/queue'
import { nameOf, recall, type Work } from '@/ui/work'
import { type Addresses, addressesIn, fileEntries, writeResult } from './recordFiles'
import { isUnfinished, keyOf, type ObjectNode } from './tree'

/** A record on the phone, to be uploaded. */
export interface KeptRecord {
  /** Photos, videos and signatures appear in it with their names on the phone. */
  record: AcceptanceRecord
  /** The time when the user saved it, which identifies the version. */
  saved: number
  /** The files that are uploaded already. */
  files: Addresses
  /** This or an earlier version may have arrived, so the server is asked first. */
  unconfirmed?: boolean
  /** Why the server refused it. */
  error?: string
  /** The server has it. It is deleted once the task has been reloaded. */
  sent?: boolean
}

/**
 * An offline task: the server's last version and, separately, one record for each object inspected since. So saving a
 * record takes the same time, however large the task is.
 */
export interface OfflineTask {
  folder: string
  task: AcceptanceTask
  records: Map<string, KeptRecord>
  /** The number of open forms, which still need the task. */
  forms: number
  /** Removed from the phone. Updates that are still running must not save it again. */
  removed?: boolean
}

/** Other users neither see nor upload what is in this folder. It survives a logout. */
const ownFolder = () => `acceptance/${stored.user?.merchant_id}-${stored.user?.id}`
const folderOf = (task_id: Id) => `${ownFolder()}/${task_id}`

/** Names of a record's files begin with this name, which links them to the record. */
export const recordName = (task_id: Id, key: string) => `${folderOf(task_id)}/${key}`

/** The piece of work of inspecting an object. */
export const inspectionOf = (task_id: Id, key: string): Work => ['inspection', 'task', task_id, key]

const cache = new Map<string, Promise<OfflineTask | undefined>>()

/** Returns the task if it is on the phone. It is read once, then cached. */
export function offlineTask(task_id: Id): Promise<OfflineTask | undefined> {
  const folder = folderOf(task_id)
  if (!cache.has(folder)) cache.set(folder, readTask(folder))
  return cache.get(folder)!
}

async function readTask(folder: string): Promise<OfflineTask | undefined> {
  const kept = await readValues(folder, name => isTask(name) || isRecord(name))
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
/** Returns the key of the object that a record or file belongs to. */
const keyIn = (name: string) => name.slice(name.lastIndexOf('/') + 1).split('.')[0]!
/** Whether it is a record's file, and complete: `.half` marks those still being written. */
const isFile = (name: string) => /\/\d+-\d+\.[\w-]+\.[\w.-]*$/.test(name) && !name.endsWith('.half')

/** Returns the names of this record's own files. Data from the server could name others, too. */
const ownFiles = ({ folder }: OfflineTask, record: AcceptanceRecord, names: unknown[]) =>
  names.filter(
    (name): name is string =>
      typeof name === 'string' && isFile(name) && folderIn(name) === folder && keyIn(name) === keyOf(record),
  )

/** The record's files on the phone, in the order of its form. */
export const filesOf = (offline: OfflineTask, record: AcceptanceRecord): string[] =>
  ownFiles(
    offline,
    record,
    fileEntries(record.result).map(({ url }) => url),
  )

/** The record's files on the phone that are uploaded already. The app may have ended before it deleted them. */
const sentFilesOf = (offline: OfflineTask, record: AcceptanceRecord) =>
  ownFiles(offline, record, Object.keys(addressesIn(record.result)))

/**
 * Returns the files of forms that were begun and never submitted. Only the form's draft names them, no record. Files
 * that the user has removed from the draft don't count.
 */
export async function unsubmittedFiles(offline: OfflineTask): Promise<string[]> {
  const records = [...offline.records.values()].map(({ record }) => record)
  const filesOfRecords = records.flatMap(record => [...filesOf(offline, record), ...sentFilesOf(offline, record)])
  const otherFiles = (await listNames(offline.folder)).filter(name => isFile(name) && !filesOfRecords.includes(name))
  const drafts = await Promise.all(otherFiles.map(name => recall(nameOf(inspectionOf(offline.task.id, keyIn(name))))))
  return otherFiles.filter((name, index) => JSON.stringify(drafts[index]?.values ?? '').includes(name))
}

/** Returns all offline tasks of the user. */
export async function offlineTasks(): Promise<OfflineTask[]> {
  const folders = await inTurn(async () => {
    const names = await listNames(ownFolder())
    const folders = names.filter(isTask).map(folderIn)
    // Deletes the rest of tasks whose removal was interrupted.
    await deleteSaved(...names.filter(name => !folders.includes(folderIn(name))))
    return folders
  })
  const tasks = await Promise.all(folders.map(folder => offlineTask(folder.split('/').at(-1)!)))
  return tasks.filter(task => task !== undefined)
}

/** The records of a task that the server does not have. */
export const unsentOf = ({ records }: OfflineTask) => [...records.values()].filter(({ sent }) => !sent)

/** Counts such records in all offline tasks of the user. */
export const countUnsent = async () => (await offlineTasks()).flatMap(unsentOf).length

/** Queues changes, so that an earlier one can't overwrite a later one. */
const inTurn = makeQueue()

/** Saves a task on the phone. Throws if there is no room. */
export const saveOfflineTask = (task: AcceptanceTask) =>
  inTurn(async () => {
    const folder = folderOf(task.id)
    // The app may have ended while removing the task earlier: its old records must not be uploaded.
    await deleteSaved(...(await listNames(folder)))
    await saveValue(`${folder}/task`, task)
    cache.set(folder, Promise.resolve(makeOffline(folder, task)))
  })

async function remove(offline: OfflineTask) {
  const { folder, records } = offline
  offline.removed = true
  cache.delete(folder)
  records.clear()
  // The task first: if the app ends here, the rest is deleted later.
  await deleteSaved(`${folder}/task`)
  await deleteSaved(...(await listNames(folder)))
}

/** Removes a task from the phone, with all records that are not uploaded. */
export const removeOfflineTask = (offline: OfflineTask) => inTurn(() => remove(offline))

/** Removes a task from the phone if nothing is left to do, not even a form that was begun. */
export const removeIfFinished = (offline: OfflineTask) =>
  inTurn(async () => {
    const { records, task, forms } = offline
    if (records.size || forms || isUnfinished(task.xunjian_object)) return
    if (!(await unsubmittedFiles(offline)).length) await remove(offline)
  })

/** Updates a task with values from the server. */
export const updateOfflineTask = (offline: OfflineTask, values: Partial<AcceptanceTask>) =>
  inTurn(async () => {
    if (offline.removed) return
    offline.task = { ...offline.task, ...values }
    await saveValue(`${offline.folder}/task`, offline.task)
  })

/** Saves a record, replacing an earlier one of the same object. Throws if there is no room. */
export const keepRecord = (offline: OfflineTask, record: AcceptanceRecord) =>
  inTurn(async () => {
    const key = keyOf(record)
    const before = offline.records.get(key)
    const object = offline.task.xunjian_object?.find(object => keyOf(object) === key)
    // The form may have been opened before its files were uploaded.
    const result = JSON.parse(
      writeResult(record.result, {
        ...addressesIn(object?.xunjian_result),
        ...addressesIn(before?.record.result),
        ...before?.files,
      }),
    )
    const saved = Math.max(Date.now(), (before?.saved ?? 0) + 1)
    // The server may have the earlier one, which is then edited.
    const unconfirmed = before?.unconfirmed || before?.sent
    const kept: KeptRecord = { record: { ...record, result }, saved, files: {}, unconfirmed }
    const files = filesOf(offline, kept.record)
    // If the task was removed as finished meanwhile, it is saved again.
    if (offline.removed) await saveValue(`${offline.folder}/task`, offline.task)
    if (offline.removed) cache.set(offline.folder, Promise.resolve(offline))
    offline.removed = false
    await saveValue(`${offline.folder}/${key}`, kept)
    offline.records.set(key, kept)
    const names = await listNames(offline.folder)
    await deleteSaved(...names.filter(name => keyIn(name) === key && !isRecord(name) && !files.includes(name)))
  })

type Change = () => [name: string, value: KeptRecord] | undefined
let nextBatch: { changes: Change[]; written: Promise<void> } | undefined

/** Batches changes: those made during a write are saved together after it. */
function batchWrite(change: Change) {
  if (!nextBatch) {
    const changes: Change[] = []
    const written = inTurn(async () => {
      nextBatch = undefined
      const values = changes.map(change => change()).filter(value => value !== undefined)
      // Records must still be uploaded if the phone is full.
      await saveValues(values).catch(error => console.warn('record state not saved', error))
    })
    nextBatch = { changes, written }
  }
  nextBatch.changes.push(change)
  return nextBatch.written
}

/** Saves the state of a record. Returns undefined if the user has saved a new version, or the task was removed. */
export async function changeRecord(offline: OfflineTask, { record, saved }: KeptRecord, change: Partial<KeptRecord>) {
  const key = keyOf(record)
  let changed: KeptRecord | undefined
  await batchWrite(() => {
    const current = offline.records.get(key)
    if (current?.saved !== saved) return undefined
    changed = { ...current, ...change }
    offline.records.set(key, changed)
    return [`${offline.folder}/${key}`, changed]
  })
  return changed
}

/** Removes records that the server has, except those with a newer version. */
export const dropRecords = (offline: OfflineTask, uploaded: KeptRecord[]) =>
  inTurn(async () => {
    const unchanged = uploaded.filter(({ record, saved }) => offline.records.get(keyOf(record))?.saved === saved)
    for (const { record } of unchanged) offline.records.delete(keyOf(record))
    await deleteSaved(
      ...unchanged.flatMap(({ record }) => [`${offline.folder}/${keyOf(record)}`, ...sentFilesOf(offline, record)]),
    )
  })

/** Returns the server's version of the task with the records made since. */
export function withRecords({ task, records }: OfflineTask): AcceptanceTask {
  const withRecord = (object: ObjectNode): ObjectNode => {
    const kept = records.get(keyOf(object))
    return kept ? { ...object, ...valuesOf(kept) } : object
  }
  return { ...task, xunjian_object: task.xunjian_object?.map(withRecord) }
}

/** The values of an object for which there is a record on the phone. */
const valuesOf = ({ record, saved, sent, error }: KeptRecord): Partial<ObjectNode> => ({
  is_xunjian: 1,
  is_save: record.is_save,
  xunjian_status: record.status,
  xunjian_result: record.result,
  xunjian_time: dayjs(saved).format('YYYY-MM-DD HH:mm:ss'),
  merchant_user_name: stored.user?.name,
  sign_address: record.sign_address,
  error,
  ...(!sent && { unsent: error ? '上传失败' : '待上传' }),
})
