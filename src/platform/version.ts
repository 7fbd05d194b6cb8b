import { version, versionCode } from '../../package.json'
import { onPhone, platform } from './system'

export { download } from './http'

/** The running app. A partial package brings its own version along. */
export const running = { name: 'Vantrelo', version, code: versionCode }

/** A full package is a new app for the phone's installer, a partial one a new set of the app's own resources. */
export type PackageKind = 'full' | 'partial'

/** Whether the app may install such a package itself. Otherwise the store or the next visit brings the new version. */
export const canInstall = (kind: PackageKind) => platform === 'android' || (onPhone && kind === 'partial')

export async function install(file: Blob, kind: PackageKind): Promise<void> {
  if (!canInstall(kind)) throw new Error('请在应用商店中更新')
  const packages = await import('./packages')
  await (kind === 'full' ? packages.installApp(file) : packages.installResources(file))
}

const startOf = (page: Document) => page.querySelector('script[type=module]')?.getAttribute('src')

/** Whether another version is served by now than the one that runs: it starts with another script. */
export async function isReplaced(): Promise<boolean> {
  const answer = fetch(location.pathname, { cache: 'no-cache' }).then(reply => reply.text())
  const served = startOf(new DOMParser().parseFromString(await answer.catch(() => ''), 'text/html'))
  return !!served && served !== startOf(document)
}

/** Starts the app anew, from the resources that were installed last. */
export async function restart(): Promise<void> {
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
