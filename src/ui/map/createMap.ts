import type { Feature, Point as PointShape } from 'geojson'
import type { GeoJSONSource, LngLatBoundsLike, Map, StyleImageMetadata } from 'maplibre-gl'
import workerUrl from 'maplibre-gl/dist/maplibre-gl-worker.mjs?worker&url'
import { MAP_STYLE } from '@/api/config'
import { addLayersTo, collection, type Content, plainStyle } from './layers'
import { drawArrow, drawBubble, drawGrid, drawPin, HEAD_HEIGHT, type PinName, pins, PIXEL_RATIO } from './pins'
import type { Point } from './places'

interface Settings {
  container: HTMLElement
  /** The closest zoom when the map moves itself. */
  zoom: number
  /** The places to look at first. */
  focus: Point[]
  /** Shown on the map from the start. */
  content: Content
  onTap: (key: string) => void
  onMoveEnd: (middle: Point) => void
}

/** The distance from a pin at which a tap still counts, in pixels, since fingers are wide. */
const TAP_RADIUS = 10

// The library is large, so it starts loading together with its page.
import('maplibre-gl').catch(() => {})

export async function loadLibrary() {
  const [library, , worker] = await Promise.all([
    import('maplibre-gl'),
    import('maplibre-gl/dist/maplibre-gl.css'),
    fetch(workerUrl),
  ])
  // Without its worker a map would wait for ever.
  if (!worker.ok) throw new Error('The worker of the map is missing')
  library.setWorkerUrl(workerUrl)
  return library
}
type Library = Awaited<ReturnType<typeof loadLibrary>>

function boundsOf(places: Point[]): LngLatBoundsLike {
  const [lngs, lats] = [0, 1].map(axis => places.map(place => place[axis]!).sort((a, b) => a - b))
  return [lngs![0]!, lats![0]!, lngs!.at(-1)!, lats!.at(-1)!]
}

/** Draws a map. Throws an error if the device can't. */
export async function createMap({ Map, ScaleControl }: Library, settings: Settings) {
  const { container, zoom, focus, content, onTap, onMoveEnd } = settings
  const fitBoundsOptions = { padding: 60, maxZoom: zoom, linear: true }
  const map = new Map({
    container,
    bounds: boundsOf(focus),
    fitBoundsOptions,
    maxZoom: 20,
    style: plainStyle(content),
    dragRotate: false,
    touchPitch: false,
    maxPitch: 0,
    attributionControl: { compact: true },
    validateStyle: false,
  })
  map.touchZoomRotate.disableRotation()
  map.keyboard.disableRotation()
  map.setMissingStyleImageResolver(id => addPicture(map, id))
  map.addControl(new ScaleControl({ maxWidth: 80 }), 'top-right')
  if (MAP_STYLE) map.setStyle(MAP_STYLE, { transformStyle: addLayersTo })

  const source = (name: string) => map.getSource<GeoJSONSource>(name)!
  /** The content that each source shows now. */
  const shownContent = { ...content }

  map.on('click', async ({ point: { x, y } }) => {
    const area: [Point, Point] = [
      [x - TAP_RADIUS, y - TAP_RADIUS],
      [x + TAP_RADIUS, y + TAP_RADIUS],
    ]
    const hits = map.queryRenderedFeatures(area, { filter: ['any', ['has', 'key'], ['has', 'cluster_id']] })
    // A map service's style may have features of its own.
    const ownHits = hits.filter(({ source }) => source in content)
    const preferredHits = ownHits.filter(({ properties }) => !properties.yields)
    const distanceTo = ({ geometry, properties }: Feature) => {
      const pixel = map.project((geometry as PointShape).coordinates as Point)
      return Math.hypot(pixel.x - x, pixel.y - (properties!.pin ? HEAD_HEIGHT : 0) - y)
    }
    const [hit] = (preferredHits.length ? preferredHits : ownHits).sort((a, b) => distanceTo(a) - distanceTo(b))
    if (!hit) return
    const { cluster_id, key } = hit.properties as { cluster_id?: number; key: string }
    if (cluster_id === undefined) return onTap(key)
    const closeZoom = await source('clustered').getClusterExpansionZoom(cluster_id)
    map.easeTo({ center: (hit.geometry as PointShape).coordinates as Point, zoom: closeZoom })
  })

  const reportCentre = () => onMoveEnd(map.getCenter().toArray())
  map.on('moveend', reportCentre)
  await map.once('style.load')
  reportCentre()
  // The map requests the pictures of markers, but not that of the background.
  addPicture(map, 'grid')
  return {
    /** Resolves once everything on the map is drawn. */
    drawn: map.once('idle'),
    show(name: keyof Content, features: Feature[]) {
      if (shownContent[name] === features) return
      shownContent[name] = features
      void source(name).setData(collection(features))
    },
    lookAt: (places: Point[]) =>
      void map.fitBounds(boundsOf(places), { ...fitBoundsOptions, duration: map.loaded() ? 300 : 0 }),
    remove: () => map.remove(),
  }
}

export type DrawnMap = Awaited<ReturnType<typeof createMap>>

const pictures: Record<string, (pin: PinName, sign?: string) => HTMLCanvasElement> = {
  pin: drawPin,
  bubble: pin => drawBubble(pins[pin][1]),
  arrow: drawArrow,
  grid: drawGrid,
}

/** How a label's background stretches with its text: the corners don't. */
const stretch: Partial<StyleImageMetadata> = {
  stretchX: [[7 * PIXEL_RATIO, 13 * PIXEL_RATIO]],
  stretchY: [[7 * PIXEL_RATIO, 13 * PIXEL_RATIO]],
}

/** Draws a picture when a layer first needs it. Unknown ones, which a map service's style may request, are ignored. */
function addPicture(map: Map, id: string) {
  const [kind, pin, sign] = id.split(':') as [string, PinName, string?]
  const picture = pictures[kind]?.(pin, sign)
  if (!picture) return
  const { width, height } = picture
  const pixels = picture.getContext('2d')!.getImageData(0, 0, width, height)
  map.addImage(id, pixels, { pixelRatio: PIXEL_RATIO, ...(kind === 'bubble' && stretch) })
}
