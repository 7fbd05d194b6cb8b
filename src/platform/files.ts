import { createStore, delMany, get, promisifyRequest, set, setMany } from 'idb-keyval'
import { onPhone } from './system'

/**
 * Files and values that outlive the app, such as work done without a network. Their names are like paths; they stay
 * until they are forgotten. A phone short of space may clear a browser's database, so there they are files.
 */

/** A new name for a file of its owner: the owner's, an id and the file's ending. */
export function newName({ name, type }: File, owner: string): string {
  const ending = /\.\w+$/.exec(name)?.[0] ?? `.${type.split(/[/+;]/)[1] ?? ''}`
  return `${owner}.${crypto.randomUUID()}${ending}`
}

/** Keeps a file of its owner and gives its name. Throws when the phone is full. */
export async function keepFile(file: File, owner: string): Promise<string> {
  const name = newName(file, owner)
  await keepFileAs(name, file)
  return name
}

/** Keeps a file, which is there whole or not at all. Throws when the phone is full. */
export async function keepFileAs(name: string, file: File): Promise<void> {
  await (onPhone ? (await phone()).keepFile(name, file) : set(name, file, drawer()))
}

export async function keptFile(name: string): Promise<File | undefined> {
  return onPhone ? (await phone()).keptFile(name) : get<File>(name, drawer())
}

const urls = new Map<string, Promise<string | undefined>>()

/** The address under which the app shows a kept file, as long as it runs. */
export function keptUrl(name: string): Promise<string | undefined> {
  if (!urls.has(name)) urls.set(name, urlOf(name))
  return urls.get(name)!
}

async function urlOf(name: string) {
  if (onPhone) return (await phone()).addressOf(name)
  const file = await keptFile(name)
  return file && URL.createObjectURL(file)
}

/** Keeps a value, which JSON can hold, in the place of an earlier one. It is there whole or not at all. */
export async function keepValue(name: string, value: unknown): Promise<void> {
  await (onPhone ? (await phone()).keepValue(name, value) : set(name, value, drawer()))
}

/** Several values at once, which takes a browser hardly longer than one. */
export async function keepValues(values: [name: string, value: unknown][]): Promise<void> {
  if (!onPhone) return setMany(values, drawer())
  const { keepValue } = await phone()
  await Promise.all(values.map(([name, value]) => keepValue(name, value)))
}

export async function keptValue<Value>(name: string): Promise<Value | undefined> {
  return onPhone ? (await phone()).keptValue(name) : get<Value>(name, drawer())
}

/** The values in a folder whose names are wanted. A browser reads them all at once: one by one takes far longer. */
export async function keptValues(folder: string, isWanted: (name: string) => boolean): Promise<Map<string, unknown>> {
  if (onPhone) return (await phone()).keptValues(folder, isWanted)
  const [names, values] = await drawer()('readonly', store =>
    Promise.all([promisifyRequest(store.getAllKeys(within(folder))), promisifyRequest(store.getAll(within(folder)))]),
  )
  return new Map(names.map((name, index) => [String(name), values[index]] as const).filter(([name]) => isWanted(name)))
}

/** The names of all that lies in a folder and those below it. */
export async function keptNames(folder: string): Promise<string[]> {
  if (onPhone) return (await phone()).keptNames(folder)
  return drawer()('readonly', store => promisifyRequest(store.getAllKeys(within(folder)) as IDBRequest<string[]>))
}

/** All names that begin with the folder's and a slash, which 0 follows. */
const within = (folder: string) => IDBKeyRange.bound(`${folder}/`, `${folder}0`, false, true)

export async function forget(...names: string[]): Promise<void> {
  if (!names.length) return
  for (const name of names) urls.delete(name)
  await (onPhone ? (await phone()).forget(names) : delMany(names, drawer()))
}

const phone = () => import('./keptFiles')

let opened: ReturnType<typeof createStore> | undefined
function drawer() {
  // A browser clears only what nobody asked it to keep.
  if (!opened) void navigator.storage?.persist?.()
  return (opened ??= createStore('files', 'files'))
}
