import { FileOpener } from '@capacitor-community/file-opener'
import { WebView } from '@capacitor/core'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { unzipSync } from 'fflate'
import { shareFile, writeFile } from './phoneFiles'

/** iOS looks for new resources of the app only in this folder. */
const snapshots = { path: 'ionic_built_snapshots', directory: Directory.LibraryNoCloud }

/** Opens a package in the phone's installer, which asks the user and then replaces the app. */
export async function installApp(file: Blob) {
  const filePath = await shareFile(file, 'update.apk')
  await FileOpener.open({ filePath, contentType: 'application/vnd.android.package-archive' })
}

/** The folder of the resources that were installed last. */
let installedPath: string | undefined

/** Unpacks new resources beside the running ones. */
export async function installResources(file: Blob) {
  const entries = Object.entries(unzipSync(new Uint8Array(await file.arrayBuffer())))
  const files = entries.filter(([path]) => !path.endsWith('/'))
  if (!files.some(([path]) => path === 'index.html') || files.some(([path]) => path.split('/').includes('..')))
    throw new Error('安装包内容有误')
  const folder = { ...snapshots, path: `${snapshots.path}/${Date.now()}` }
  try {
    for (const [name, bytes] of files) await writeFile(new Blob([bytes]), `${folder.path}/${name}`, snapshots.directory)
  } catch (error) {
    // Incomplete files would only waste space.
    await remove(folder.path)
    throw error
  }
  installedPath = pathFromUri((await Filesystem.getUri(folder)).uri)
}

const pathFromUri = (uri: string) => decodeURIComponent(uri.replace('file://', ''))

export async function restart() {
  if (installedPath) await WebView.setServerBasePath({ path: installedPath })
  else location.reload()
}

export async function confirmResources() {
  const { path } = await WebView.getServerBasePath()
  if (path.includes(snapshots.path)) await WebView.persistServerBasePath()
  // Deletes older and incomplete resources. The folder is missing until the first update.
  const { files } = await Filesystem.readdir(snapshots).catch(() => ({ files: [] }))
  for (const { name } of files) if (!path.includes(name)) await remove(`${snapshots.path}/${name}`)
}

const remove = (path: string) => Filesystem.rmdir({ ...snapshots, path, recursive: true }).catch(() => {})
