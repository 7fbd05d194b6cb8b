import { createStore, del, get, set } from 'idb-keyval'
import { makeQueue } from './queue'
import { isNative } from './system'

/**
 * Stores secrets such as a password: in the phone's keychain, or in a browser encrypted with a key that scripts can't
 * export. If neither works, nothing is stored.
 */

export async function readSecret(name: string): Promise<string | undefined> {
  try {
    return await vault.read(name)
  } catch (error) {
    console.warn('secret not read', error)
    return undefined
  }
}

/** Queues writes and removals: a secret that is removed at once must not be written afterwards. */
const inTurn = makeQueue()

export async function writeSecret(name: string, value: string): Promise<void> {
  try {
    await inTurn(() => vault.write(name, value))
  } catch (error) {
    console.warn('secret not saved', error)
  }
}

export async function removeSecret(name: string): Promise<void> {
  try {
    await inTurn(() => vault.remove(name))
  } catch (error) {
    console.warn('secret not removed', error)
  }
}

const keychain = {
  async read(name: string) {
    const { SecureStorage } = await import('@aparajita/capacitor-secure-storage')
    return (await SecureStorage.getItem(name)) ?? undefined
  },
  async write(name: string, value: string) {
    const { KeychainAccess, SecureStorage } = await import('@aparajita/capacitor-secure-storage')
    // Keeps backups from copying the secret to another phone.
    await SecureStorage.setDefaultKeychainAccess(KeychainAccess.whenUnlockedThisDeviceOnly)
    await SecureStorage.setItem(name, value)
  },
  async remove(name: string) {
    const { SecureStorage } = await import('@aparajita/capacitor-secure-storage')
    await SecureStorage.removeItem(name)
  },
}

interface Sealed {
  iv: Uint8Array<ArrayBuffer>
  data: ArrayBuffer
}

/** The name under which the browser stores the encryption key. */
const KEY = 'key'
const sealedName = (name: string) => `secret:${name}`

const browserVault = {
  async read(name: string) {
    const sealed = await get<Sealed>(sealedName(name), getStore())
    if (!sealed) return undefined
    const data = await crypto.subtle.decrypt({ name: 'AES-GCM', iv: sealed.iv }, await getKey(), sealed.data)
    return new TextDecoder().decode(data)
  },
  async write(name: string, value: string) {
    const iv = crypto.getRandomValues(new Uint8Array(12))
    const data = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await getKey(), new TextEncoder().encode(value))
    await set(sealedName(name), { iv, data } satisfies Sealed, getStore())
  },
  remove: (name: string) => del(sealedName(name), getStore()),
}

let openedStore: ReturnType<typeof createStore> | undefined
const getStore = () => (openedStore ??= createStore('credentials', 'credentials'))

async function getKey(): Promise<CryptoKey> {
  const saved = await get<CryptoKey>(KEY, getStore())
  if (saved) return saved
  const created = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])
  await set(KEY, created, getStore())
  return created
}

const vault = isNative ? keychain : browserVault
