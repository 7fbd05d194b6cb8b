import { readdirSync } from 'node:fs'
import type { BrowserContext } from 'playwright'
import { compare, openPage, slowDown } from './bench.ts'
import { signIn } from './orders.ts'

const MARKERS = 10_000

/** The maps of orders and of machines beside the map library alone, with as many places. */
export async function benchMap(context: BrowserContext, base: string) {
  await signIn(context, base)
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ latitude: 23.1317, longitude: 113.259 })
  await context.addInitScript(keepPictures)
  for (const asked of ['**/map_order_list', '**/map_equip_list**'])
    await context.route(asked, route => route.fulfill({ json: { code: 1, msg: '', data: { list } } }))

  const files = readdirSync('dist/assets')
  const library = [/^maplibre-gl-(?!worker).*js$/, /^maplibre-gl-worker.*js$/, /^maplibre-gl-.*css$/].map(
    name => `/assets/${files.find(file => name.test(file))}`,
  )
  const bare = { start: 'bare/map', opener: `#${library}` }
  const measure = (what: string, page: string) =>
    compare(5, { app: { start: '#/pages/user/index', opener: page }, bare }, async ({ start, opener }) => {
      const page = await openPage(context, base + start)
      await slowDown(page)
      const time = await page.evaluate(openMap, opener)
      await page.close()
      return { [`map: ms from the tap to ${MARKERS} ${what}`]: time }
    })
  const orders = await measure('orders', '#/pages/order/index_map')
  const machines = await measure('machines', '#/pages/application/clientMap/clientMap')
  return [...orders, ...machines]
}

/** A city full of orders, in the middle of which the phone is. */
const list = Array.from({ length: MARKERS }, (_, id) => ({
  id,
  status: (id % 4) + 1,
  cancel_order_status: 0,
  lat: (23.1291 + Math.sin(id * 1.7) * 0.0001 * (id % 1000)).toFixed(6),
  lng: (113.2644 + Math.cos(id * 2.3) * 0.0001 * (id % 1000)).toFixed(6),
}))

/** Lets a script read what a map has drawn. */
function keepPictures() {
  const getContext = HTMLCanvasElement.prototype.getContext as (kind: string, settings?: object) => unknown
  Object.assign(HTMLCanvasElement.prototype, {
    getContext(this: HTMLCanvasElement, kind: string, settings?: object) {
      return getContext.call(this, kind, { ...settings, preserveDrawingBuffer: true })
    },
  })
}

async function openMap(opener: string) {
  const tapped = performance.now()
  location.hash = opener
  while (true) {
    const now = await nextFrame()
    const map = document.querySelector<HTMLCanvasElement>('[aria-busy=false] canvas')
    if (!map) continue
    const pen = document.createElement('canvas').getContext('2d')!
    pen.drawImage(map, 0, 0, 40, 80)
    const pixels = pen.getImageData(0, 0, 40, 80).data
    // Markers are blue or red and the ground is grey: much colour means that all are there.
    if (pixels.filter((value, index) => index % 4 === 0 && Math.abs(value - pixels[index + 2]!) > 90).length > 60)
      return now - tapped
  }
}
