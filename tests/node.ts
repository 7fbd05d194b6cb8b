/** The phone's store, as far as the app uses it. */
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
