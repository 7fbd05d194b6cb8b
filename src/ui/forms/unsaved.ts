import dayjs from 'dayjs'
import { onScopeDispose, watch } from 'vue'
import { stored } from '@/api/stored'
import { address, type Query } from '@/navigation/history'
import { onPageHide, type Page, usePage } from '@/navigation/stack'
import { forget, keepValue, keptNames, keptValue, keptValues } from '@/platform/files'
import { confirm } from '@/ui/dialogs'
import { lostFiles, resumeFiles, WAITING_FILES, type WaitingFile, waitingFiles } from '@/ui/media/uploads'

type Values = Record<string, unknown>
interface Kept {
  time: number
  values: Values
  /** The answers were sent, and the server's reply never came. */
  unheard?: boolean
  /** Files that were not stored yet. */
  files?: WaitingFile[]
}

const PAUSE = 250
const WEEK = 7 * 24 * 3600 * 1000

/** The phone's own copy of a file ends with the app. */
const textOf = (value: unknown) => JSON.stringify(value, (name, item) => (name === 'blob_url' ? undefined : item))
const read = (text: string | undefined) => (text === undefined ? null : JSON.parse(text))

/** Once a start, what nobody has taken up for a week makes room, and so do files that belong to nothing. */
let tidied: Promise<void> | undefined
async function tidy() {
  const files = await keptNames(WAITING_FILES)
  const all = [...(await keptValues('unsaved', () => true))] as [string, Kept][]
  const isOld = ({ time }: Kept) => time < Date.now() - WEEK
  const wanted = all.flatMap(([, kept]) => (isOld(kept) ? [] : (kept.files ?? []).map(file => file.kept)))
  const old = all.filter(([, kept]) => isOld(kept)).map(([name]) => name)
  await forget(...old, ...files.filter(name => !wanted.includes(name)))
}

/** How a save ended: it was taken, it was not, or nobody knows. */
type End = 'saved' | 'refused' | 'unheard'

/** Keeps the values of a page through a save. */
interface Keeper {
  send: () => Promise<void>
  end: (how: End) => void
}
const keepers = new WeakMap<Page, Set<Keeper>>()
const keepersOf = (page: Page) => [...(keepers.get(page) ?? [])]

/**
 * What a page holds is sent now. Until it is known how that ended, the phone takes it for unheard: the app may end on the
 * way. Call the answer when it is known.
 */
export async function sendingUnsaved(page: Page) {
  const sent = keepersOf(page)
  await Promise.all(sent.map(keeper => keeper.send()))
  return (how: End) => sent.forEach(keeper => keeper.end(how))
}

/** What a page held is saved elsewhere. */
export const forgetUnsaved = (page: Page) => keepersOf(page).forEach(keeper => keeper.end('saved'))

interface Settings {
  /** Whether the values are there: what was left from last time is not offered before. */
  isReady?: () => boolean
  /** Names what the address does not. */
  thing?: number
  /** What the values are about, where several addresses lead to it. */
  about?: Query
}

/**
 * Keeps on the phone what the user changes in `values`, until it is saved: through a killed app, a reload, an ended
 * login. It is offered again to the same user on the same page, opened for the same thing, and never filled in by itself.
 */
export function useUnsaved(values: object, { isReady = () => true, thing, about }: Settings = {}) {
  const page = usePage()
  const others = keepers.get(page) ?? new Set()
  /** What concerns the whole page is kept once. */
  const isFirst = !others.size
  const { merchant_id, id } = stored.user ?? {}
  const mark = thing ?? others.size
  const place = address(page.route, about ?? page.query) + (mark ? `#${mark}` : '')
  const name = `unsaved/${merchant_id}-${id}/${encodeURIComponent(place)}`
  const readTexts = () => Object.fromEntries(Object.entries(values).map(([key, value]) => [key, textOf(value)]))
  const findWaiting = () => (isFirst ? waitingFiles(page) : [])

  /** What nobody would miss. Until it is known what was left from last time, nothing is written over that. */
  let before: Record<string, string | undefined> | undefined
  let sent: typeof before
  let timer: ReturnType<typeof setTimeout> | undefined
  let wrote = false
  let unheard = false

  async function write() {
    clearTimeout(timer)
    timer = undefined
    if (!before) return
    const changed = Object.entries(readTexts()).filter(([key, text]) => text !== before?.[key])
    const files = findWaiting()
    const holds = changed.length > 0 || files.length > 0
    page.unsaved = holds
    const isWorthIt = holds || (unheard && isFirst)
    // What was left from last time stays until something new takes its place.
    if (!isWorthIt && !wrote) return
    wrote = true
    const values = Object.fromEntries(changed.map(([key, text]) => [key, read(text)]))
    const kept: Kept = { time: Date.now(), values, unheard, files }
    // A full phone keeps nobody from working.
    await (isWorthIt ? keepValue(name, kept) : forget(name)).catch(() => {})
  }

  async function begin() {
    const start = readTexts()
    tidied ??= tidy().catch(error => console.warn('not tidied', error))
    await tidied
    const kept = await keptValue<Kept>(name).catch(() => undefined)
    const files = kept?.files ?? []
    const lost = await lostFiles(files).catch(() => files)
    if (kept && kept.time > Date.now() - WEEK && (await offerAgain(kept, lost))) {
      unheard = !!kept.unheard
      resumeFiles(
        page,
        files.filter(file => !lost.includes(file)),
      )
      for (const [key, value] of Object.entries(kept.values)) Reflect.set(values, key, value ?? undefined)
    }
    before = start
  }
  watch(isReady, ready => ready && !before && begin(), { immediate: true })
  watch(
    () => Object.values(values),
    () => before && (timer ??= setTimeout(write, PAUSE)),
  )
  watch(() => JSON.stringify(findWaiting()), write)
  onPageHide(write)

  const keeper: Keeper = {
    send() {
      sent = readTexts()
      unheard = true
      return write()
    },
    end(how) {
      if (!before) return
      unheard = how === 'unheard'
      if (how === 'saved') before = sent ?? readTexts()
      sent = undefined
      wrote = true
      void write()
    },
  }
  keepers.set(page, others.add(keeper))
  onScopeDispose(() => {
    void write()
    others.delete(keeper)
  })
}

function offerAgain({ time, unheard }: Kept, lostFiles: WaitingFile[]) {
  const when = dayjs(time).format('M月D日 HH:mm')
  const what = unheard ? '提交的内容没有收到答复，可能已经成功，是否继续填写？' : '填写的内容尚未提交，是否继续填写？'
  const lost = lostFiles.map(({ name }) => name)
  const missing = [...new Set(lost)].map(
    name => `\n${name}中有${lost.filter(one => one === name).length}个文件没有上传，请重新添加。`,
  )
  return confirm(when + what + missing.join(''), {
    title: '继续填写',
    confirmButtonText: '继续填写',
    cancelButtonText: '重新开始',
  })
}
