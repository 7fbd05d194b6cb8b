import { onPhone, platform } from './system'

/** Files that the app and others made for each other, and that nobody needs any more. */

/**
 * Android's camera app leaves each picture where older phones let others read it. The app has its own copy of what is
 * still to be sent.
 */
export async function clearPictures() {
  if (platform !== 'android') return
  const { Directory, Filesystem } = await import('@capacitor/filesystem')
  // There is no folder before the first picture.
  await Filesystem.rmdir({ path: 'Pictures', directory: Directory.External, recursive: true }).catch(() => {})
}

/** What the user opened last has no business on the phone after a log-out. */
export async function clearLent() {
  if (!onPhone) return
  const { takeBack } = await import('./phoneFiles')
  await takeBack()
}
