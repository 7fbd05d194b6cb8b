import {
  type AcceptanceObject,
  type AcceptanceRecord,
  add_xunjian_record,
  edit_xj_record,
  type SentRecord,
  xunjian_task_detail,
} from '@/api/endpoints/xunjian_task'
import { type Reply, RequestError, succeeded } from '@/api/request'
import { deleteSaved, readFile } from '@/platform/fileStore'
import { makeQueue } from '@/platform/queue'
import { uploadFile } from '@/ui/media/uploadFile'
import { changeRecord, filesOf, type KeptRecord, type OfflineTask } from './offline'
import { isOwn, previousIds } from './record'
import { type Addresses, writeResult } from './recordFiles'
import { isSameRecord } from './result'
import { keyOf } from './tree'

/** Sends a record, with the files' addresses instead of their names. With a `task_record_id`, it edits that record. */
export function sendRecord(record: AcceptanceRecord, files: Addresses = {}, more?: Partial<SentRecord>) {
  const send = record.task_record_id ? edit_xj_record : add_xunjian_record
  return send({ ...record, ...more, result: writeResult(record.result, files) })
}

/** The server could not be reached. The upload is tried again. */
export class ConnectionLost extends Error {}

const isConnectionError = (error: unknown) => error instanceof RequestError && error.status === undefined

/** Puts the failed step before the error's message. */
const failedAs = (step: string) => (error: unknown) => {
  throw isConnectionError(error) ? new ConnectionLost() : new Error(`${step}：${(error as Error).message}`)
}

/** Turns an error into a reply. A server that failed may still have saved the record. */
function toReply(error: unknown): Reply {
  if (isConnectionError(error)) throw new ConnectionLost()
  if (!(error instanceof RequestError)) throw error
  return { code: 0, msg: error.message, data: null, unanswered: error.unanswered }
}

interface Control {
  setState: (state: string) => void
  mayContinue: () => boolean
}

/**
 * Uploads a record, from where the last attempt stopped. True if the server has it; false if the user has saved a new
 * version, or the run was stopped. Throws the reason for a refusal, or `ConnectionLost`.
 */
export async function uploadRecord(offline: OfflineTask, kept: KeptRecord, control: Control): Promise<boolean> {
  const serverVersion = kept.unconfirmed ? await loadServerVersion(kept.record) : undefined
  if (!isOnServer(kept.record, kept.files, serverVersion)) {
    const files = await uploadFiles(offline, kept, control)
    // If an earlier version has arrived, it is edited. A colleague's record is not.
    const record = { ...kept.record, ...(serverVersion && isOwn(serverVersion) && previousIds(serverVersion)) }
    if (!files || !(await changeRecord(offline, kept, { record, unconfirmed: true })) || !control.mayContinue())
      return false
    control.setState('上传记录中...')
    // Only records made offline are sent with this `upload_status`.
    const reply = await sendRecord(record, files, { upload_status: 4 }).catch(toReply)
    const isSaved =
      succeeded(reply) || (!!reply.unanswered && isOnServer(record, files, await loadServerVersion(record)))
    if (!isSaved) {
      // Without an answer, the server may still save it.
      await changeRecord(offline, kept, { unconfirmed: !!reply.unanswered })
      throw new Error(`上传失败：${reply.msg}`)
    }
  }
  control.setState('上传成功')
  return true
}

/** Marks a record as sent. It now shows the server's files, and the phone's copies are deleted. */
export async function markSent(offline: OfflineTask, kept: KeptRecord) {
  const names = filesOf(offline, kept.record)
  const { files } = offline.records.get(keyOf(kept.record)) ?? kept
  const result = names.length ? JSON.parse(writeResult(kept.record.result, files)) : kept.record.result
  const record = { ...kept.record, result }
  const changed = await changeRecord(offline, kept, {
    record,
    files: {},
    sent: true,
    unconfirmed: false,
    error: undefined,
  })
  if (changed) await deleteSaved(...names).catch(() => {})
}

/** Loads the server's version of the object, since an earlier attempt may have saved the record. */
async function loadServerVersion(record: AcceptanceRecord) {
  const reply = await xunjian_task_detail({ id: record.task_id }).catch(() => {
    throw new ConnectionLost()
  })
  // As long as it isn't known whether the record has arrived, it must not be sent again.
  if (!succeeded(reply)) throw new Error(`上传结果查询失败：${reply.msg}`)
  return reply.data?.xunjian_object?.find(object => keyOf(object) === keyOf(record))
}

/** Whether the server has exactly this record. */
const isOnServer = (record: AcceptanceRecord, files: Addresses, serverVersion?: AcceptanceObject) =>
  !!serverVersion && isSameRecord({ ...record, result: JSON.parse(writeResult(record.result, files)) }, serverVersion)

/** Uploads the record's files. Returns their addresses; undefined if stopped, or if the user has saved a new version. */
async function uploadFiles(
  offline: OfflineTask,
  kept: KeptRecord,
  { setState, mayContinue }: Control,
): Promise<Addresses | undefined> {
  const names = filesOf(offline, kept.record)
  let { files } = kept
  for (const [index, name] of names.entries()) {
    if (files[name]) continue
    setState(`上传图片、视频、附件中... ${index + 1}/${names.length}`)
    const url = await oneByOne(async () => (mayContinue() ? uploadByName(name) : undefined)).catch(
      failedAs('上传图片、视频、附件失败'),
    )
    if (!url) return undefined
    files = { ...files, [name]: url }
    if (!(await changeRecord(offline, kept, { files }))) return undefined
  }
  return files
}

async function uploadByName(name: string) {
  const file = await readFile(name)
  if (!file) throw new Error('手机中已找不到该文件，请重新添加')
  return uploadFile(file.type.startsWith('video/') ? 'video' : 'image', file, { key: name.split('/').at(-1) })
}

/** Files are uploaded one at a time, even if several records are being sent. */
const oneByOne = makeQueue()
