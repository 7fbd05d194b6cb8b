/** A word or two in a colour. */
export interface Chip {
  text: string
  color?: string
}
