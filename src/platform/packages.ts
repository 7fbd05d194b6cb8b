import { FileOpener } from '@capacitor-community/file-opener'
import { WebView } from '@capacitor/core'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { unzipSync } from 'fflate'
import { writeFile } from './phoneFiles'

/** iOS looks for the app's own resources in this folder, and only there. */
const place = { path: 'ionic_built_snapshots', directory: Directory.LibraryNoCloud }

/** Hands a package to the phone's installer, which asks the user and then replaces the app. */
export async function installApp(file: Blob) {
  const filePath = await writeFile(file, 'update.apk')
  await FileOpener.open({ filePath, contentType: 'application/vnd.android.package-archive' })
}

let installed: string | undefined

/** Unpacks new resources beside the running ones. */
export async function installResources(file: Blob) {
  const entries = Object.entries(unzipSync(new Uint8Array(await file.arrayBuffer())))
  const files = entries.filter(([path]) => !path.endsWith('/'))
  if (!files.some(([path]) => path === 'index.html') || files.some(([path]) => path.split('/').includes('..')))
    throw new Error('安装包内容有误')
  const path = `${place.path}/${Date.now()}`
  for (const [name, bytes] of files) await writeFile(new Blob([bytes]), `${path}/${name}`, place.directory)
  installed = fromUri((await Filesystem.getUri({ path, directory: place.directory })).uri)
}

const fromUri = (uri: string) => decodeURIComponent(uri.replace('file://', ''))

export async function restart() {
  if (installed) await WebView.setServerBasePath({ path: installed })
  else location.reload()
}

export async function confirm() {
  const { path } = await WebView.getServerBasePath()
  if (!path.includes(place.path)) return
  await WebView.persistServerBasePath()
  const { files } = await Filesystem.readdir(place)
  for (const { name } of files)
    if (!path.includes(name)) await Filesystem.rmdir({ ...place, path: `${place.path}/${name}`, recursive: true })
}
