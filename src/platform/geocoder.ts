import { send } from './http'

/** The parts of an address; unknown ones are empty. */
export interface Address {
  province: string
  city: string
  district: string
  street: string
  streetNum: string
  /** The nearest place with a name of its own. */
  poiName: string
}

/** The web service that finds addresses, such as that of the company's maps. Without it, places have no address. */
const service: string | undefined = import.meta.env.VITE_GEOCODER_URL
const key: string = import.meta.env.VITE_GEOCODER_KEY ?? ''

interface AddressReply {
  regeocode?: {
    addressComponent: Record<'province' | 'city' | 'district', unknown> & { streetNumber?: Record<string, unknown> }
    pois?: { name: unknown }[]
  }
}

/** Returns the address of a position in GCJ02; undefined if unknown. */
export async function addressAt({ lat, lng }: { lat: number; lng: number }): Promise<Address | undefined> {
  if (!service) return undefined
  const query = new URLSearchParams({ location: `${lng},${lat}`, key, extensions: 'all', output: 'JSON' })
  try {
    const reply = await send(`${service}v3/geocode/regeo?${query}`, {}, 5000)
    const { regeocode } = (await reply.json()) as AddressReply
    if (!regeocode) return undefined
    const { province, city, district, streetNumber } = regeocode.addressComponent
    return {
      province: textOf(province),
      city: textOf(city),
      district: textOf(district),
      street: textOf(streetNumber?.street),
      streetNum: textOf(streetNumber?.number),
      poiName: textOf(regeocode.pois?.[0]?.name),
    }
  } catch (error) {
    console.warn('no address', (error as Error).message)
    return undefined
  }
}

/** The service sends an empty list for unknown parts. */
const textOf = (part: unknown) => (typeof part === 'string' ? part : '')

/** Finds a place by its name or address, in GCJ02; undefined if unknown. */
export async function placeOf(address: string): Promise<{ lat: string; lng: string } | undefined> {
  if (!service) return undefined
  const query = new URLSearchParams({ address, key, output: 'JSON' })
  try {
    const reply = await send(`${service}v3/geocode/geo?${query}`, {}, 5000)
    const { status, geocodes } = (await reply.json()) as { status: string; geocodes?: { location: string }[] }
    const [lng, lat] = (status === '1' && geocodes?.[0]?.location.split(',')) || []
    return lng && lat ? { lat, lng } : undefined
  } catch (error) {
    console.warn('no place', (error as Error).message)
    return undefined
  }
}
