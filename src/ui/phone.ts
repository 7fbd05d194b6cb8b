/** A non-breaking space, so that a number stays on one line. */
const GAP = '\u00A0'

/** Formats a customer's number for display: mobile numbers in groups, others as they are. */
export function readablePhone(value?: string | number | null, gap = GAP): string {
  const text = String(value ?? '')
  return /^(1[3-9]\d)(\d{4})(\d{4})$/.exec(text)?.slice(1).join(gap) ?? text
}

/** Removes the invisible marks that a phone's contacts put around copied numbers. */
export const removeBidiMarks = (text: string) => text.replace(/\p{Bidi_Control}/gu, '')

/**
 * Returns a number as the server stores it, even while it is typed: mobile and landline numbers lose their gaps. Other
 * texts, such as two numbers or one with an extension, stay as typed.
 */
export function normalizePhone(text: unknown) {
  const typed = removeBidiMarks(String(text ?? '')).trim()
  const compact = typed.replace(/\s/g, '')
  const mobile = /^(?:\+86-?)?(1[3-9]\d)-?(\d{4})-?(\d{4})$/.exec(compact)
  if (mobile) return mobile.slice(1).join('')
  return /^(1[3-9]\d{0,8}|0\d{0,11})$/.test(compact) ? compact : typed
}

/** Returns a phone number as the server sends it; empty if it is missing. */
export const formatPhone = (phone?: string | number | null) => String(phone || '')
