import { Capacitor } from '@capacitor/core'
import { Directory, Encoding, Filesystem } from '@capacitor/filesystem'

/** What one message to the phone carries; a multiple of 3, so that the Base64 texts need no filling. */
const SLICE = 3 * 2 ** 18

/** Writes a file to the phone and gives its address there. */
export async function writeFile(file: Blob, path: string, directory = Directory.Cache): Promise<string> {
  await Filesystem.writeFile({ path, directory, data: '', recursive: true })
  for (let from = 0; from < file.size; from += SLICE)
    await Filesystem.appendFile({ path, directory, data: await toBase64(file.slice(from, from + SLICE)) })
  return (await Filesystem.getUri({ path, directory })).uri
}

function toBase64(part: Blob) {
  return new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve((reader.result as string).split(',')[1] ?? '')
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(part)
  })
}

/** A kept file lies under its id, beside what else there is to know about it. */
const place = (id: string) => ({ path: `kept/${id}`, directory: Directory.LibraryNoCloud })
const note = (id: string) => ({ ...place(`${id}.json`), encoding: Encoding.UTF8 })

export async function keep(id: string, file: File) {
  const { path, directory } = place(id)
  await writeFile(file, path, directory)
  await Filesystem.writeFile({ ...note(id), data: JSON.stringify({ name: file.name, type: file.type }) })
}

export async function kept(id: string): Promise<File | undefined> {
  const found = await Filesystem.readFile(note(id)).catch(() => undefined)
  if (!found) return undefined
  const { name, type } = JSON.parse(found.data as string) as File
  const { uri } = await Filesystem.getUri(place(id))
  const bytes = await (await fetch(Capacitor.convertFileSrc(uri))).blob()
  return new File([bytes], name, { type })
}

export async function forget(id: string) {
  for (const file of [note(id), place(id)]) await Filesystem.deleteFile(file).catch(() => {})
}
