import dayjs from 'dayjs'
import { onScopeDispose, watch } from 'vue'
import { stored } from '@/api/stored'
import { address } from '@/navigation/history'
import { onPageHide, type Page, usePage } from '@/navigation/stack'
import { forget, keepValue, keptValue } from '@/platform/files'
import { confirm } from '@/ui/dialogs'

type Values = Record<string, unknown>
interface Kept {
  time: number
  values: Values
  /** It was sent, and no answer came. */
  unheard?: boolean
}

const PAUSE = 500
const WEEK = 7 * 24 * 3600 * 1000

/** The phone's own copy of a file ends with the app. */
const textOf = (value: unknown) => JSON.stringify(value, (name, item) => (name === 'blob_url' ? undefined : item))
const read = (text: string | undefined) => (text === undefined ? null : JSON.parse(text))

/** What keeps the values of a page, each told when they are sent; it hears then how that ended. */
const keepers = new WeakMap<Page, Set<(isSaved?: true) => (how: 'saved' | 'unheard') => void>>()

/** What a page holds is sent now. Call the answer when it is saved, or when nobody knows. */
export function sendingUnsaved(page: Page, isSaved?: true) {
  const told = [...(keepers.get(page) ?? [])].map(sending => sending(isSaved))
  return (how: 'saved' | 'unheard') => told.forEach(tell => tell(how))
}

/** What a page held is saved elsewhere. */
export const forgetUnsaved = (page: Page) => sendingUnsaved(page, true)('saved')

/**
 * Keeps on the phone what the user changes in `values`, until it is saved: through a killed app, a reload, an ended
 * login. It is offered again to the same user on the same page, opened for the same thing, and never filled in by itself.
 * `thing` names what the address does not.
 */
export function useUnsaved(values: object, isReady: () => boolean = () => true, thing?: number) {
  const page = usePage()
  const others = keepers.get(page) ?? new Set()
  const { merchant_id, id } = stored.user ?? {}
  const mark = thing ?? others.size
  const place = address(page.route, page.query) + (mark ? `#${mark}` : '')
  const name = `unsaved/${merchant_id}-${id}/${encodeURIComponent(place)}`
  const now = () => Object.fromEntries(Object.entries(values).map(([key, value]) => [key, textOf(value)]))

  /** What nobody would miss. Until it is known what was left from last time, nothing is written over that. */
  let before: Record<string, string | undefined> | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let wrote = false
  let unheard = false

  function write() {
    clearTimeout(timer)
    timer = undefined
    const changed = Object.entries(now()).filter(([key, text]) => text !== before?.[key])
    page.unsaved = changed.length > 0
    // What was left from last time stays until something new takes its place.
    if (!changed.length && !wrote) return
    wrote = true
    const values = Object.fromEntries(changed.map(([key, text]) => [key, read(text)]))
    const kept: Kept = { time: Date.now(), values, unheard }
    // A full phone keeps nobody from working.
    void (changed.length ? keepValue(name, kept) : forget(name)).catch(() => {})
  }

  async function begin() {
    const start = now()
    const kept = await keptValue<Kept>(name).catch(() => undefined)
    if (kept && kept.time > Date.now() - WEEK && (await offers(kept))) {
      unheard = !!kept.unheard
      for (const [key, value] of Object.entries(kept.values)) Reflect.set(values, key, value ?? undefined)
    }
    before = start
  }
  watch(isReady, ready => ready && !before && begin(), { immediate: true })
  watch(
    () => Object.values(values),
    () => before && (timer ??= setTimeout(write, PAUSE)),
  )
  const writeNow = () => before && write()
  onPageHide(writeNow)

  function sending(isSaved?: true) {
    // Whatever happens on the way, it is on the phone.
    if (!isSaved) writeNow()
    const sent = now()
    return (how: 'saved' | 'unheard') => {
      unheard = how === 'unheard'
      if (how === 'saved') before = sent
      wrote = true
      write()
    }
  }
  keepers.set(page, others.add(sending))
  onScopeDispose(() => {
    writeNow()
    others.delete(sending)
  })
}

function offers({ time, unheard }: Kept) {
  const when = dayjs(time).format('M月D日 HH:mm')
  const what = unheard ? '提交的内容没有收到答复，可能已经成功，是否继续填写？' : '填写的内容尚未提交，是否继续填写？'
  return confirm(when + what, { title: '继续填写', confirmButtonText: '继续填写', cancelButtonText: '重新开始' })
}
