import { callPhone } from './call'
import { ignoreSecondTap, isNative } from './system'

/**
 * Opens an address outside the app: in the browser, or in the app that it belongs to. Files at the app's own address
 * could act as the app, so browsers save them, and phones don't open them.
 */
export function openLink(url: string) {
  const link = document.createElement('a')
  link.href = url
  link.target = '_blank'
  link.rel = 'noopener'
  // A script would run inside the app.
  if (link.protocol === 'javascript:') return
  if (link.protocol === 'tel:') return void callPhone(decodeURIComponent(url.slice('tel:'.length)))
  if (link.hostname === location.hostname) {
    if (isNative) return
    const isApp = link.origin === location.origin && link.pathname === location.pathname
    if (!isApp) link.download = ''
  }
  link.click()
  ignoreSecondTap()
}
