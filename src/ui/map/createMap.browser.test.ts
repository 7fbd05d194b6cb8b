/*
 * Draws three overlapping pins on a real map and checks that each tap reports the key of the
 * nearest one.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, onTestFinished, test } from 'vitest'
import { createMap, loadLibrary } from './createMap'
import { markersToDraw } from './places'

test('a tap on overlapping pins opens the one under the finger', async () => {
  const container = document.body.appendChild(document.createElement('div'))
  onTestFinished(() => container.remove())
  Object.assign(container.style, { width: '300px', height: '300px' })
  const tapped: string[] = []
  const markers = ['west', 'middle', 'east'].map((key, place) => ({
    key,
    lat: 23.1,
    lng: 113.2999 + place * 0.0001,
    pin: 'order1' as const,
  }))
  const map = await createMap(await loadLibrary(), {
    container,
    zoom: 17,
    focus: [[113.3, 23.1]],
    content: { markers: markersToDraw(markers) },
    onTap: key => tapped.push(key),
    onMoveEnd: () => {},
  })
  // Taps find only features that are already rendered.
  await map.drawn
  // At zoom 17, 0.0001 degrees of longitude are about 19 pixels, so the pins stand at x = 131, 150
  // and 169 in a map 300 pixels wide. Their tips are at y = 150, so the taps aim higher, at the
  // heads.
  for (const x of [131, 150, 169])
    await userEvent.click(page.getByRole('region', { name: 'Map' }), { position: { x, y: 129 } })
  await expect.poll(() => tapped).toHaveLength(3)
  expect(tapped).toEqual(['west', 'middle', 'east'])
})
