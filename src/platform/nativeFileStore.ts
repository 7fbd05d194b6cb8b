import { Capacitor } from '@capacitor/core'
import { Directory, Encoding, Filesystem } from '@capacitor/filesystem'
import { writeFile } from './phoneFiles'

/** The native half of `fileStore`: files in a folder of the app that isn't backed up. */

const directory = Directory.LibraryNoCloud

/** A name may come from another user's record. Whatever it contains, the file stays in this folder. */
const pathOf = (name: string) => `kept/${name.split('/').map(encodePart).join('/')}`

/** Dots alone would lead out of the folder. */
const encodePart = (part: string) => (/^\.+$/.test(part) ? '_' : encodeURIComponent(part))

export async function saveFile(name: string, file: File) {
  const partial = `${name}.half`
  try {
    await writeFile(file, pathOf(partial), directory)
    await Filesystem.rename({ from: pathOf(partial), to: pathOf(name), directory, toDirectory: directory })
  } catch (error) {
    // A partial file would only waste space.
    await deleteSaved([partial])
    throw error
  }
}

export async function addressOf(name: string): Promise<string> {
  const { uri } = await Filesystem.getUri({ path: pathOf(name), directory })
  return Capacitor.convertFileSrc(uri)
}

export async function readFile(name: string): Promise<File | undefined> {
  const exists = await Filesystem.stat({ path: pathOf(name), directory }).catch(() => undefined)
  if (!exists) return undefined
  const bytes = await (await fetch(await addressOf(name))).blob()
  return new File([bytes], name.split('/').at(-1)!, { type: bytes.type })
}

/** A new value is written beside the old one and then replaces it, as the app may end at any moment. */
const NEW = '.new'

export async function saveValue(name: string, value: unknown) {
  const path = pathOf(name)
  const data = JSON.stringify(value)
  await Filesystem.writeFile({ path: path + NEW, directory, data, encoding: Encoding.UTF8, recursive: true })
  await Filesystem.rename({ from: path + NEW, to: path, directory, toDirectory: directory })
}

export async function readValue<Value>(name: string): Promise<Value | undefined> {
  const path = pathOf(name)
  return (await read(path)) ?? (await read(path + NEW))
}

export async function readValues(folder: string, isWanted: (name: string) => boolean) {
  const names = (await listNames(folder)).filter(isWanted)
  const values = await Promise.all(names.map(async name => [name, await readValue(name)] as const))
  return new Map(values.filter(([, value]) => value !== undefined))
}

async function read(path: string) {
  try {
    return JSON.parse((await Filesystem.readFile({ path, directory, encoding: Encoding.UTF8 })).data as string)
  } catch {
    return undefined
  }
}

export async function listNames(folder: string): Promise<string[]> {
  const { files } = await Filesystem.readdir({ path: pathOf(folder), directory }).catch(() => ({ files: [] }))
  const lists = files.map(async ({ name, type }) => {
    const entry = `${folder}/${decodeURIComponent(name)}`
    if (type === 'directory') return listNames(entry)
    const valueName = entry.replace(/\.new$/, '')
    // If the app ended while writing a first value, only an incomplete `.new` exists, which is listed by its own name.
    return [valueName === entry || (await readValue(valueName)) !== undefined ? valueName : entry]
  })
  return [...new Set((await Promise.all(lists)).flat())]
}

export async function deleteSaved(names: string[]) {
  const paths = names.map(pathOf).flatMap(path => [path + NEW, path])
  await Promise.all(paths.map(path => Filesystem.deleteFile({ path, directory }).catch(() => {})))
}
