/**
 * Phone numbers for people to read. Both functions call back before they return.
 */

export function regMobile(
  onResult?: (result: { res: boolean }) => void,
  onEmpty?: (filled: false) => void,
  value?: string | number | null,
) {
  if (value === undefined || value === null || value === '') onEmpty?.(false)
  else onResult?.({ res: !/[^\d-]$/.test(String(value)) })
}

export function formatPhone(
  onResult?: (result: { mobile: string | number | null | undefined }) => void,
  value?: string | number | null,
) {
  const grouped = /^(1\d\d)(\d{4})(\d{4})$/.exec(String(value ?? ''))
  onResult?.({ mobile: grouped ? grouped.slice(1).join(' ') : value })
}

/** A customer's number as the pages show it: mobile numbers in groups, anything else as it is. */
export function readablePhone(value?: string | number | null): string {
  let shown = value
  regMobile(({ res }) => res && formatPhone(({ mobile }) => (shown = mobile), value), undefined, value)
  return String(shown ?? '')
}
