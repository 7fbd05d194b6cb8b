import { isNative, platform } from './system'

/** Deletes temporary files: the camera's, and those shared with other apps. */

/**
 * On older phones, other apps can read the pictures that Android's camera app has saved. Pending ones have copies
 * elsewhere.
 */
export async function clearCameraPictures() {
  if (platform !== 'android') return
  const { Directory, Filesystem } = await import('@capacitor/filesystem')
  // The folder is missing until the first picture.
  await Filesystem.rmdir({ path: 'Pictures', directory: Directory.External, recursive: true }).catch(() => {})
}

/** Called at logout: deletes the files that the user has opened. */
export async function clearSharedFiles() {
  if (!isNative) return
  const { removeSharedFiles } = await import('./phoneFiles')
  await removeSharedFiles()
}
