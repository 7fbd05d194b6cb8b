import { confirm } from './confirm'
import { ignoreSecondTap } from './system'

/** Matches the first phone number in a text, however its digits are grouped, and the text after it. */
const FIRST_NUMBER = /(?:^|[^\d+])((?:(?:\+|00)\d\d?|86)?(?:[\s.()（）\p{Pd}]*\d){2,11}\d)(?!\d)(.*)/su
/** Matches an extension at the beginning of the text after a number, such as 转 801. */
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
  const [, firstNumber = text, textAfter = ''] = FIRST_NUMBER.exec(text) ?? []
  const extension = EXTENSION.exec(textAfter)?.[1]
  // At the comma, the phone pauses before it dials the extension.
  location.href = `tel:${firstNumber.replace(/[^+\d]/g, '')}${extension ? `,${extension}` : ''}`
  ignoreSecondTap()
  return true
}
