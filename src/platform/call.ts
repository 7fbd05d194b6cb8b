/** Brings a number to the phone's keypad; the user starts the call. */
export function callPhone(number: string | number) {
  location.href = `tel:${encodeURIComponent(String(number).replace(/\s/g, ''))}`
}
