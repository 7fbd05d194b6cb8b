import { version, versionCode } from '../../package.json'
import { onPhone, platform } from './system'

/** The running app. A partial package brings its own version along. */
export const running = { name: 'Vantrelo', version, code: versionCode }

/** A full package is a new app for the phone's installer, a partial one a new set of the app's own resources. */
export type PackageKind = 'full' | 'partial'

/** Whether the app may install such a package itself. Otherwise the store or the next visit brings the new version. */
export const canInstall = (kind: PackageKind) => platform === 'android' || (onPhone && kind === 'partial')

/**
 * Loads a package. `onProgress` hears the bytes so far and, if the server tells, how many there will be. Undefined when
 * the server answers with anything but the package.
 */
export async function download(
  url: string,
  onProgress: (loaded: number, total?: number) => void,
  signal?: AbortSignal,
): Promise<Blob | undefined> {
  const response = await fetch(url, { signal })
  if (response.status !== 200 || !response.body) return undefined
  const total = Number(response.headers.get('Content-Length')) || undefined
  let loaded = 0
  const counter = new TransformStream<Uint8Array, Uint8Array>({
    transform(part, next) {
      onProgress((loaded += part.length), total)
      next.enqueue(part)
    },
  })
  return new Response(response.body.pipeThrough(counter)).blob()
}

export async function install(file: Blob, kind: PackageKind): Promise<void> {
  if (!canInstall(kind)) throw new Error(onPhone ? '请在应用商店中更新' : '刷新页面即可使用最新版本')
  const packages = await import('./packages')
  await (kind === 'full' ? packages.installApp(file) : packages.installResources(file))
}

/** Starts the app anew, from the resources that were installed last. */
export async function restart(): Promise<void> {
  if (!onPhone) return location.reload()
  const packages = await import('./packages')
  await packages.restart()
}

/**
 * To be called when the app has come up: only then do new resources serve every later start as well. Resources that do
 * not start are gone the next time.
 */
export async function confirmResources(): Promise<void> {
  if (!onPhone) return
  const packages = await import('./packages')
  await packages.confirm()
}
