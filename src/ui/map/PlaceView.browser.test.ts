/*
 * Checks which address and position the place view hands to `onDone`. A stub stands in for the map
 * and hands out its `emit` as `moveEnd`, so a test moves the map by a plain call. The geocoder is
 * a mock too, whose answer can be held back until text has been typed.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import { mount } from '@/navigation/mount'
import PlaceView from './PlaceView.vue'
import { type Located, openingCentre, type Point, pointOf } from './places'

let moveEnd: (middle: Point) => void
vi.mock('./MapView.vue', () => ({
  default: {
    emits: ['moveEnd'],
    setup: (_: object, { emit }: { emit: (name: 'moveEnd', middle: Point) => void }) => {
      moveEnd = middle => emit('moveEnd', middle)
      return () => h('div')
    },
  },
}))

/**
 * Hoisted together with the mock below, whose factory may run before ordinary constants are set.
 */
const addressAt = vi.hoisted(() => vi.fn())
vi.mock('@/platform/geocoder', () => ({ addressAt }))

const typed = '番禺区某路8号'
const known = { lat: '22.9', lng: '113.1' }
test.each([
  ['an address that is only typed has no position', {}, undefined, {}],
  ['a known place without an address gets one', known, undefined, known],
  ['a new address loses the old position', { ...known, address: '天河区某街1号' }, undefined, {}],
  ['an unchanged address keeps its position', { ...known, address: typed }, undefined, known],
  ['a moved pin sets the position', { ...known, address: '天河区某街1号' }, [113.5, 23.5], { lat: 23.5, lng: 113.5 }],
])('%s', async (_, given: Located & { address?: string }, moved, expected) => {
  const done = vi.fn()
  mount(PlaceView, { ...given, onDone: done })
  // Like the real map, the stub first reports its centre without a move by the user. That report
  // must not count as a chosen position: the first case expects none.
  moveEnd(pointOf(given) ?? openingCentre())
  if (moved) moveEnd(moved as Point)
  await userEvent.fill(page.getByRole('textbox', { name: '地址' }), typed)
  await userEvent.click(page.getByRole('button', { name: '确定' }))
  expect(done).toHaveBeenCalledWith({ address: typed, name: '', lat: undefined, lng: undefined, ...expected })
})

test('a late address does not replace typed text', async () => {
  let find!: (found: object) => void
  addressAt.mockReturnValueOnce(new Promise(done => (find = done)))
  mount(PlaceView, {})
  moveEnd([113.5, 23.5])
  const box = page.getByRole('textbox', { name: '地址' })
  await userEvent.fill(box, typed)
  find({ province: '广东省', city: '广州市', district: '番禺区', street: '', streetNum: '', poiName: '' })
  // The timer fires after pending promise callbacks, so a wrong replacement would already be in
  // the box.
  await new Promise(done => setTimeout(done))
  await expect.element(box).toHaveValue(typed)
})
