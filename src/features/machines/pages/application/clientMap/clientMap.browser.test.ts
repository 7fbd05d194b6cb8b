/*
 * Checks a race on the customer map: the user picks a region before the device's position is
 * known, and the position must not start another search.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { mount } from '@/navigation/mount'
import clientMap from './clientMap.vue'

test('a late position does not replace the chosen region', async () => {
  let located: PositionCallback | undefined
  // Keeps the callback instead of calling it, so the test decides when the position arrives.
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation(found => void (located = found))
  const fetch = vi.spyOn(globalThis, 'fetch')
  const asked = () =>
    fetch.mock.calls
      .filter(([url]) => String(url).endsWith('/map_customer_list'))
      .map(([, init]) => JSON.parse(init!.body as string))

  mount(clientMap)
  await userEvent.click(page.getByText('请选择省市区'))
  await userEvent.click(page.getByText('天津市', { exact: true }))
  await userEvent.click(page.getByRole('button', { name: '确定' }))
  await vi.waitFor(() => expect(asked()).toEqual([{ province: '天津市' }]))

  const coords = { latitude: 23.1, longitude: 113.3, speed: null } as GeolocationCoordinates
  located!({ coords, timestamp: 0 } as GeolocationPosition)
  // A request that must not happen can't be waited for, so this gives a wrong one 300 ms to appear
  // before counting.
  await new Promise(done => setTimeout(done, 300))
  expect(asked()).toHaveLength(1)
})
