/** Flags can be numbers or texts. An empty flag is not 0. */
const numberOf = (flag: unknown) => (flag === '' || flag === null ? NaN : Number(flag))

/** Whether a flag from the server has this value. */
export const is = (flag: unknown, value: unknown) => numberOf(flag) === numberOf(value)

/** Whether a record has all these flags; missing ones count as 0. */
export const isMatch = <Subject extends object>(record: Subject, flags: { [Name in keyof Subject]?: number }) =>
  Object.entries(flags).every(([name, value]) => is(record[name as keyof Subject] ?? 0, value))
