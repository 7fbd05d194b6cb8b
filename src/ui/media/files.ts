import { decodeName, openDocument } from '@/platform/documents'
import { safeAddress } from '@/platform/http'
import { fetchCancellable } from '@/platform/modal'
import { registerOverlay } from '@/platform/system'
import { fetchWithLoading } from '@/ui/ask'
import { showToast } from '@/ui/toast'

/** Adds a parameter text to an address, such as the size of a thumbnail. */
export const handleImgUrl = (url: string, params: string) =>
  safeAddress(`${url}${url.includes('?') ? '&' : '?'}${params}`)

/** Whether a value is the address of a stored file, as opposed to a file on the phone. */
export const isServerUrl = (value: unknown): value is string => typeof value === 'string' && /^https?:\/\//.test(value)

/** Splits addresses that are joined by commas and may contain commas themselves. */
export const addressesOf = (text: string) => (text ? text.split(/,(?=https?:\/\/|,|$)/) : [])

export const randomNum = (digits = 3) => Array.from({ length: digits }, () => Math.floor(Math.random() * 10)).join('')

export const getFileName = (url?: string) =>
  url ? decodeName(url.slice(url.lastIndexOf('/') + 1).split('?')[0]!) : '附件'

const loadPreview = () => Promise.all([import('vant/es/image-preview'), import('vant/es/image-preview/style')])

/** Shows pictures full screen, to swipe between if there are several. */
export async function previewImage(urls: string | string[], startPosition = 0, background?: string) {
  const [loaded] = (await fetchCancellable(loadPreview)) ?? []
  if (!loaded) return
  const onClose = registerOverlay(() => preview.close())
  const preview = loaded.showImagePreview({
    images: [urls].flat().map(safeAddress),
    startPosition,
    overlayStyle: { background },
    closeOnPopstate: false,
    onClose,
  })
}

/** Downloads a document and opens it in the phone's viewer. */
export async function downfile(url: string) {
  if (!(await openDocument(url, work => fetchWithLoading(() => work, '加载中')))) showToast('加载失败')
}
