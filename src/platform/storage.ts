import { showToast } from 'vant'
import 'vant/es/toast/style'
import { makeQueue } from './queue'
import { onPhone } from './system'

/**
 * The phone's small key-value store. It is synchronous and holds JSON values. A phone short of space may clear it, so
 * there a copy lies in files that no backup takes along.
 */

export function readAll(): Record<string, unknown> {
  return Object.fromEntries(Object.keys(localStorage).map(key => [key, parse(localStorage.getItem(key))]))
}

let full = false

export function write(key: string, value: unknown) {
  if (value === undefined) return remove(key)
  const text = JSON.stringify(value)
  try {
    localStorage.setItem(key, text)
  } catch (error) {
    console.warn('not stored', key, (error as Error).name)
    // The app goes on with what it has in memory.
    if (!full) showToast('手机存储空间不足，新内容在应用关闭后会丢失，请尽快清理')
    full = true
  }
  copy(({ keepValue }) => keepValue(COPIES + key, text))
}

export function remove(key: string) {
  localStorage.removeItem(key)
  copy(({ forget }) => forget([COPIES + key]))
}

const COPIES = 'stored/'
const inTurn = makeQueue()

/** The copy takes the changes one after the other, so that the last one holds. */
function copy(change: (files: typeof import('./keptFiles')) => Promise<void>) {
  if (!onPhone) return
  void inTurn(async () => {
    const files = await import('./keptFiles')
    await change(files).catch(error => console.warn('not copied', error))
  })
}

/** Brings a cleared store back from its copy. Tells whether it had to: then the app has to start anew. */
export async function restore(): Promise<boolean> {
  if (!onPhone || Object.keys(localStorage).length) return false
  const { keptValues } = await import('./keptFiles')
  const copies = await keptValues('stored', () => true)
  for (const [name, text] of copies) localStorage.setItem(name.slice(COPIES.length), String(text))
  return copies.size > 0
}

/** Calls back when another window of the app changed a key; undefined stands for one that is not there. */
export function onOutsideChange(changed: (key: string, now: unknown, before: unknown) => void) {
  addEventListener('storage', ({ key, newValue, oldValue }) => key && changed(key, parse(newValue), parse(oldValue)))
}

function parse(text: string | null): unknown {
  try {
    return JSON.parse(text ?? '')
  } catch {
    return undefined
  }
}
