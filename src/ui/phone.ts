/** Parts the groups of a number, but never two lines. */
const GAP = '\u00A0'

/** A customer's number as the pages show it: mobile numbers in groups, anything else as it is. */
export function readablePhone(value?: string | number | null, gap = GAP): string {
  const text = String(value ?? '')
  return /^(1\d\d)(\d{4})(\d{4})$/.exec(text)?.slice(1).join(gap) ?? text
}

/** A text without the unseen marks that a phone's contacts put around a copied number. */
export const unmarked = (text: string) => text.replace(/\p{Bidi_Control}/gu, '')

/** A number in one piece, as the server knows it: mobile numbers go without the country's own code. */
export const plainPhone = (text: unknown) =>
  unmarked(String(text ?? ''))
    .replace(/\s/g, '')
    .replace(/^\+86(?=1\d{10}$)/, '')

/** What a page shows in groups, the server knows in one piece. Other texts stay as they read. */
export function ungrouped(text: string) {
  const number = plainPhone(text)
  return /^\d+$/.test(number) ? number : unmarked(text)
}

/** A phone number as the server sends it; only an absent one becomes an empty text. */
export const formatPhone = (phone?: string | number | null) => String(phone || '')
