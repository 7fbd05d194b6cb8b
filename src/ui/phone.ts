/** Parts the groups of a number, but never two lines. */
const GAP = '\u00A0'

/** A customer's number as the pages show it: mobile numbers in groups, anything else as it is. */
export function readablePhone(value?: string | number | null, gap = GAP): string {
  const text = String(value ?? '')
  return /^(1[3-9]\d)(\d{4})(\d{4})$/.exec(text)?.slice(1).join(gap) ?? text
}

/** A text without the unseen marks that a phone's contacts put around a copied number. */
export const unmarked = (text: string) => text.replace(/\p{Bidi_Control}/gu, '')

/**
 * One number as the server knows it, also while it is typed: mobile numbers and landlines go without the gaps in which
 * pages and contacts show them. Any other text, such as two numbers or one with an extension, stays as it was typed.
 */
export function plainPhone(text: unknown) {
  const typed = unmarked(String(text ?? '')).trim()
  const joined = typed.replace(/\s/g, '')
  const mobile = /^(?:\+86-?)?(1[3-9]\d)-?(\d{4})-?(\d{4})$/.exec(joined)
  if (mobile) return mobile.slice(1).join('')
  return /^(1[3-9]\d{0,8}|0\d{0,11})$/.test(joined) ? joined : typed
}

/** A phone number as the server sends it; only an absent one becomes an empty text. */
export const formatPhone = (phone?: string | number | null) => String(phone || '')
