/** Whether a flag of the server, a number or its text, has this value. */
export const is = (flag: unknown, value: number) => flag !== '' && flag !== null && Number(flag) === value

/** Whether a record has all these flags; one that it lacks counts as 0. */
export const holds = <Subject extends object>(record: Subject, flags: { [Name in keyof Subject]?: number }) =>
  Object.entries(flags).every(([name, value]) => is(record[name as keyof Subject] ?? 0, value as number))
