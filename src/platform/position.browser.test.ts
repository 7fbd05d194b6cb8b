/*
 * Feeds results into the browser's geolocation and checks that `currentPosition` returns converted
 * coordinates or throws an error of the right kind.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { currentPosition } from './position'

afterEach(() => void vi.restoreAllMocks())

const phone = () => vi.spyOn(navigator.geolocation, 'getCurrentPosition')

test('a position is converted to GCJ02', async () => {
  const coords = { latitude: 39.907821, longitude: 116.391244, speed: null } as GeolocationCoordinates
  phone().mockImplementation(found => found({ coords, timestamp: 0 } as GeolocationPosition))
  const position = await currentPosition()
  // Three digits allow a difference of 0.0005 degrees. The unconverted latitude is about 0.0014
  // off, so it would fail.
  expect(position.lat).toBeCloseTo(39.90923, 3)
  expect(position.lng).toBeCloseTo(116.397428, 3)
  expect(position).not.toHaveProperty('speed')
})

// Code 2 has no entry in `kinds` and becomes `off` by the fallback.
test.for([
  [1, 'denied'],
  [2, 'off'],
  [3, 'timeout'],
] as const)('error %i is reported as %s', async ([code, kind]) => {
  phone().mockImplementation((_, failed) => failed!({ code } as GeolocationPositionError))
  await expect(currentPosition()).rejects.toMatchObject({ kind })
})
