import { page, userEvent } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import { mount } from '@/navigation/mount'
import PlaceView from './PlaceView.vue'
import { openingCentre, type Point } from './places'

let rest: (middle: Point) => void
vi.mock('./MapView.vue', () => ({
  default: {
    emits: ['rest'],
    setup: (_: object, { emit }: { emit: (name: 'rest', middle: Point) => void }) => {
      rest = middle => emit('rest', middle)
      return () => h('div')
    },
  },
}))

test.each([
  ['an address that is only typed has no position', {}, undefined, {}],
  ['a known place stays where it was', { lat: '22.9', lng: '113.1' }, undefined, { lat: '22.9', lng: '113.1' }],
  ['a pin that was moved counts', { lat: '22.9', lng: '113.1' }, [113.5, 23.5], { lat: 23.5, lng: 113.5 }],
])('%s', async (_, known, moved, expected) => {
  const done = vi.fn()
  mount(PlaceView, { ...known, onDone: done })
  rest('lng' in known ? [Number(known.lng), Number(known.lat)] : openingCentre())
  if (moved) rest(moved as Point)
  await userEvent.fill(page.getByRole('textbox', { name: '地址' }), '番禺区某路8号')
  await userEvent.click(page.getByRole('button', { name: '确定' }))
  expect(done).toHaveBeenCalledWith({ address: '番禺区某路8号', name: '', lat: undefined, lng: undefined, ...expected })
})
