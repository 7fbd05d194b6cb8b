/*
 * Checks the zoom end in percent (3 of 4 values is 75) and where figures shorten.
 */
import { expect, test } from 'vitest'
import { shortNumber, zoomEnd } from './charts'

test('a chart first shows three values and shortens large figures', () => {
  expect([0, 3, 4].map(zoomEnd)).toEqual([100, 100, 75])
  expect([999.5, 1000, 10_000, 123_456].map(shortNumber)).toEqual(['999.5', '1.0k', '1.0w', '12.3w'])
})
