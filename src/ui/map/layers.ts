import type { Feature } from 'geojson'
import type { ExpressionSpecification, LayerSpecification, StyleSpecification } from 'maplibre-gl'

/** The content of a map. Pages leave out the parts that they never need, as each delays the first picture. */
export interface Content {
  markers: Feature[]
  /** Markers that merge into one with their number, if they are close together. */
  clustered?: Feature[]
  lines?: Feature[]
}

export const collection = (features: Feature[]) => ({ type: 'FeatureCollection' as const, features })

const font = { 'text-font': ['sans-serif'] }

/** Pins that no other may cover: where an engineer is needed, and the user's own position. */
const isOnTop: ExpressionSpecification = ['match', ['get', 'pin'], ['order', 'me'], true, false]

const pinLayer = (id: string, source: keyof Content, filter: ExpressionSpecification): LayerSpecification => ({
  id,
  type: 'symbol',
  source,
  filter,
  layout: {
    'icon-image': ['concat', 'pin:', ['get', 'pin'], ':', ['get', 'sign']],
    'icon-anchor': 'bottom',
    'icon-padding': 0,
    'icon-allow-overlap': true,
  },
})

const lineLayer = (id: string, color: 'white' | ['get', 'color'], width: number): LayerSpecification => ({
  id,
  type: 'line',
  source: 'lines',
  layout: { 'line-cap': 'round', 'line-join': 'round' },
  paint: { 'line-color': color, 'line-width': width },
})

/** Draws texts only where they cover nothing; zooming in shows more. */
const labelLayer = (name: 'label' | 'note'): LayerSpecification => ({
  id: `${name}s`,
  type: 'symbol',
  source: 'markers',
  filter: ['has', name],
  // Further away there is no space for notes, and drawing thousands of them would be slow.
  minzoom: name === 'note' ? 13.5 : 0,
  layout: {
    ...font,
    'text-field': ['get', name],
    'text-size': 12,
    'text-max-width': 30,
    'text-variable-anchor-offset': ['top', [0, 0.8], 'left', [1.8, -1.6], 'right', [-1.8, -1.6], 'bottom', [0, -3.8]],
    'icon-image': ['concat', 'bubble:', ['get', 'pin']],
    'icon-text-fit': 'both',
    'icon-text-fit-padding': [3, 6, 3, 6],
  },
  paint: { 'text-color': '#fff' },
})

/** From bottom to top. Labels go below, beside or above their pins, wherever they cover nothing. */
const layers: LayerSpecification[] = [
  lineLayer('line-borders', 'white', 11),
  lineLayer('lines', ['get', 'color'], 7),
  {
    id: 'arrows',
    type: 'symbol',
    source: 'lines',
    filter: ['get', 'arrows'],
    layout: {
      'symbol-placement': 'line',
      'symbol-spacing': 40,
      'icon-image': 'arrow',
      'icon-allow-overlap': true,
      'icon-ignore-placement': true,
    },
  },
  labelLayer('note'),
  labelLayer('label'),
  pinLayer('clustered-pins', 'clustered', ['has', 'pin']),
  {
    id: 'clusters',
    type: 'circle',
    source: 'clustered',
    filter: ['has', 'point_count'],
    paint: {
      'circle-color': '#3860e6',
      'circle-opacity': 0.9,
      'circle-radius': ['interpolate', ['linear'], ['log10', ['get', 'point_count']], 0, 15, 4, 30],
      'circle-stroke-color': '#3860e6',
      'circle-stroke-opacity': 0.25,
      'circle-stroke-width': 5,
    },
  },
  {
    id: 'cluster-counts',
    type: 'symbol',
    source: 'clustered',
    filter: ['has', 'point_count'],
    layout: {
      ...font,
      'text-field': ['get', 'point_count'],
      'text-size': 13,
      'text-padding': 15,
      'text-allow-overlap': true,
    },
    paint: { 'text-color': '#fff' },
  },
  pinLayer('pins', 'markers', ['!', isOnTop]),
  pinLayer('top-pins', 'markers', isOnTop),
]

/** All that the app shows, on a background that needs no network. */
export function plainStyle(content: Content): StyleSpecification {
  const source = (features: Feature[]) => ({ type: 'geojson' as const, data: collection(features) })
  const { markers, clustered, lines } = content
  return {
    version: 8,
    sources: {
      markers: source(markers),
      ...(clustered && { clustered: { ...source(clustered), cluster: true, clusterRadius: 60, clusterMaxZoom: 16 } }),
      ...(lines && { lines: source(lines) }),
    },
    layers: [
      { id: 'ground', type: 'background', paint: { 'background-pattern': 'grid' } },
      ...layers.filter(layer => 'source' in layer && content[layer.source as keyof Content]),
    ],
  }
}

/** Puts the app's layers on top of a map service's. */
export const addLayersTo = (
  appStyle: StyleSpecification | undefined,
  serviceStyle: StyleSpecification,
): StyleSpecification => ({
  ...serviceStyle,
  sources: { ...serviceStyle.sources, ...appStyle!.sources },
  layers: [...serviceStyle.layers, ...appStyle!.layers.filter(({ id }) => id !== 'ground')],
})
