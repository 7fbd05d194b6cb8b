import { callPhone } from './call'
import { onPhone } from './system'

/**
 * Opens an address outside the app: in the browser, or in the app that it belongs to. A page at the app's own address
 * could act as the app does, so a browser saves what lies there; on a phone nothing does that others should see.
 */
export function openLink(url: string) {
  const link = document.createElement('a')
  link.href = url
  link.target = '_blank'
  link.rel = 'noopener'
  if (link.protocol === 'tel:') return void callPhone(decodeURIComponent(url.slice('tel:'.length)))
  if (link.hostname === location.hostname) {
    if (onPhone) return
    link.download = ''
  }
  link.click()
}
