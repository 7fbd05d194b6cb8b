import { createStore, delMany, get, promisifyRequest, set, setMany } from 'idb-keyval'
import { isNative } from './system'

/**
 * The phone's persistent store for files and values, such as work done offline. Names are like paths. On phones, the
 * data is in files, since a phone short of space may clear a browser's database.
 */

/** Returns a new name for a file: its owner, an id and the file's extension. */
export function newName({ name, type }: File, owner: string): string {
  const extension = /\.\w+$/.exec(name)?.[0] ?? `.${type.split(/[/+;]/)[1] ?? ''}`
  return `${owner}.${crypto.randomUUID()}${extension}`
}

/** Saves a file of `owner` and returns its name. Throws if the phone is full. */
export async function saveFile(file: File, owner: string): Promise<string> {
  const name = newName(file, owner)
  await saveFileAs(name, file)
  return name
}

/** Saves a file, either completely or not at all. Throws if the phone is full. */
export async function saveFileAs(name: string, file: File): Promise<void> {
  await (isNative ? (await loadNativeStore()).saveFile(name, file) : set(name, file, getStore()))
}

export async function readFile(name: string): Promise<File | undefined> {
  return isNative ? (await loadNativeStore()).readFile(name) : get<File>(name, getStore())
}

/** Returns an address of a saved file, valid until the app ends. In browsers, each call creates another one. */
export async function savedUrl(name: string): Promise<string | undefined> {
  if (isNative) return (await loadNativeStore()).addressOf(name)
  const file = await readFile(name)
  return file && URL.createObjectURL(file)
}

/** Saves a JSON value in place of an earlier one, either completely or not at all. */
export async function saveValue(name: string, value: unknown): Promise<void> {
  await (isNative ? (await loadNativeStore()).saveValue(name, value) : set(name, value, getStore()))
}

/** Saves several values at once. In browsers, that's hardly slower than one. */
export async function saveValues(values: [name: string, value: unknown][]): Promise<void> {
  if (!isNative) return setMany(values, getStore())
  const { saveValue } = await loadNativeStore()
  await Promise.all(values.map(([name, value]) => saveValue(name, value)))
}

export async function readValue<Value>(name: string): Promise<Value | undefined> {
  return isNative ? (await loadNativeStore()).readValue(name) : get<Value>(name, getStore())
}

/** Returns the wanted values of a folder. Browsers read them all at once, as one by one takes far longer. */
export async function readValues(folder: string, isWanted: (name: string) => boolean): Promise<Map<string, unknown>> {
  if (isNative) return (await loadNativeStore()).readValues(folder, isWanted)
  const [names, values] = await getStore()('readonly', store =>
    Promise.all([promisifyRequest(store.getAllKeys(keysIn(folder))), promisifyRequest(store.getAll(keysIn(folder)))]),
  )
  return new Map(names.map((name, index) => [String(name), values[index]] as const).filter(([name]) => isWanted(name)))
}

/** Returns all names in a folder and its subfolders. */
export async function listNames(folder: string): Promise<string[]> {
  if (isNative) return (await loadNativeStore()).listNames(folder)
  return getStore()('readonly', store => promisifyRequest(store.getAllKeys(keysIn(folder)) as IDBRequest<string[]>))
}

/** The range of all names that begin with the folder and a slash. It ends at 0, the character after the slash. */
const keysIn = (folder: string) => IDBKeyRange.bound(`${folder}/`, `${folder}0`, false, true)

export async function deleteSaved(...names: string[]): Promise<void> {
  if (!names.length) return
  await (isNative ? (await loadNativeStore()).deleteSaved(names) : delMany(names, getStore()))
}

const loadNativeStore = () => import('./nativeFileStore')

let openedStore: ReturnType<typeof createStore> | undefined
function getStore() {
  // Browsers may clear storage unless asked to keep it.
  if (!openedStore) void navigator.storage?.persist?.()
  return (openedStore ??= createStore('files', 'files'))
}
