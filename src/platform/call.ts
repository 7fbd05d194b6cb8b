import { confirm } from './confirm'
import { ignoreSecondTap } from './system'

/** The first phone number in a text, however its digits are grouped, and the rest of the text, such as （3号楼）. */
const FIRST = /(?:^|[^\d+])((?:(?:\+|00)\d\d?|86)?(?:[\s.()（）\p{Pd}]*\d){2,11}\d)(?!\d)(.*)/su
const EXTENSION = /^[\s(（]*(?:转|分机|ext|[.,;:：\p{Pd}])+\s*(\d{1,5})(?!\d)/iu

/**
 * Opens the phone's dialler with a number; the user starts the call. Network codes, such as call forwarding, are only
 * shown, since some phones would run them at once. Returns whether the dialler was opened.
 */
export function callPhone(number: string | number): boolean {
  const text = String(number)
  if (/[*#]/.test(text)) {
    void confirm(text, { title: '号码含 * 或 #，请手动拨打', showCancelButton: false })
    return false
  }
  const [, first = text, rest = ''] = FIRST.exec(text) ?? []
  const extension = EXTENSION.exec(rest)?.[1]
  // At the comma, the phone pauses before it dials the extension.
  location.href = `tel:${first.replace(/[^+\d]/g, '')}${extension ? `,${extension}` : ''}`
  ignoreSecondTap()
  return true
}
