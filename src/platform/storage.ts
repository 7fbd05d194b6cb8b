import { showToast } from 'vant'
import 'vant/es/toast/style'
import { makeQueue } from './queue'
import { isNative } from './system'

/**
 * The phone's small key-value store: synchronous, with JSON values. Phones write it to disk late, and may clear it when
 * short of space, so they also keep a copy in files that aren't backed up.
 */

export function readAll(): Record<string, unknown> {
  return Object.fromEntries(Object.keys(localStorage).map(key => [key, parse(localStorage.getItem(key))]))
}

/** Undefined removes the key. */
export function write(key: string, value?: unknown) {
  const text = value === undefined ? REMOVED : JSON.stringify(value)
  // Removals always go to the copy: the phone may have cleared its store, but not the copy.
  if (text !== REMOVED && text === localStorage.getItem(key)) return
  put(key, text)
  writeCopy(key, text)
}

/** Written to the copy for a removed value. JSON texts are never empty. */
const REMOVED = ''
/** Whether the user has been told that the phone's storage is full. */
let hasWarned = false

function put(key: string, text: string) {
  if (text === REMOVED) return localStorage.removeItem(key)
  try {
    localStorage.setItem(key, text)
  } catch (error) {
    console.warn('not stored', key, (error as Error).name)
    // The app goes on with the values in memory.
    if (!hasWarned) showToast('手机存储空间不足，请尽快清理')
    hasWarned = true
  }
}

/** The folder of the copy, with one file for each key. */
const COPIES = 'stored/'
const inTurn = makeQueue()

/** Queues changes of the copy, so that the last one wins. */
function writeCopy(key: string, text: string) {
  if (!isNative) return
  void inTurn(async () => {
    const { deleteSaved, saveValue } = await import('./nativeFileStore')
    // An older copy would undo this change at the next start, for example a login or logout.
    await saveValue(COPIES + key, text).catch(() => deleteSaved([COPIES + key]))
  })
}

/** Updates the store from its copy, which has the values written just before the app ended. */
export async function restore() {
  if (!isNative) return
  const { readValues } = await import('./nativeFileStore')
  for (const [name, copied] of await readValues('stored', () => true)) {
    const [key, text] = [name.slice(COPIES.length), String(copied)]
    const before = localStorage.getItem(key)
    if (text === (before ?? REMOVED)) continue
    put(key, text)
    notifyListeners(key, text, before)
  }
}

type ChangeListener = (key: string, now: unknown, before: unknown) => void
const listeners: ChangeListener[] = []
const notifyListeners = (key: string, now: string | null, before: string | null) =>
  listeners.forEach(listener => listener(key, parse(now), parse(before)))
addEventListener('storage', ({ key, newValue, oldValue }) => key && notifyListeners(key, newValue, oldValue))

/** Calls back when a key was changed by another window or from the copy. Missing values are undefined. */
export const onOutsideChange = (listener: ChangeListener) => void listeners.push(listener)

function parse(text: string | null): unknown {
  try {
    return JSON.parse(text ?? '')
  } catch {
    return undefined
  }
}
