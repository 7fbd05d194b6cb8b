/*
 * Drives the real place view and map through `choosePlace`, from the opening place to the returned
 * position.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, test } from 'vitest'
import { choosePlace } from './choosePlace'

test('a place is set by dragging the map, even repeatedly', async () => {
  const chosen = choosePlace({ lat: '23.1', lng: '113.3', address: '体育东路128号' })
  const map = page.getByRole('region', { name: 'Map' })
  await expect.element(map).toBeVisible()
  // Dragging the map west moves its centre east: two drags of 100 pixels add about 0.002 degrees
  // of longitude and leave the latitude alone.
  const toTheWest = { sourcePosition: { x: 300, y: 200 }, targetPosition: { x: 200, y: 200 } }
  await userEvent.dragAndDrop(map, map, toTheWest)
  await userEvent.dragAndDrop(map, map, toTheWest)
  await userEvent.click(page.getByRole('button', { name: '确定' }))
  const { lat, lng } = (await chosen)!
  expect(lat).toBeCloseTo(23.1, 5)
  expect(lng).toBeCloseTo(113.302, 3)
})
