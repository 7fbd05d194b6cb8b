/** Whether a flag of the server, a number or its text, has this value. */
export const is = (flag: unknown, value: number) => flag !== '' && flag !== null && Number(flag) === value
