import { detectType, isInstallable, typesByExtension } from './fileTypes'
import { download, encodeName, safeAddress } from './http'
import { openLink } from './links'
import { isNative } from './system'

/**
 * Loads a document and opens it in the phone's viewer; false if that failed. Browsers open its address in a new tab. On
 * iPhones, it resolves only after the viewer is closed. `whileLoading` gets the download, and cancels by returning
 * undefined.
 */
export async function openDocument(
  url: string,
  whileLoading: <T>(work: Promise<T>) => Promise<T | undefined>,
): Promise<boolean> {
  if (!isNative) {
    openLink(safeAddress(url))
    return true
  }
  try {
    const document = await whileLoading(shareDocument(url))
    if (!document) return true
    const { FileOpener } = await import('@capacitor-community/file-opener')
    await FileOpener.open(document)
    return true
  } catch (error) {
    console.warn('document not opened', error)
    return false
  }
}

async function shareDocument(url: string) {
  const file = await loadFile(url)
  const { shareFile } = await import('./phoneFiles')
  return { filePath: await shareFile(file, file.name), contentType: file.type }
}

/** Loads a picture or a document, and names it after its address. */
export async function loadFile(url: string): Promise<File> {
  const blob = await download(url, () => {})
  if (!blob) throw new Error('file not found')
  // Storages send these types for any file, so they say nothing about it.
  const servedType = /octet-stream|\*/.test(blob.type) ? '' : blob.type
  const extension = fileName(url, servedType).split('.').at(-1)!.toLowerCase()
  const type = typesByExtension[extension] || servedType || (await detectType(blob)) || ''
  const name = fileName(url, type)
  if (isInstallable(name, servedType)) throw new Error('not a document')
  return new File([blob], name, { type })
}

/** Returns a file name that every phone accepts, with an extension for its type. */
export function fileName(url: string, type: string) {
  const lastPart = url.startsWith('data:') ? '' : new URL(encodeName(url), location.href).pathname.split('/').at(-1)!
  const name = decodeName(lastPart).replace(/[^\p{L}\p{N}._-]+/gu, '_') || String(Date.now())
  if (name.includes('.') || !type) return name
  const extension =
    Object.keys(typesByExtension).find(extension => typesByExtension[extension] === type) ?? type.split(/[/+;]/)[1]
  return `${name}.${extension}`
}

/** Decodes a file name from an address. */
export function decodeName(encoded: string) {
  try {
    return decodeURIComponent(encodeName(encoded))
  } catch {
    return encoded
  }
}
