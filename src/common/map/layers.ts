/*
 * Builds the MapLibre style of a map: a patterned ground, the lines if there are any, and the
 * markers on top. `plainStyle` leaves out the source and layers of lines when `lines` is
 * undefined, while an empty list keeps them, ready to be filled later. `onService` lays the same
 * sources and layers over a service's style, without the ground. `createMap` finds sources and
 * tapped layers by the names given here, so both must change together.
 */
import type { Feature } from 'geojson'
import type { ExpressionFilterSpecification, LayerSpecification, StyleSpecification } from 'maplibre-gl'

/** What lies on a map. Only pages with lines have a source for them: each one delays the first picture. */
export interface Content {
  markers: Feature[]
  lines?: Feature[]
}

export const collection = (features: Feature[]) => ({ type: 'FeatureCollection' as const, features })

const font = { 'text-font': ['sans-serif'] }
/**
 * Clustering gives `point_count` to the groups it makes, so this passes single markers, and every
 * marker when clustering is off.
 */
const alone: ExpressionFilterSpecification = ['!', ['has', 'point_count']]

/**
 * Later layers cover earlier ones: the white border, 11 wide, lies under the coloured line, 7
 * wide, and shows 2 pixels on each side. The arrows come last, on lines whose `arrows` is set.
 */
const lineLayers: LayerSpecification[] = [
  {
    id: 'line-borders',
    type: 'line',
    source: 'lines',
    layout: { 'line-cap': 'round', 'line-join': 'round' },
    paint: { 'line-color': '#fff', 'line-width': 11 },
  },
  {
    id: 'lines',
    type: 'line',
    source: 'lines',
    layout: { 'line-cap': 'round', 'line-join': 'round' },
    paint: { 'line-color': ['get', 'color'], 'line-width': 7 },
  },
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
]

/**
 * A cluster's radius grows with the logarithm of its count: 15 for 1, 22.5 for 100, 30 from 10,000
 * on. Names such as `pin:` plus the marker's `pin` are split at the colon in `addPicture`, which
 * draws the picture on demand. Pins may overlap, so none vanishes; labels may not, so some give
 * way where it is crowded.
 */
const markerLayers: LayerSpecification[] = [
  {
    id: 'clusters',
    type: 'circle',
    source: 'markers',
    filter: ['has', 'point_count'],
    paint: {
      'circle-color': '#4571ff',
      'circle-opacity': 0.9,
      'circle-radius': ['interpolate', ['linear'], ['log10', ['get', 'point_count']], 0, 15, 4, 30],
      'circle-stroke-color': '#4571ff',
      'circle-stroke-opacity': 0.25,
      'circle-stroke-width': 5,
    },
  },
  {
    id: 'cluster-counts',
    type: 'symbol',
    source: 'markers',
    filter: ['has', 'point_count'],
    layout: { ...font, 'text-field': ['get', 'point_count'], 'text-size': 13, 'text-allow-overlap': true },
    paint: { 'text-color': '#fff' },
  },
  {
    id: 'pins',
    type: 'symbol',
    source: 'markers',
    filter: alone,
    layout: {
      'icon-image': ['concat', 'pin:', ['get', 'pin']],
      'icon-anchor': 'bottom',
      'icon-allow-overlap': true,
      'icon-ignore-placement': true,
    },
  },
  {
    id: 'labels',
    type: 'symbol',
    source: 'markers',
    filter: ['all', alone, ['has', 'label']],
    layout: {
      ...font,
      'text-field': ['get', 'label'],
      'text-size': 12,
      'text-max-width': 30,
      'text-anchor': 'top',
      'text-offset': [0, 0.35],
      'icon-image': ['concat', 'bubble:', ['get', 'pin']],
      'icon-text-fit': 'both',
      'icon-text-fit-padding': [3, 6, 3, 6],
    },
    paint: { 'text-color': '#fff' },
  },
]

/** All that the app shows, on a ground that needs no network. */
export const plainStyle = ({ markers, lines }: Content, cluster: boolean): StyleSpecification => ({
  version: 8,
  sources: {
    markers: { type: 'geojson', data: collection(markers), cluster, clusterRadius: 60, clusterMaxZoom: 16 },
    ...(lines && { lines: { type: 'geojson', data: collection(lines) } }),
  },
  layers: [
    { id: 'ground', type: 'background', paint: { 'background-pattern': 'grid' } },
    ...(lines ? lineLayers : []),
    ...markerLayers,
  ],
})

/** Puts the ground of a map service under it. */
export const onService = (shown: StyleSpecification | undefined, service: StyleSpecification): StyleSpecification => ({
  ...service,
  sources: { ...service.sources, ...shown!.sources },
  layers: [...service.layers, ...shown!.layers.filter(({ id }) => id !== 'ground')],
})
