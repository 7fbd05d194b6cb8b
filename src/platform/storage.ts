/** The phone's small key-value store. It is synchronous and holds JSON values. */

export function readAll(): Record<string, unknown> {
  return Object.fromEntries(Object.keys(localStorage).map(key => [key, parse(localStorage.getItem(key))]))
}

export function write(key: string, value: unknown) {
  localStorage.setItem(key, JSON.stringify(value))
}

export function remove(key: string) {
  localStorage.removeItem(key)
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
