/** Seconds since midnight, of a time such as 8:30 or 08:30:15. */
const secondsIn = (time: string) =>
  time.split(':').reduce((sum, part, index) => sum + Number(part) * [3600, 60, 1][index]!, 0)

/**
 * Whether the time of day is in a period, including both ends. The period may pass midnight, and ends there if `end` is
 * empty.
 */
export function isInTimePeriod(start: string, end: string, now = new Date()) {
  const time = now.getHours() * 3600 + now.getMinutes() * 60 + now.getSeconds()
  const [first, last] = [secondsIn(start), secondsIn(end)]
  return first <= last ? first <= time && time <= last : time >= first || time <= last
}
