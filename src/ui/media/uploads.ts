import { showToast } from 'vant'
import 'vant/es/toast/style'
import { inject, type InjectionKey, onActivated, onDeactivated, onScopeDispose, shallowReactive, watch } from 'vue'
import { stored } from '@/api/stored'
import { openPages, type Page, usePage } from '@/navigation/stack'
import { saveToAlbum } from '@/platform/album'
import { deleteSaved, newName, readFile, saveFile, saveFileAs } from '@/platform/fileStore'
import { isNative } from '@/platform/system'
import { keptNamesOf, PENDING_FILES, type PendingFile, type RawFile, workKey } from '@/ui/work'
import { randomNum } from './files'
import { beingSaved, filesToResume, pendingFieldsOn, resumeFiles, useFormRow, usePendingFiles } from './pendingFiles'
import { type FileKind, uploadFile } from './uploadFile'

/** A picked file that is not uploaded yet. */
export interface Upload {
  uuid: string
  kind: FileKind
  file: File
  /** The phone's own copy, for display. */
  blob_url: string
  /** Whether the file is prepared for sending. */
  ready: boolean
  /** The progress, as text. */
  state: string
  /** Why the upload failed, until the user tries again or removes the file. */
  error: string
  /** The address, once it is uploaded. */
  url: string
  /** The name under which the phone keeps the file until it is uploaded. */
  kept?: string
  /** Whether the phone has saved it under that name. */
  isKept: boolean
  /** The original on the phone, if preparing the file takes a while. */
  raw?: RawFile
  abortController: AbortController
}

/** Saving larger files on the phone would take longer than sending them. */
const MAX_KEPT = 30 * 2 ** 20

/** Returns the name for a pending file on the phone; undefined if it is too large. */
function nameToKeep(file: File) {
  const { merchant_id, id } = stored.user ?? {}
  return file.size > MAX_KEPT ? undefined : newName(file, `${PENDING_FILES}/${merchant_id}-${id}`)
}

/** Returns why a page's form must wait: a file is being uploaded, or has failed and must be retried or removed. */
export function uploadErrorAt(page: Page, defaultName = '文件') {
  const pending = pendingFieldsOn(page)
  if (pending.some(({ files }) => files.some(({ error }) => !error)))
    return { text: '文件上传中，请稍后', fieldName: '' }
  const [failed] = pending
  const { name, fieldName } = failed?.formRow.row ? failed.formRow : { name: defaultName, fieldName: '' }
  return failed && { text: `${name}上传错误，请重新上传`, fieldName }
}

export const uploadError = (page: Page, defaultName?: string) => uploadErrorAt(page, defaultName)?.text

/** The number of simultaneous uploads. More would only slow down each other and the rest of the app. */
const MAX_PARALLEL = 3
let running = 0
const queue: (() => void)[] = []

/** Runs an upload as soon as fewer than `MAX_PARALLEL` others are running. */
async function withSlot(upload: () => Promise<void>) {
  if (running < MAX_PARALLEL) running++
  else await new Promise<void>(next => queue.push(next))
  try {
    await upload()
  } finally {
    const next = queue.shift()
    if (next) next()
    else running--
  }
}

const WAITING = '等待上传'

/** The record for which a form keeps its files on the phone while offline. */
export const keptForKey: InjectionKey<() => string | undefined> = Symbol('keptFor')

/** How many videos each field of a form takes. */
export const videosKey: InjectionKey<number> = Symbol('videos')

let latest = 0
/** Returns a unique id, even if several are made within one millisecond. */
function newUuid() {
  latest = Math.max(Date.now(), latest + 1)
  return `${latest}${randomNum()}`
}

interface Settings {
  /** Converts a picked file to what is sent. */
  prepare?: (file: File, setState: (state: string) => void, takenAt?: Date) => Promise<File>
  /** `prepare` takes a while: the phone keeps the original, since the app may end during the next shot. */
  isSlow?: boolean
  /** Always uses the cloud storage. */
  cloud?: true
  /** The upload endpoint, if it is not the usual one. */
  path?: string
}

interface Limits {
  max?: number
  /** Whether a file's type is allowed. */
  isAccepted?: (file: File) => boolean
}

/**
 * The uploads of one field. `onUploaded` gets uploaded files in the order in which they were picked; failed ones wait
 * for a retry.
 */
export function useUploads(onUploaded: (uploaded: Upload[]) => void, { prepare, isSlow, cloud, path }: Settings = {}) {
  const page = usePage()
  const work = inject(workKey, '')
  const keptFor = inject(keptForKey, () => undefined)
  const uploads = shallowReactive<Upload[]>([])
  const formRow = useFormRow()
  const objectUrls: string[] = []
  const pending = usePendingFiles(uploads)
  pending.start()
  // Files of an option that is not chosen are still uploaded, but the form doesn't wait.
  onDeactivated(pending.stop)
  onActivated(pending.start)

  onScopeDispose(() => {
    for (const { abortController } of uploads) abortController.abort()
    // Uploaded photos may show the phone's copy as long as their page is open.
    if (!openPages.value.includes(page)) for (const url of objectUrls) URL.revokeObjectURL(url)
  })

  function objectUrlOf(file: File) {
    const url = URL.createObjectURL(file)
    objectUrls.push(url)
    return url
  }

  function rawOf(file: File): RawFile | undefined {
    const kept = isSlow ? nameToKeep(file) : undefined
    return kept ? { kept, taken: Date.now() } : undefined
  }

  const newUpload = (kind: FileKind, file: File, kept = nameToKeep(file), raw = rawOf(file)) =>
    shallowReactive<Upload>({
      uuid: newUuid(),
      kind,
      file,
      blob_url: '',
      ready: false,
      state: WAITING,
      error: '',
      url: '',
      kept,
      isKept: false,
      raw,
      abortController: new AbortController(),
    })

  /** Adds picked files, at most `max`. The user is told if some are left out. */
  function add(kind: FileKind, files: File[], { max = files.length, isAccepted = () => true }: Limits = {}) {
    const accepted = files.filter(isAccepted)
    const filled = accepted.filter(({ size }) => size)
    const reason =
      (filled.length > max && `最多选择${max}个，其余未添加`) ||
      (filled.length < accepted.length && '文件为空，未添加') ||
      (accepted.length < files.length && '文件格式不支持，未添加')
    if (reason) showToast(reason)
    const added = filled
      .slice(0, max)
      .map(file => Object.assign(newUpload(kind, file), { blob_url: objectUrlOf(file), ready: !prepare }))
    uploads.push(...added)
    return send(added, reason ? 'silent' : undefined)
  }

  function remove(upload: Upload) {
    upload.abortController.abort()
    uploads.splice(uploads.indexOf(upload), 1)
    void deleteSaved(...keptNamesOf(upload))
  }

  async function resumeFrom(files: PendingFile[]) {
    const isOfThisRow = ({ row }: PendingFile) => row === formRow.row
    const ownFiles = files.filter(isOfThisRow)
    if (!ownFiles.length) return
    resumeFiles(
      work,
      files.filter(file => !isOfThisRow(file)),
    )
    const resumed = ownFiles.map(({ kind, fileName = '', kept, raw }) =>
      newUpload(kind, new File([], fileName), kept, raw),
    )
    uploads.push(...resumed)
    await Promise.all(resumed.map(resume))
  }

  /** Resumes a file from an earlier visit. The user may remove it while it is read or prepared. */
  async function resume(upload: Upload) {
    const { kept, raw } = upload
    const saving = beingSaved.get(kept!)
    await saving?.done.catch(({ message }: Error) => showToast(message))
    const prepared = saving?.file() ?? (await readKept(kept))
    const savedFile = prepared ?? (await readKept(raw?.kept))
    if (!uploads.includes(upload)) return deleteSaved(...keptNamesOf(upload))
    // The user has left the page again.
    if (upload.abortController.signal.aborted) return
    if (!savedFile) return remove(upload)
    const file = new File([savedFile], upload.file.name || savedFile.name, { type: savedFile.type })
    Object.assign(upload, { file, blob_url: objectUrlOf(file), ready: !!prepared, isKept: !!prepared && !saving })
    await send([upload])
  }
  watch(() => filesToResume(work), resumeFrom, { immediate: true })

  /**
   * Uploads these files. Once all are done, the successful ones move to the field. `silent`: their success is not
   * reported, since the user is still reading why others were left out.
   */
  async function send(batch: Upload[], mode?: 'silent') {
    for (const upload of batch) Object.assign(upload, { state: WAITING, error: '' })
    await Promise.all(batch.map(sendOne))
    // Retried files have moved already, or are still being uploaded.
    const finished = batch.filter(upload => uploads.includes(upload) && !upload.abortController.signal.aborted)
    const uploaded = finished.filter(({ url }) => url)
    const failed = finished.filter(({ error }) => error)
    if (uploaded.length) {
      for (const upload of uploaded) uploads.splice(uploads.indexOf(upload), 1)
      void deleteSaved(...uploaded.flatMap(keptNamesOf))
      onUploaded(uploaded)
      // The first new photo also goes to the album, in case the phone never gets online.
      if (keptFor() && isNative && uploaded[0]!.kind === 'image') void saveToAlbum(uploaded[0]!.blob_url)
    }
    // Vant's own toast, which doesn't block taps: the user is busy with something else.
    if (failed.length) showToast(`${failed.length}个文件${keptFor() ? '保存' : '上传'}失败：${failed[0]!.error}`)
    else if (uploaded.length && mode !== 'silent') showToast(keptFor() ? '已保存到手机' : '上传成功')
  }

  async function sendOne(upload: Upload) {
    const { signal } = upload.abortController
    const setState = (state: string) => (upload.state = state)
    try {
      const done = prepareAndSave(upload, setState)
      const { kept } = upload
      if (kept) beingSaved.set(kept, { done, file: () => (upload.ready ? upload.file : undefined) })
      await done.finally(() => beingSaved.delete(kept!))
      if (upload.url || signal.aborted) return
      await withSlot(async () => {
        setState('上传中')
        const onProgress = (percent: number) => setState(`${percent}%`)
        upload.url = await uploadFile(cloud ? 'file' : upload.kind, upload.file, { onProgress, signal, cloud, path })
      })
    } catch (error) {
      upload.error = (error as Error).message
    }
  }

  /** Prepares a file and saves it on the phone, where it survives a restart, a logout and leaving the page. */
  async function prepareAndSave(upload: Upload, setState: (state: string) => void) {
    // Doesn't wait for other uploads: the time and place on a photo must be current.
    if (!upload.ready) {
      const { raw } = upload
      if (raw) void saveFileAs(raw.kept, upload.file).catch(() => {})
      upload.file = await prepare!(upload.file, setState, raw && new Date(raw.taken))
      // Once its form was left, nobody sees the copy.
      if (!upload.abortController.signal.aborted) upload.blob_url = objectUrlOf(upload.file)
      upload.ready = true
      setState(WAITING)
    }
    const owner = keptFor()
    if (owner && !upload.abortController.signal.aborted) upload.url = await saveOnPhone(upload.file, owner)
    // Once its form was left, the record can't take the file: it stays pending.
    if (!upload.url || upload.abortController.signal.aborted) await saveCopy(upload)
  }

  /** Saves a pending file on the phone. If the phone is full, the upload continues without a copy. */
  async function saveCopy(upload: Upload) {
    if (!upload.kept || upload.isKept) return
    try {
      await saveFileAs(upload.kept, upload.file)
      upload.isKept = true
      // The user removed it meanwhile.
      if (!uploads.includes(upload)) await deleteSaved(...keptNamesOf(upload))
    } catch {
      upload.kept = undefined
    }
  }

  return { uploads, add, remove, retry: (upload: Upload) => send([upload]) }
}

const readKept = (name?: string) => (name ? readFile(name).catch(() => undefined) : undefined)

async function saveOnPhone(file: File, owner: string) {
  try {
    return await saveFile(file, owner)
  } catch {
    throw new Error('手机存储空间不足')
  }
}
