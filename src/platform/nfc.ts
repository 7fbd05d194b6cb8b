import { showToast } from 'vant'
import 'vant/es/toast/style'
import { fetchCancellable, openModal } from './modal'
import { platform } from './system'

/**
 * Reads the id of an NFC tag, such as "04A10BFF". Undefined if the user cancels, or if the phone can't read tags, which
 * the user is told. While `accept` returns false, the user can try another tag.
 */
export async function readTag(accept?: (id: string) => Promise<boolean>): Promise<string | undefined> {
  const status = await fetchCancellable(nfcStatus)
  if (status === 'NO_NFC') return void showToast('维修项目不支持NFC！')
  if (status === 'NFC_DISABLED') return void showToast('请在系统设置中先启用NFC功能！')
  return status && openModal<string>(() => import('./TagView.vue'), { accept })
}

/** Only Android lets an app read the ids of all kinds of tags. */
async function nfcStatus() {
  if (platform !== 'android') return 'NO_NFC'
  const { CapacitorNfc } = await import('@capgo/capacitor-nfc')
  return (await CapacitorNfc.getStatus()).status
}

/** NFC types A, B, F and V, without reading the data on a tag. */
const androidReaderModeFlags = 0x8f

let onTag: (id: string) => void = () => {}
let listening: Promise<unknown> | undefined

/** Passes the id of each tag to `listener`, until the returned function is called. */
export async function listenForTags(listener: (id: string) => void): Promise<() => void> {
  const { CapacitorNfc } = await import('@capgo/capacitor-nfc')
  // Keeps one listener: without any, the phone would store tags and send them to the next listener.
  listening ??= CapacitorNfc.addListener('nfcEvent', ({ tag }) => onTag(hex(tag.id ?? [])))
  await listening
  onTag = listener
  await CapacitorNfc.startScanning({ androidReaderModeFlags })
  return () => {
    if (onTag !== listener) return
    onTag = () => {}
    void CapacitorNfc.stopScanning()
  }
}

const hex = (bytes: number[]) => bytes.map(byte => (byte & 0xff).toString(16).padStart(2, '0').toUpperCase()).join('')
