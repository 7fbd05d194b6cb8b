import { showToast } from 'vant'
import 'vant/es/toast/style'
import { inject, type InjectionKey, onActivated, onDeactivated, onScopeDispose, shallowReactive, watch } from 'vue'
import { stored } from '@/api/stored'
import { openPages, type Page, usePage } from '@/navigation/stack'
import { saveToAlbum } from '@/platform/album'
import { forget, keepFile, keepFileAs, keptFile, newName } from '@/platform/files'
import { onPhone } from '@/platform/system'
import { keptNamesOf, type RawFile, WAITING_FILES, type WaitingFile, workKey } from '@/ui/work'
import { randomNum } from './files'
import { type FileKind, storeFile } from './storeFile'
import { beingTakenIn, resumedAt, resumeFiles, usePicked, useWaiting, waitingOn } from './waiting'

/** A picked file that is not stored yet. */
export interface Upload {
  uuid: string
  kind: FileKind
  file: File
  /** The phone's own copy, to look at. */
  blob_url: string
  /** Whether the file is as it shall be sent. */
  ready: boolean
  /** How far it is, in words. */
  state: string
  /** Why it is not stored. It stays until the user tries again or removes it. */
  fault: string
  /** Where it lies, once it is stored. */
  url: string
  /** The name under which the phone keeps it until then. */
  kept?: string
  isKept: boolean
  /** What the phone has as long as the file is not ready. */
  raw?: RawFile
  stop: AbortController
}

/** Larger files would take the phone longer to keep than to send. */
const MOST_KEPT = 30 * 2 ** 20

/** The name under which the phone will keep a file as long as it is not stored. */
function nameToKeep(file: File) {
  const { merchant_id, id } = stored.user ?? {}
  return file.size > MOST_KEPT ? undefined : newName(file, `${WAITING_FILES}/${merchant_id}-${id}`)
}

/** Why the form of a page must wait: a file is on its way, or failed and wants the user to try again or to remove it. */
export function uploadFaultAt(page: Page, files = '文件') {
  const waiting = waitingOn(page)
  if (waiting.some(({ files }) => files.some(({ fault }) => !fault)))
    return { text: '文件上传中，请稍后', fieldName: '' }
  const [failed] = waiting
  const { name, fieldName } = failed?.picked.row ? failed.picked : { name: files, fieldName: '' }
  return failed && { text: `${name}上传错误，请重新上传`, fieldName }
}

export const uploadFault = (page: Page, files?: string) => uploadFaultAt(page, files)?.text

/** How many files are sent at once: more would only take the network from each other, and from the rest of the app. */
const AT_ONCE = 3
let running = 0
const queue: (() => void)[] = []

async function withRoom(work: () => Promise<void>) {
  if (running < AT_ONCE) running++
  else await new Promise<void>(next => queue.push(next))
  try {
    await work()
  } finally {
    const next = queue.shift()
    if (next) next()
    else running--
  }
}

const WAITING = '等待上传'

/** The record for which a form keeps its files on the phone, while there is no network to send them. */
export const keptForKey: InjectionKey<() => string | undefined> = Symbol('keptFor')

/** How many videos each field of a form takes. */
export const videosKey: InjectionKey<number> = Symbol('videos')

let latest = 0
/** Names an item within its list, also when several are made within one millisecond. */
function newUuid() {
  latest = Math.max(Date.now(), latest + 1)
  return `${latest}${randomNum()}`
}

interface Settings {
  /** Makes of a picked file what is sent. */
  prepare?: (file: File, say: (state: string) => void, taken?: Date) => Promise<File>
  /** `prepare` takes a while: the phone keeps the file meanwhile, since the app may end behind the next shot. */
  isSlow?: boolean
  /** Into the cloud storage, whatever it is. */
  cloud?: true
  /** The endpoint that takes them, where it is not the usual one. */
  path?: string
}

/**
 * The uploads of one field. `keep` gets what is stored, in the order in which it was picked; what failed waits for a
 * new try.
 */
export function useUploads(keep: (stored: Upload[]) => void, { prepare, isSlow, cloud, path }: Settings = {}) {
  const page = usePage()
  const work = inject(workKey, '')
  const keptFor = inject(keptForKey, () => undefined)
  const uploads = shallowReactive<Upload[]>([])
  const picked = usePicked()
  const copies: string[] = []
  const waiting = useWaiting(uploads)
  waiting.start()
  // Under an option that is not chosen, files go on their way, but the form does not wait for them.
  onDeactivated(waiting.stop)
  onActivated(waiting.start)

  onScopeDispose(() => {
    for (const { stop } of uploads) stop.abort()
    // Stored photos may show the phone's copy as long as their page is open.
    if (!openPages.value.includes(page)) for (const copy of copies) URL.revokeObjectURL(copy)
  })

  function copyOf(file: File) {
    const copy = URL.createObjectURL(file)
    copies.push(copy)
    return copy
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
      fault: '',
      url: '',
      kept,
      isKept: false,
      raw,
      stop: new AbortController(),
    })

  /** `ready`: the files are as they shall be sent. */
  function add(kind: FileKind, files: File[], ready = !prepare) {
    const filled = files.filter(({ size }) => size)
    if (filled.length < files.length) showToast('文件为空，未添加')
    const added = filled.map(file => Object.assign(newUpload(kind, file), { blob_url: copyOf(file), ready }))
    uploads.push(...added)
    return send(added)
  }

  function remove(upload: Upload) {
    upload.stop.abort()
    uploads.splice(uploads.indexOf(upload), 1)
    void forget(...keptNamesOf(upload))
  }

  async function takeUp(files: WaitingFile[]) {
    const isOwn = ({ row }: WaitingFile) => row === picked.row
    const own = files.filter(isOwn)
    if (!own.length) return
    resumeFiles(
      work,
      files.filter(file => !isOwn(file)),
    )
    const left = own.map(({ kind, fileName = '', kept, raw }) => newUpload(kind, new File([], fileName), kept, raw))
    uploads.push(...left)
    await Promise.all(left.map(resume))
  }

  /** A file that the phone still reads, or works on, stands in its field meanwhile, and the user may remove it. */
  async function resume(upload: Upload) {
    const { kept, raw } = upload
    const late = beingTakenIn.get(kept!)
    await late?.done.catch(({ message }: Error) => showToast(message))
    const done = late?.file() ?? (await findKept(kept))
    const found = done ?? (await findKept(raw?.kept))
    if (!uploads.includes(upload)) return forget(...keptNamesOf(upload))
    // The page was left again.
    if (upload.stop.signal.aborted) return
    if (!found) return remove(upload)
    const file = new File([found], upload.file.name || found.name, { type: found.type })
    Object.assign(upload, { file, blob_url: copyOf(file), ready: !!done, isKept: !!done && !late })
    await send([upload])
  }
  watch(() => resumedAt(work), takeUp, { immediate: true })

  /** Sends these files and looks at them when all are through: what is stored moves to the field. */
  async function send(batch: Upload[]) {
    for (const upload of batch) Object.assign(upload, { state: WAITING, fault: '' })
    await Promise.all(batch.map(sendOne))
    // What was tried again meanwhile has moved already, or is still on its way.
    const sent = batch.filter(upload => uploads.includes(upload) && !upload.stop.signal.aborted)
    const arrived = sent.filter(({ url }) => url)
    const failed = sent.filter(({ fault }) => fault)
    if (arrived.length) {
      for (const upload of arrived) uploads.splice(uploads.indexOf(upload), 1)
      void forget(...arrived.flatMap(keptNamesOf))
      keep(arrived)
      // What was just taken is in the album too, should it never find a network.
      if (keptFor() && onPhone && arrived[0]!.kind === 'image') void saveToAlbum(arrived[0]!.blob_url)
    }
    // Unlike other toasts it comes while the user is busy with something else, so taps go on.
    if (failed.length) showToast(`${failed.length}个文件${keptFor() ? '保存' : '上传'}失败：${failed[0]!.fault}`)
    else if (arrived.length) showToast(keptFor() ? '已保存到手机' : '上传成功')
  }

  async function sendOne(upload: Upload) {
    const { signal } = upload.stop
    const say = (state: string) => (upload.state = state)
    try {
      const done = takeIn(upload, say)
      const { kept } = upload
      if (kept) beingTakenIn.set(kept, { done, file: () => (upload.ready ? upload.file : undefined) })
      await done.finally(() => beingTakenIn.delete(kept!))
      if (upload.url || signal.aborted) return
      await withRoom(async () => {
        say('上传中')
        const onProgress = (percent: number) => say(`${percent}%`)
        upload.url = await storeFile(cloud ? 'file' : upload.kind, upload.file, { onProgress, signal, cloud, path })
      })
    } catch (error) {
      upload.fault = (error as Error).message
    }
  }

  /** Makes a file as it shall be sent and puts it on the phone: then the app, the page or the login may end. */
  async function takeIn(upload: Upload, say: (state: string) => void) {
    // At once, however long the queue is: what is written on a photo is true now.
    if (!upload.ready) {
      const { raw } = upload
      if (raw) void keepFileAs(raw.kept, upload.file).catch(() => {})
      upload.file = await prepare!(upload.file, say, raw && new Date(raw.taken))
      // Once its form was left, nobody looks at it any more.
      if (!upload.stop.signal.aborted) upload.blob_url = copyOf(upload.file)
      upload.ready = true
      say(WAITING)
    }
    const owner = keptFor()
    if (owner && !upload.stop.signal.aborted) upload.url = await keepOnPhone(upload.file, owner)
    // The record does not hear of a file after its form was left.
    if (!upload.url || upload.stop.signal.aborted) await keepWaiting(upload)
  }

  /** A full phone keeps nobody from working. */
  async function keepWaiting(upload: Upload) {
    if (!upload.kept || upload.isKept) return
    try {
      await keepFileAs(upload.kept, upload.file)
      upload.isKept = true
      // The user removed it meanwhile.
      if (!uploads.includes(upload)) await forget(...keptNamesOf(upload))
    } catch {
      upload.kept = undefined
    }
  }

  return { uploads, add, remove, retry: (upload: Upload) => send([upload]) }
}

const findKept = (name?: string) => (name ? keptFile(name).catch(() => undefined) : undefined)

async function keepOnPhone(file: File, owner: string) {
  try {
    return await keepFile(file, owner)
  } catch {
    throw new Error('手机存储空间不足')
  }
}
