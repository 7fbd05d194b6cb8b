/** A short label with a colour. */
export interface Chip {
  text: string
  color?: string
}

/** Returns a green 正常 or, in red, what is wrong. */
export const conditionChip = (isFine: boolean, otherwise = '异常'): Chip =>
  isFine ? { text: '正常', color: 'var(--green)' } : { text: otherwise, color: 'var(--red)' }
