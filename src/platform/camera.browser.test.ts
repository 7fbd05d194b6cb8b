import { expect, test } from 'vitest'
import { pickFiles } from './camera'

test('a picker that was given up without a word leaves nothing behind once another one opens', () => {
  void pickFiles()
  void pickFiles()
  expect(document.querySelectorAll('input[type=file]')).toHaveLength(1)
})
