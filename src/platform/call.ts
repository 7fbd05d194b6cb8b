import { confirm } from './question'
import { ignoreSecondTap } from './system'

/**
 * Brings a number to the phone's keypad; the user starts the call. Some phones act at once on the codes of their
 * network, such as one that diverts all calls: these are only shown. Tells whether the number got there.
 */
export function callPhone(number: string | number): boolean {
  const text = String(number)
  if (/[*#]/.test(text)) {
    void confirm(text, { title: '号码含有 * 或 #，不能直接拨打', showCancelButton: false })
    return false
  }
  location.href = `tel:${encodeURIComponent(text.replace(/[\s\p{Bidi_Control}]/gu, ''))}`
  ignoreSecondTap()
  return true
}
