import dayjs from 'dayjs'
import { onScopeDispose, provide, watch } from 'vue'
import { onPageHide, usePage } from '@/navigation/stack'
import { askEither } from '@/ui/dialogs'
import { lostFiles, pendingFiles, resumeFiles } from '@/ui/media/pendingFiles'
import { showToast } from '@/ui/toast'
import {
  dropInput,
  endNamed,
  type Kept,
  nameOf,
  type PendingFile,
  recall,
  registerForm,
  remember,
  type Work,
  workKey,
} from '@/ui/work'

/** The milliseconds from a change until the draft is written. Changes made meanwhile are written with it. */
const WRITE_DELAY = 250

/** `blob_url` is left out, since it is only valid until the app ends. */
const textOf = (value: unknown) => JSON.stringify(value, (name, item) => (name === 'blob_url' ? undefined : item))
/** An answer that was typed and deleted again counts as missing. */
const textOrNothing = (text?: string) => (text === '""' || text === '[]' ? undefined : text)
const read = (text: string | undefined) => (text === undefined ? null : JSON.parse(text))

interface Settings {
  /** Names of values that are kept with the others, but don't make a draft by themselves. */
  secondary?: string[]
  /** Whether the values have loaded. The draft is not offered before. */
  isReady?: () => boolean
  /** Whether the draft still fits the record; by default it does. */
  fits?: (values: Record<string, unknown>) => boolean
  /**
   * Adapts the draft to what has changed since it was left. `replaced` has the form's values that the draft replaced.
   * Undefined keeps the draft for the next time.
   */
  updateDraft?: (
    values: Record<string, unknown>,
    replaced: Record<string, unknown>,
  ) => Promise<Record<string, unknown> | undefined>
}

/**
 * Keeps the user's changes to `values` on the phone as a draft until the piece of work ends, even if the app is killed
 * or reloaded, or the user logged out. When he returns to the same work, he is asked whether to continue the draft.
 */
export function useUnsaved(
  work: Work,
  values: object,
  { secondary = [], isReady = () => true, fits, updateDraft }: Settings = {},
): Work {
  const page = usePage()
  const name = nameOf(work)
  provide(workKey, name)
  page.work ??= name
  const readTexts = (source = values) =>
    Object.fromEntries(Object.entries(source).map(([key, value]) => [key, textOf(value)]))

  /**
   * The values to compare with: only later changes are drafted. Undefined until the old draft has been offered, so that
   * nothing overwrites it.
   */
  let baseline: Record<string, string | undefined> | undefined
  /** The draft that was found when the form opened; undefined once the work ends. */
  let oldDraft: Kept | undefined
  /** The values last sent. A resumed draft counts as sent, since its answer may still come. */
  let sent: typeof baseline
  let timer: ReturnType<typeof setTimeout> | undefined
  let hasWritten = false
  let isWarned = false

  async function write() {
    clearTimeout(timer)
    timer = undefined
    if (!baseline) return
    const changes = Object.entries(readTexts()).filter(
      ([key, text]) => textOrNothing(text) !== textOrNothing(baseline?.[key]),
    )
    const files = pendingFiles(name)
    const hasInput = files.length > 0 || changes.some(([key]) => !secondary.includes(key))
    const drafted = hasInput ? changes : []
    page.unsaved ??= new Set()
    if (hasInput) page.unsaved.add(name)
    else page.unsaved.delete(name)
    // An old draft stays until something new replaces it.
    if (!hasInput && !hasWritten) return
    hasWritten = true
    const values = drafted.length ? Object.fromEntries(drafted.map(([key, text]) => [key, read(text)])) : undefined
    const replaced = Object.fromEntries(drafted.map(([key]) => [key, read(baseline?.[key])]))
    const hasRoom = await remember(name, { values, replaced, files: files.length ? files : undefined })
    if (hasRoom || isWarned) return
    isWarned = true
    showToast('手机存储空间不足，请尽快提交以免丢失')
  }

  async function begin() {
    const initialTexts = readTexts()
    oldDraft = await recall(name)
    if (oldDraft?.values && fits?.(oldDraft.values) === false) await endNamed(name)
    else if (oldDraft?.values || oldDraft?.files) {
      const { files = [], values: entered = {}, replaced = {} } = oldDraft
      const lost = await lostFiles(files).catch(() => files)
      const isContinued = await offerDraft(oldDraft, lost, () => dropInput(name))
      const updated = isContinued && (updateDraft ? await updateDraft(entered, replaced) : entered)
      // The work may have ended meanwhile, or the page was left.
      if (updated && oldDraft) {
        for (const [key, value] of Object.entries(updated)) Reflect.set(values, key, value ?? undefined)
        sent = readTexts()
        // Only now, since setting the values would overwrite files that are uploaded already.
        resumeFiles(
          name,
          files.filter(file => !lost.includes(file)),
        )
      }
    }
    baseline = initialTexts
  }
  watch(isReady, ready => ready && !baseline && begin(), { immediate: true })
  watch(
    () => Object.values(values),
    () => baseline && (timer ??= setTimeout(write, WRITE_DELAY)),
  )
  watch(() => JSON.stringify(pendingFiles(name)), write)
  onPageHide(write)

  const unregister = registerForm(name, {
    async snapshot() {
      const texts = (sent = readTexts())
      await write()
      return JSON.stringify(texts)
    },
    rebase: values => void (baseline &&= { ...baseline, ...readTexts(values) }),
    matches: text => [sent, readTexts()].some(texts => JSON.stringify(texts) === text),
    end(how) {
      oldDraft = undefined
      if (!baseline) return
      // A form that was opened after the save was sent has sent nothing itself.
      baseline = how === 'saved' ? (sent ?? baseline) : readTexts()
      void write()
    },
  })
  onScopeDispose(() => {
    oldDraft = undefined
    void write()
    resumeFiles(name, [])
    unregister()
    page.unsaved?.delete(name)
  })
  return work
}

/** Offers the draft. If the user chooses neither answer, he is asked again next time. */
async function offerDraft({ time, unanswered }: Kept, lostFiles: PendingFile[], startOver: () => Promise<void>) {
  const when = dayjs(time).format('M月D日 HH:mm')
  const what = unanswered ? '的提交可能已经成功，请先核对。是否继续填写？' : '填写的内容尚未提交，是否继续填写？'
  const rowNames = lostFiles.map(({ name }) => name)
  const missing = [...new Set(rowNames)].map(
    name => `\n“${name}”有${rowNames.filter(rowName => rowName === name).length}个文件未上传，请重新添加。`,
  )
  const isContinued = await askEither(when + what + missing.join(''), ['继续填写', '重新填写'], '继续填写')
  if (isContinued === false) void startOver()
  return isContinued
}
