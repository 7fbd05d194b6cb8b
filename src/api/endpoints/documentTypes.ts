/** What a stock document does, by the number that the server gives it. */
export const documentTypes = {
  stockIn: 1,
  stockOut: 2,
  loss: 3,
  surplus: 4,
  /** An engineer applies for pieces out of a store. */
  draw: 5,
  /** An engineer gives pieces back. */
  giveBack: 6,
  /** A store gives pieces to an engineer, without having been asked. */
  allot: 7,
  /** One engineer gives pieces to another. */
  transfer: 8,
  /** Damaged parts of orders come back to a store. */
  recovery: 9,
  scrap: 10,
  /** Damaged pieces of a store are mended. */
  repair: 11,
  /** Engineers report what is missing; nothing moves. */
  shortage: 12,
} as const
