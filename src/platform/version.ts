import { version, versionCode } from '../../package.json'
import { isNative, platform } from './system'

export { download } from './http'

/** The running app. A partial package brings its own version. */
export const appInfo = { name: 'Vantrelo', version, code: versionCode }

/** A full package is a new app for the phone's installer; a partial one only replaces the app's resources. */
export type PackageKind = 'full' | 'partial'

/**
 * Whether the app can install such a package itself. Otherwise, the new version comes from the store or, in browsers,
 * with the next visit.
 */
export const canInstall = (kind: PackageKind) => platform === 'android' || (isNative && kind === 'partial')

export async function install(file: Blob, kind: PackageKind): Promise<void> {
  if (!canInstall(kind)) throw new Error('请在应用商店中更新')
  const packages = await import('./packages')
  await (kind === 'full' ? packages.installApp(file) : packages.installResources(file))
}

const entryScriptOf = (page: Document) => page.querySelector('script[type=module]')?.getAttribute('src')

/** Whether the server has a newer version: then its page starts another script. */
export async function isOutdated(): Promise<boolean> {
  const answer = fetch(location.pathname, { cache: 'no-cache' }).then(reply => reply.text())
  const served = entryScriptOf(new DOMParser().parseFromString(await answer.catch(() => ''), 'text/html'))
  return !!served && served !== entryScriptOf(document)
}

/** Restarts the app with the resources that were installed last. */
export async function restart(): Promise<void> {
  const packages = await import('./packages')
  await packages.restart()
}

/**
 * Call this once the app has started: only then are new resources used for later starts, too. Resources that fail to
 * start are dropped.
 */
export async function confirmResources(): Promise<void> {
  if (!isNative) return
  const packages = await import('./packages')
  await packages.confirmResources()
}
