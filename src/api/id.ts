/** Ids are texts in addresses, and numbers from the server. */
export type Id = number | string

/** A reference to a record. */
export interface Reference {
  id: number
  name: string
}
