/** The server's numbers for the types of objects to inspect. */
export const objectTypes = {
  customer: 1,
  department: 2,
  machine: 3,
  /** A place with the customers, departments and machines to inspect there. */
  point: 4,
  /** A part of a machine. */
  part: 5,
} as const
