import { createStore, del, get, set } from 'idb-keyval'
import { onPhone } from './system'

/**
 * Files that outlive the app, such as photos taken without a network. They stay until they are removed. A phone short
 * of space may clear a browser's database, so there they are files.
 */

/** Keeps a file and gives the id under which it lies. */
export async function keepFile(file: File): Promise<string> {
  const id = crypto.randomUUID()
  if (onPhone) await (await import('./phoneFiles')).keep(id, file)
  else await set(id, file, drawer())
  return id
}

export async function keptFile(id: string): Promise<File | undefined> {
  return onPhone ? (await import('./phoneFiles')).kept(id) : get<File>(id, drawer())
}

export async function forgetFile(id: string): Promise<void> {
  return onPhone ? (await import('./phoneFiles')).forget(id) : del(id, drawer())
}

let opened: ReturnType<typeof createStore> | undefined
const drawer = () => (opened ??= createStore('files', 'files'))
