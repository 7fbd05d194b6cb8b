import { shallowReactive } from 'vue'
import { savedUrl } from '@/platform/fileStore'
import { safeAddress } from '@/platform/http'
import { handleImgUrl, isServerUrl } from './files'

/** The addresses of files on the phone, by name. Each is looked up when it is first shown. */
const phoneUrls = shallowReactive(new Map<string, string>())
const requested = new Set<string>()

/** Returns the address at which a file is displayed: its own or, before the upload, that on the phone. */
export function displayUrl(url = ''): string {
  if (!url) return url
  if (/^\w+:/.test(url)) return safeAddress(url)
  if (!requested.has(url)) {
    requested.add(url)
    void savedUrl(url).then(address => phoneUrls.set(url, address ?? ''))
  }
  return phoneUrls.get(url) ?? ''
}

/** Returns the address of a thumbnail. Files on the phone are shown in full size. */
export const thumbnailUrl = (url: string, width = 400) =>
  isServerUrl(url) ? handleImgUrl(url, `imageView2/2/w/${width}`) : displayUrl(url)
