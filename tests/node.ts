/** The part of `localStorage` that the app uses. */
class MemoryStorage {
  [key: string]: unknown
  getItem(key: string) {
    return Object.hasOwn(this, key) ? this[key] : null
  }
  setItem(key: string, value: string) {
    this[key] = value
  }
  removeItem(key: string) {
    delete this[key]
  }
}

Object.assign(globalThis, {
  localStorage: new MemoryStorage(),
  addEventListener: () => {},
  removeEventListener: () => {},
})
