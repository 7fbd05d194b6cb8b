/**
 * What pages hand to each other, by name. Whoever opens a page hands over with `open(route, query, given)` and gets
 * back what that page put into `usePage().result` before it closed. Both belong to that one opening, so nothing is
 * left behind and nothing reaches another record.
 */
export interface HandOffs {
  /** The address of a customer's signature. */
  sign_url: string
}
