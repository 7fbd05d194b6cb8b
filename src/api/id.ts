/** Addresses bring ids as texts, the server as numbers. */
export type Id = number | string

/** A record as others tell of it: by its id and its name. */
export interface Reference {
  id: number
  name: string
}
