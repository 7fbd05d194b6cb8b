/*
 * Replaces the map with a stub and checks that changed markers reach its `show` as features,
 * though its drawing never finishes.
 */
import { expect, test, vi } from 'vitest'
import { h, nextTick, ref } from 'vue'
import { mount } from '@/navigation/mount'
import type { DrawnMap } from './createMap'
import MapView from './MapView.vue'
import type { Marker } from './places'

const map = { drawn: new Promise<never>(() => {}), show: vi.fn(), lookAt: vi.fn(), remove: vi.fn() }
// Vitest moves this call above the imports; `map` is read only when `createMap` runs, after the
// constant has been set.
vi.mock('./createMap', () => ({
  loadLibrary: () => Promise.resolve(),
  createMap: () => Promise.resolve(map as unknown as DrawnMap),
}))

test('new markers are shown while the map is still loading', async () => {
  const markers = ref<Marker[]>([])
  mount({ render: () => h(MapView, { markers: markers.value }) })
  await vi.waitFor(() => expect(map.show).toHaveBeenCalledOnce())
  markers.value = [{ lat: 23.1, lng: 113.3, pin: 'engineer' }]
  await nextTick()
  expect(map.show).toHaveBeenLastCalledWith('markers', [expect.objectContaining({ type: 'Feature' })])
})
