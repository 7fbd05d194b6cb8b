/** What can be inspected, by the number that the server gives it. */
export const objectTypes = {
  customer: 1,
  department: 2,
  machine: 3,
  /** A place at a customer's, with all that can be found there. */
  point: 4,
  /** A part of a machine. */
  part: 5,
} as const
