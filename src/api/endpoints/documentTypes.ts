/** The server's numbers for the types of stock documents. */
export const documentTypes = {
  stockIn: 1,
  stockOut: 2,
  loss: 3,
  surplus: 4,
  /** An engineer requests pieces from a store. */
  draw: 5,
  /** An engineer returns pieces to a store. */
  giveBack: 6,
  /** A store gives pieces to an engineer without a request. */
  allot: 7,
  /** One engineer gives pieces to another. */
  transfer: 8,
  /** Damaged parts are taken back from the customer. */
  recovery: 9,
  scrap: 10,
  /** Damaged pieces in a store are repaired. */
  repair: 11,
  /** Engineers report missing pieces; stock doesn't change. */
  shortage: 12,
} as const
