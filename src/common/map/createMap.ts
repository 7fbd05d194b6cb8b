import type { Feature, Point as PointShape } from 'geojson'
import type { GeoJSONSource, Map, StyleImageMetadata } from 'maplibre-gl'
import workerUrl from 'maplibre-gl/dist/maplibre-gl-worker.mjs?url'
import { MAP_STYLE } from '../config'
import { collection, type Content, onService, plainStyle } from './layers'
import { drawArrow, drawBubble, drawGrid, drawPin, FINENESS, type PinName, pins } from './pins'
import type { Point } from './places'

interface Settings {
  container: HTMLElement
  center: Point
  zoom: number
  /** What lies on it from the start. */
  content: Content
  /** Draws markers that lie close together as one, with their number. */
  cluster: boolean
  onTap: (key: string) => void
}

/** Fingers are wide. */
const REACH = 10

// The library is large: it is on its way as soon as a page with a map is.
import('maplibre-gl').catch(() => {})

export async function loadLibrary() {
  const [library] = await Promise.all([import('maplibre-gl'), import('maplibre-gl/dist/maplibre-gl.css')])
  library.setWorkerUrl(workerUrl)
  return library
}
type Library = Awaited<ReturnType<typeof loadLibrary>>

/** Draws a map. Throws where the device cannot. */
export async function createMap({ LngLatBounds, Map, Marker }: Library, settings: Settings) {
  const { container, center, zoom, content, cluster, onTap } = settings
  const map = new Map({
    ...{ container, center, zoom, maxZoom: 20, style: plainStyle(content, cluster) },
    ...{ dragRotate: false, touchPitch: false, maxPitch: 0, fadeDuration: 0 },
    ...{ attributionControl: { compact: true }, validateStyle: false },
  })
  map.touchZoomRotate.disableRotation()
  map.keyboard.disableRotation()
  map.setMissingStyleImageResolver(id => addPicture(map, id))
  if (MAP_STYLE) map.setStyle(MAP_STYLE, { transformStyle: onService })

  const source = (name: string) => map.getSource<GeoJSONSource>(name)!
  const shown = { ...content }
  const me = new Marker({ element: Object.assign(document.createElement('i'), { className: 'me' }) })

  map.on('click', async ({ point: { x, y } }) => {
    const area: [Point, Point] = [
      [x - REACH, y - REACH],
      [x + REACH, y + REACH],
    ]
    const [hit] = map.queryRenderedFeatures(area, { layers: ['clusters', 'pins', 'labels'] })
    if (!hit) return
    const { cluster_id, key } = hit.properties as { cluster_id?: number; key: string }
    if (cluster_id === undefined) return onTap(key)
    const near = await source('markers').getClusterExpansionZoom(cluster_id)
    map.easeTo({ center: (hit.geometry as PointShape).coordinates as Point, zoom: near })
  })

  await map.once('style.load')
  // The map asks for the pictures of markers, not for that of its ground.
  addPicture(map, 'grid')
  return {
    show(name: keyof Content, features: Feature[]) {
      if (shown[name] === features) return
      shown[name] = features
      void source(name).setData(collection(features))
    },
    showMe(point: Point | undefined) {
      if (point) me.setLngLat(point).addTo(map)
      else me.remove()
    },
    moveTo: (center: Point) => void (map.loaded() ? map.easeTo({ center, duration: 300 }) : map.jumpTo({ center })),
    /** Goes where these markers are, unless one of them is in sight. */
    seek(markers: Feature<PointShape>[]) {
      const points = markers.map(({ geometry }) => geometry.coordinates as Point)
      const seen = map.getBounds()
      if (points.some(point => seen.contains(point))) return
      const all = points.reduce((bounds, point) => bounds.extend(point), new LngLatBounds())
      map.fitBounds(all, { padding: 60, maxZoom: 15, duration: 0 })
    },
    /** Runs each time all that was given is drawn. */
    onDrawn: (drawn: () => void) => void map.on('idle', drawn),
    remove: () => map.remove(),
  }
}

export type DrawnMap = Awaited<ReturnType<typeof createMap>>

const pictures: Record<string, (pin: PinName) => HTMLCanvasElement> = {
  pin: drawPin,
  bubble: pin => drawBubble(pins[pin][1]),
  arrow: drawArrow,
  grid: drawGrid,
}

/** How a label's ground grows with its text: the corners keep their shape. */
const stretch: Partial<StyleImageMetadata> = {
  stretchX: [[7 * FINENESS, 13 * FINENESS]],
  stretchY: [[7 * FINENESS, 13 * FINENESS]],
}

/** Draws a picture when a layer first asks for it. The style of a map service may ask for others. */
function addPicture(map: Map, id: string) {
  const [kind, pin] = id.split(':') as [string, PinName]
  const picture = pictures[kind]?.(pin)
  if (!picture) return
  const { width, height } = picture
  const pixels = picture.getContext('2d')!.getImageData(0, 0, width, height)
  map.addImage(id, pixels, { pixelRatio: FINENESS, ...(kind === 'bubble' && stretch) })
}
