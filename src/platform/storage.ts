import type { PreferencesPlugin } from '@capacitor/preferences'
import { onPhone } from './system'

/**
 * The phone's small key-value store. It is synchronous and holds JSON values. A phone short of space may clear it, so
 * there a copy lies in the system's own preferences.
 */

export function readAll(): Record<string, unknown> {
  return Object.fromEntries(Object.keys(localStorage).map(key => [key, parse(localStorage.getItem(key))]))
}

export function write(key: string, value: unknown) {
  const text = JSON.stringify(value)
  localStorage.setItem(key, text)
  copy(preferences => preferences.set({ key, value: text }))
}

export function remove(key: string) {
  localStorage.removeItem(key)
  copy(preferences => preferences.remove({ key }))
}

let copied: Promise<void> = Promise.resolve()

/** The copy takes the changes one after the other, so that the last one holds. */
function copy(change: (preferences: PreferencesPlugin) => Promise<void>) {
  if (!onPhone) return
  copied = copied.then(async () => {
    const { Preferences } = await import('@capacitor/preferences')
    await change(Preferences).catch(error => console.warn('not copied', error))
  })
}

/** Brings a cleared store back from its copy. Tells whether it had to: then the app has to start anew. */
export async function restore(): Promise<boolean> {
  if (!onPhone || Object.keys(localStorage).length) return false
  const { Preferences } = await import('@capacitor/preferences')
  const { keys } = await Preferences.keys()
  for (const key of keys) {
    const { value } = await Preferences.get({ key })
    if (value !== null) localStorage.setItem(key, value)
  }
  return keys.length > 0
}

/** Calls back when another window of the app changed a key. */
export function onOutsideChange(changed: (key: string | null, value: unknown) => void) {
  addEventListener('storage', event => changed(event.key, parse(event.newValue)))
}

function parse(text: string | null): unknown {
  try {
    return text === null ? undefined : JSON.parse(text)
  } catch {
    return text
  }
}
