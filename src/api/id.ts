/** Addresses bring ids as texts, the server as numbers. */
export type Id = number | string

/** A record as others tell of it. */
export interface IdName {
  id: number
  name: string
}
