/*
 * Loads a file from its address, then passes it to the phone's album or to a download link.
 * Loading and saving are caught separately, so the caller learns from the returned word which step
 * failed and needs no `catch`. The plugins are imported only when a phone saves something.
 */
import { loadFile } from './documents'
import { isNative, platform } from './system'

const ALBUM = 'Vantrelo'

/** Saves an image or a video to the phone's album; a browser downloads it. */
export async function saveToAlbum(url: string): Promise<'saved' | 'not loaded' | 'not saved'> {
  let file: File
  try {
    file = await loadFile(url)
  } catch {
    return 'not loaded'
  }
  try {
    if (isNative) await saveToPhone(file)
    else download(file)
    // In a browser this means only that the download was started; its outcome isn't known here.
    return 'saved'
  } catch (error) {
    console.warn('not saved to the album', error)
    return 'not saved'
  }
}

/** Android needs the album's path, and refuses to create an album twice. */
async function findAlbum() {
  const { Media } = await import('@capacitor-community/media')
  await Media.createAlbum({ name: ALBUM }).catch(() => {})
  return `${(await Media.getAlbumsPath()).path}/${ALBUM}`
}

async function saveToPhone(file: File) {
  const { Media } = await import('@capacitor-community/media')
  const { shareFile } = await import('./phoneFiles')
  const options = {
    path: await shareFile(file, file.name),
    ...(platform === 'android' && { albumIdentifier: await findAlbum() }),
  }
  await (file.type.startsWith('video/') ? Media.saveVideo(options) : Media.savePhoto(options))
}

function download(file: File) {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = file.name
  link.click()
  // The download may still be reading the address after the click, so it stays valid for a minute
  // before its memory is freed.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}
