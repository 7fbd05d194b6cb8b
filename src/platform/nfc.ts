import { showToast } from 'vant'
import 'vant/es/toast/style'
import { cover, fetchFor } from './cover'
import { platform } from './system'

/**
 * Reads the id of a tag that the user holds to the phone: "04A10BFF". Undefined when the user gives up, or when the phone
 * reads no tags: then it says so. With `take` the user can go on with another tag until one was taken.
 */
export async function readTag(take?: (id: string) => Promise<boolean>): Promise<string | undefined> {
  const status = await fetchFor(nfcStatus)
  if (status === 'NO_NFC') return void showToast('维修项目不支持NFC！')
  if (status === 'NFC_DISABLED') return void showToast('请在系统设置中先启用NFC功能！')
  return status && cover<string>(() => import('./TagView.vue'), { take })
}

/** Only Android lets an app read the ids of all kinds of tags. */
async function nfcStatus() {
  if (platform !== 'android') return 'NO_NFC'
  const { CapacitorNfc } = await import('@capgo/capacitor-nfc')
  return (await CapacitorNfc.getStatus()).status
}

/** Types A, B, F and V; what is written on a tag is not looked at. */
const androidReaderModeFlags = 0x8f

let heard: (id: string) => void = () => {}
let listening: Promise<unknown> | undefined

/** Hands over the id of every tag that comes near, until the function is called that it gives. */
export async function listenForTags(found: (id: string) => void): Promise<() => void> {
  const { CapacitorNfc } = await import('@capgo/capacitor-nfc')
  // The phone keeps what nobody listens to and would hand it over with the next tag: so one listener stays.
  listening ??= CapacitorNfc.addListener('nfcEvent', ({ tag }) => heard(hex(tag.id ?? [])))
  await listening
  heard = found
  await CapacitorNfc.startScanning({ androidReaderModeFlags })
  return () => {
    if (heard !== found) return
    heard = () => {}
    void CapacitorNfc.stopScanning()
  }
}

const hex = (bytes: number[]) => bytes.map(byte => (byte & 0xff).toString(16).padStart(2, '0').toUpperCase()).join('')
