const MOMENT = /^(\d{4})-(\d\d-\d\d \d\d:\d\d)(:\d\d)?$/

/** A moment to the minute: seconds belong into logs. Any other text stays as it is. */
export const toMinute = (text = '') => text.replace(MOMENT, '$1-$2')

/** A moment on a card, which names the year only where it is another one. */
export function shortMoment(text = '') {
  const [, year, rest] = MOMENT.exec(text) ?? []
  return rest && Number(year) === new Date().getFullYear() ? rest : toMinute(text)
}
