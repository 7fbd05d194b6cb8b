/*
 * Checks where watermark text breaks, with a fixed character width instead of a canvas.
 */
import { expect, test } from 'vitest'
import { watermarkRows } from './drawPhoto'

/** Every character is 10 wide. */
const rows = (addText: string, width: number) =>
  watermarkRows([{ name: '地点：', addText }], width, text => [...text].length * 10).map(
    ({ x, text }) => `${x} ${text}`,
  )

// At width 150 rows end at 100: 20 + 8 × 10 just fits, and a ninth character starts a row at 50.
// Each row takes at least one character.
test.each([
  ['ends at the margin', 'abcde', 150, ['20 地点：abcde']],
  ['is one character too long', 'abcdef', 150, ['20 地点：abcde', '50 f']],
  ['continues behind the label, row by row', 'abcdefghijklm', 150, ['20 地点：abcde', '50 fghij', '50 klm']],
  ['is not broken within a character', 'abcd𠮷f', 150, ['20 地点：abcd𠮷', '50 f']],
  ['has no room at all', 'ab', 60, ['20 地', '50 点', '50 ：', '50 a', '50 b']],
])('a watermark line that %s', (_, text, width, expected) => {
  expect(rows(text, width)).toEqual(expected)
})
