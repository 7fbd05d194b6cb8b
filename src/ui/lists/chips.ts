/** A word or two in a colour. */
export interface Chip {
  text: string
  color?: string
}

/** Whether something is as it should be, or else what it is. */
export const conditionChip = (isFine: boolean, otherwise = '异常'): Chip =>
  isFine ? { text: '正常', color: 'var(--green)' } : { text: otherwise, color: 'var(--red)' }
