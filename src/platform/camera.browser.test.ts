/*
 * Opens two pickers without answering the first, whose input the second must remove.
 */
import { expect, test } from 'vitest'
import { pickFiles } from './camera'

test('opening a file picker removes one that was cancelled before', () => {
  void pickFiles()
  void pickFiles()
  expect(document.querySelectorAll('input[type=file]')).toHaveLength(1)
})
