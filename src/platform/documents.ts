import { isTakenOver, recognise, typesByEnding } from './fileTypes'
import { download, encodeName, safeAddress } from './http'
import { openLink } from './links'
import { onPhone } from './system'

/**
 * Loads a document and shows it in the phone's viewer. False when it could not be loaded or nothing can show it. An
 * iPhone says so only when the viewer is closed again; `whileLoading` gets what comes before, and may give it up.
 */
export async function openDocument(
  url: string,
  whileLoading: <T>(work: Promise<T>) => Promise<T | undefined>,
): Promise<boolean> {
  if (!onPhone) {
    openLink(safeAddress(url))
    return true
  }
  try {
    const document = await whileLoading(lend(url))
    if (!document) return true
    const { FileOpener } = await import('@capacitor-community/file-opener')
    await FileOpener.open(document)
    return true
  } catch (error) {
    console.warn('document not opened', error)
    return false
  }
}

async function lend(url: string) {
  const file = await loadFile(url)
  const { lendFile } = await import('./phoneFiles')
  return { filePath: await lendFile(file, file.name), contentType: file.type }
}

/** Loads a picture or a document from its address, under the name that stands there. */
export async function loadFile(url: string): Promise<File> {
  const blob = await download(url, () => {})
  if (!blob) throw new Error('not there')
  // "Some bytes" and "anything" say nothing.
  const served = /octet-stream|\*/.test(blob.type) ? '' : blob.type
  const ending = fileName(url, served).split('.').at(-1)!.toLowerCase()
  const type = typesByEnding[ending] || served || (await recognise(blob)) || ''
  const name = fileName(url, type)
  if (isTakenOver(name, served)) throw new Error('no document')
  return new File([blob], name, { type })
}

/** A name that every phone's file system takes, with an ending, by which its apps know what it is. */
export function fileName(url: string, type: string) {
  const last = url.startsWith('data:') ? '' : new URL(encodeName(url), location.href).pathname.split('/').at(-1)!
  const name = decodeName(last).replace(/[^\p{L}\p{N}._-]+/gu, '_') || String(Date.now())
  if (name.includes('.') || !type) return name
  const ending = Object.keys(typesByEnding).find(ending => typesByEnding[ending] === type) ?? type.split(/[/+;]/)[1]
  return `${name}.${ending}`
}

/** A name as it was written before it stood in an address. */
export function decodeName(encoded: string) {
  try {
    return decodeURIComponent(encodeName(encoded))
  } catch {
    return encoded
  }
}
