import { showToast } from 'vant'
import 'vant/es/toast/style'
import { makeQueue } from './queue'
import { onPhone } from './system'

/**
 * The phone's small key-value store. It is synchronous and holds JSON values. A phone writes it to its disk late, and
 * may clear it when short of space, so there a copy lies in files that no backup takes along.
 */

export function readAll(): Record<string, unknown> {
  return Object.fromEntries(Object.keys(localStorage).map(key => [key, parse(localStorage.getItem(key))]))
}

/** Undefined takes the key away. */
export function write(key: string, value?: unknown) {
  const text = value === undefined ? NOTHING : JSON.stringify(value)
  // The phone may have cleared its store, and not the copy: what is taken away has to go there too.
  if (text !== NOTHING && text === localStorage.getItem(key)) return
  put(key, text)
  copy(key, text)
}

const NOTHING = ''
let full = false

function put(key: string, text: string) {
  if (text === NOTHING) return localStorage.removeItem(key)
  try {
    localStorage.setItem(key, text)
  } catch (error) {
    console.warn('not stored', key, (error as Error).name)
    // The app goes on with what it has in memory.
    if (!full) showToast('手机存储空间不足，请尽快清理')
    full = true
  }
}

const COPIES = 'stored/'
const inTurn = makeQueue()

/** The copy takes the changes one after the other, so that the last one holds. */
function copy(key: string, text: string) {
  if (!onPhone) return
  void inTurn(async () => {
    const { forget, keepValue } = await import('./keptFiles')
    // An older copy would undo the change at the next start: a new login, or a log-out.
    await keepValue(COPIES + key, text).catch(() => forget([COPIES + key]))
  })
}

/** Brings the store in line with its copy, which knows what was written just before the app ended. */
export async function restore() {
  if (!onPhone) return
  const { keptValues } = await import('./keptFiles')
  for (const [name, copied] of await keptValues('stored', () => true)) {
    const [key, text] = [name.slice(COPIES.length), String(copied)]
    const before = localStorage.getItem(key)
    if (text === (before ?? NOTHING)) continue
    put(key, text)
    tell(key, text, before)
  }
}

type Changed = (key: string, now: unknown, before: unknown) => void
const listeners: Changed[] = []
const tell = (key: string, now: string | null, before: string | null) =>
  listeners.forEach(changed => changed(key, parse(now), parse(before)))
addEventListener('storage', ({ key, newValue, oldValue }) => key && tell(key, newValue, oldValue))

/**
 * Calls back when a key was changed otherwise than by this window of the app; undefined stands for one that is not there.
 */
export const onOutsideChange = (changed: Changed) => void listeners.push(changed)

function parse(text: string | null): unknown {
  try {
    return JSON.parse(text ?? '')
  } catch {
    return undefined
  }
}
