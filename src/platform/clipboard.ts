import { showToast } from 'vant'
import 'vant/es/toast/style'
import { isNative } from './system'

/** Copies a text, and returns whether that worked. */
export async function copy(text: string): Promise<boolean> {
  try {
    if (isNative) {
      const { Clipboard } = await import('@capacitor/clipboard')
      await Clipboard.write({ string: text })
    } else await navigator.clipboard.writeText(text)
    return true
  } catch {
    return false
  }
}

/** Copies a text, and tells the user whether that worked. */
export const copyAndTell = async (text: string) => showToast((await copy(text)) ? '复制成功' : '复制失败')

/** Returns the copied text; undefined if the phone refuses. */
export async function paste(): Promise<string | undefined> {
  try {
    if (!isNative) return await navigator.clipboard.readText()
    const { Clipboard } = await import('@capacitor/clipboard')
    return (await Clipboard.read()).value
  } catch {
    return undefined
  }
}
