/*
 * Covers each outcome: dark text, white text on an unchanged or darkened background, and a colour
 * name passed through.
 */
import { expect, test } from 'vitest'
import { labelColors } from './colors'

test.each([
  ['#ffc300', '#ffc300', '#1a1d26'],
  ['#666666', 'rgb(102 102 102)', '#fff'],
  ['#fa5151', 'rgb(212 66 66)', '#fff'],
  ['tomato', 'tomato', '#fff'],
])('label colour %s: background %s, text %s', (color, background, text) =>
  expect(labelColors(color)).toEqual({ background, color: text }),
)
