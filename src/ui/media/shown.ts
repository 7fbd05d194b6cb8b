import { shallowReactive } from 'vue'
import { keptUrl } from '@/platform/files'
import { safeAddress } from '@/platform/http'
import { handleImgUrl, isServerUrl } from './files'

/** Addresses of files that the phone keeps, by name; they are asked for when they are first shown. */
const kept = shallowReactive(new Map<string, string>())
const asked = new Set<string>()

/** Where a file can be seen: at its address or, while there is no network, on the phone. */
export function shownUrl(url = ''): string {
  if (!url) return url
  if (/^\w+:/.test(url)) return safeAddress(url)
  if (!asked.has(url)) {
    asked.add(url)
    void keptUrl(url).then(address => kept.set(url, address ?? ''))
  }
  return kept.get(url) ?? ''
}

/** A picture no larger than it is drawn; what lies on the phone comes whole. */
export const smallUrl = (url: string, width = 400) =>
  isServerUrl(url) ? handleImgUrl(url, `imageView2/2/w/${width}`) : shownUrl(url)
