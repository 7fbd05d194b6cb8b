import { openLink } from './links'

/** A place in GCJ02, as the server sends it. */
interface Place {
  lat: number | string
  lng: number | string
  name?: string
  address?: string
}

/** Shows a place in the phone's map app or, if that is missing, on its website. */
export function openInMapApp({ lat, lng, name, address }: Place) {
  const marker = new URLSearchParams({
    position: `${Number(lng)},${Number(lat)}`,
    name: name || address || '',
    coordinate: 'gaode',
    callnative: '1',
  })
  openLink(`https://uri.amap.com/marker?${marker}`)
}
