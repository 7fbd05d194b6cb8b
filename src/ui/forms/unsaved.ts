import dayjs from 'dayjs'
import { onScopeDispose, provide, watch } from 'vue'
import { onPageHide, usePage } from '@/navigation/stack'
import { askEither } from '@/ui/dialogs'
import { lostFiles, resumeFiles, waitingFiles } from '@/ui/media/waiting'
import { showToast } from '@/ui/toast'
import {
  dropTyped,
  endNamed,
  joinWork,
  type Kept,
  nameOf,
  recall,
  remember,
  type WaitingFile,
  type Work,
  workKey,
} from '@/ui/work'

const PAUSE = 250

/** The phone's own copy of a file ends with the app. */
const textOf = (value: unknown) => JSON.stringify(value, (name, item) => (name === 'blob_url' ? undefined : item))
/** An answer that was typed and deleted again says as little as one that nobody gave. */
const said = (text?: string) => (text === '""' || text === '[]' ? undefined : text)
const read = (text: string | undefined) => (text === undefined ? null : JSON.parse(text))

interface Settings {
  /** The names of values that are kept with the others, but are no reason to keep anything by themselves. */
  aside?: string[]
  /** Whether the values are there: what was left from last time is not offered before. */
  isReady?: () => boolean
  /** Whether what was left still fits the record; unless said otherwise it does. */
  fits?: (values: Record<string, unknown>) => boolean
  /**
   * Puts right what has changed around the values since they were left. `replaced` is what stood there before. Undefined
   * leaves them where they are: they are offered again the next time.
   */
  renew?: (
    values: Record<string, unknown>,
    replaced: Record<string, unknown>,
  ) => Promise<Record<string, unknown> | undefined>
}

/**
 * Keeps on the phone what the user changes in `values`, until that piece of work ends: through a killed app, a reload, an
 * ended login. It is offered again to the same user for the same work, and never filled in by itself.
 */
export function useUnsaved(
  work: Work,
  values: object,
  { aside = [], isReady = () => true, fits, renew }: Settings = {},
): Work {
  const page = usePage()
  const name = nameOf(work)
  provide(workKey, name)
  page.work ??= name
  const readTexts = (from = values) =>
    Object.fromEntries(Object.entries(from).map(([key, value]) => [key, textOf(value)]))

  /** What nobody would miss. Until it is known what was left from last time, nothing is written over that. */
  let before: Record<string, string | undefined> | undefined
  /** What the phone still had of this work when it was opened; gone once the work ends. */
  let left: Kept | undefined
  /** What was sent last. What is taken up from last time counts as such: its answer may still come. */
  let sent: typeof before
  let timer: ReturnType<typeof setTimeout> | undefined
  let wrote = false
  let isTold = false

  async function write() {
    clearTimeout(timer)
    timer = undefined
    if (!before) return
    const differing = Object.entries(readTexts()).filter(([key, text]) => said(text) !== said(before?.[key]))
    const files = waitingFiles(name)
    const holds = files.length > 0 || differing.some(([key]) => !aside.includes(key))
    const changed = holds ? differing : []
    page.unsaved ??= new Set()
    if (holds) page.unsaved.add(name)
    else page.unsaved.delete(name)
    // What was left from last time stays until something new takes its place.
    if (!holds && !wrote) return
    wrote = true
    const values = changed.length ? Object.fromEntries(changed.map(([key, text]) => [key, read(text)])) : undefined
    const replaced = Object.fromEntries(changed.map(([key]) => [key, read(before?.[key])]))
    const hasRoom = await remember(name, { values, replaced, files: files.length ? files : undefined })
    if (hasRoom || isTold) return
    isTold = true
    showToast('手机存储空间不足，请尽快提交以免丢失')
  }

  async function begin() {
    const start = readTexts()
    left = await recall(name)
    if (left?.values && fits?.(left.values) === false) await endNamed(name)
    else if (left?.values || left?.files) {
      const { files = [], values: entered = {}, replaced = {} } = left
      const lost = await lostFiles(files).catch(() => files)
      const goesOn = await offerAgain(left, lost, () => dropTyped(name))
      const renewed = goesOn && (renew ? await renew(entered, replaced) : entered)
      // The work may have ended meanwhile, or the page was left.
      if (renewed && left) {
        for (const [key, value] of Object.entries(renewed)) Reflect.set(values, key, value ?? undefined)
        sent = readTexts()
        // Not before the values: these would take the place of what has arrived.
        resumeFiles(
          name,
          files.filter(file => !lost.includes(file)),
        )
      }
    }
    before = start
  }
  watch(isReady, ready => ready && !before && begin(), { immediate: true })
  watch(
    () => Object.values(values),
    () => before && (timer ??= setTimeout(write, PAUSE)),
  )
  watch(() => JSON.stringify(waitingFiles(name)), write)
  onPageHide(write)

  const part = joinWork(name, {
    async sends() {
      const now = (sent = readTexts())
      await write()
      return JSON.stringify(now)
    },
    rebase: values => void (before &&= { ...before, ...readTexts(values) }),
    holds: text => [sent, readTexts()].some(texts => JSON.stringify(texts) === text),
    ended(how) {
      left = undefined
      if (!before) return
      // A form that was opened after the save was sent holds nothing of it.
      before = how === 'saved' ? (sent ?? before) : readTexts()
      void write()
    },
  })
  onScopeDispose(() => {
    left = undefined
    void write()
    resumeFiles(name, [])
    part()
    page.unsaved?.delete(name)
  })
  return work
}

/** Who leaves the question with neither answer is asked again the next time. */
async function offerAgain({ time, unheard }: Kept, lostFiles: WaitingFile[], startAnew: () => Promise<void>) {
  const when = dayjs(time).format('M月D日 HH:mm')
  const what = unheard ? '的提交可能已经成功，请先核对。是否继续填写？' : '填写的内容尚未提交，是否继续填写？'
  const lost = lostFiles.map(({ name }) => name)
  const missing = [...new Set(lost)].map(
    name => `\n“${name}”有${lost.filter(one => one === name).length}个文件未上传，请重新添加。`,
  )
  const goesOn = await askEither(when + what + missing.join(''), ['继续填写', '重新填写'], '继续填写')
  if (goesOn === false) void startAnew()
  return goesOn
}
