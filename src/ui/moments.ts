const MOMENT = /^(\d{4})-(\d\d-\d\d \d\d:\d\d)(:\d\d)?$/

/** Returns a date and time without the seconds. Any other text stays as it is. */
export const toMinute = (text = '') => text.replace(MOMENT, '$1-$2')

/** Formats a date and time for a card: without the year if it is the present one. */
export function shortMoment(text = '') {
  const [, year, withoutYear] = MOMENT.exec(text) ?? []
  return withoutYear && Number(year) === new Date().getFullYear() ? withoutYear : toMinute(text)
}
