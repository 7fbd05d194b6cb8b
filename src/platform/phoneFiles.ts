import { Directory, Filesystem } from '@capacitor/filesystem'

/** What one message to the phone carries; a multiple of 3, so that the Base64 texts need no filling. */
const SLICE = 3 * 2 ** 18

/** Writes a file to the phone and gives its address there. */
export async function writeFile(file: Blob, path: string, directory: Directory): Promise<string> {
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

const lent = { path: 'lent', directory: Directory.Cache }
let folder: Promise<string> | undefined

/** Removes all that was lent. */
export async function takeBack() {
  folder = undefined
  await Filesystem.rmdir({ ...lent, recursive: true }).catch(() => {})
}

/**
 * Writes a file for another app to read and gives its address. The web view would show a page from there as one of the
 * app's own, so nobody can guess where it lies. What was lent before the app started is gone.
 */
export async function lendFile(file: Blob, name: string): Promise<string> {
  folder ??= takeBack().then(() => `${lent.path}/${crypto.randomUUID()}`)
  return writeFile(file, `${await folder}/${name}`, lent.directory)
}
