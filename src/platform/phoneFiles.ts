import { Directory, Filesystem } from '@capacitor/filesystem'

/** The bytes per message to the phone: a multiple of 3, so that the Base64 texts need no padding. */
const SLICE = 3 * 2 ** 18

/** Writes a file to the phone and returns its address. */
export async function writeFile(file: Blob, path: string, directory: Directory): Promise<string> {
  await Filesystem.writeFile({ path, directory, data: '', recursive: true })
  for (let start = 0; start < file.size; start += SLICE)
    await Filesystem.appendFile({ path, directory, data: await toBase64(file.slice(start, start + SLICE)) })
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

const shared = { path: 'shared', directory: Directory.Cache }
let folder: Promise<string> | undefined

export async function removeSharedFiles() {
  folder = undefined
  await Filesystem.rmdir({ ...shared, recursive: true }).catch(() => {})
}

/**
 * Writes a file for another app to read and returns its address. It is random, since the web view would run a page from
 * there as part of the app. Files from before the app's start are deleted.
 */
export async function shareFile(file: Blob, name: string): Promise<string> {
  folder ??= removeSharedFiles().then(() => `${shared.path}/${crypto.randomUUID()}`)
  return writeFile(file, `${await folder}/${name}`, shared.directory)
}
