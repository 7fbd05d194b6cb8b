import { watch } from 'vue'
import type { Location } from '@capgo/background-geolocation'
import { type Address, addressAt } from './geocoder'
import { queuePrompt } from './queuePrompt'
import { appVisible, isNative } from './system'

/** A position in GCJ02, as used by the server and its maps. Phones measure in WGS84, which is converted only here. */
export interface Position {
  lat: number
  lng: number
  /** Metres per second. */
  speed?: number
  address?: Address
}

const messages = {
  denied: '没有定位权限，请在系统设置中开启',
  off: '定位服务未开启，请打开后重试',
  timeout: '获取定位超时，请稍后重试',
}

export class PositionError extends Error {
  constructor(readonly kind: keyof typeof messages) {
    super(messages[kind])
  }
}

/** The kinds of errors by the codes of browsers and phones. */
const kinds: Record<string, keyof typeof messages> = {
  1: 'denied',
  3: 'timeout',
  'OS-PLUG-GLOC-0003': 'denied',
  'OS-PLUG-GLOC-0010': 'timeout',
}

/** A position from the last 30 seconds is recent enough. */
const RECENT = 30_000

/**
 * Returns the phone's position, with the address if known. Throws a `PositionError` with the reason if that fails. With
 * `maximumAge` 0 the phone measures again, for users who have moved on.
 */
export async function currentPosition(maximumAge = RECENT): Promise<Position> {
  const position = await currentCoordinates(maximumAge)
  return { ...position, address: await addressAt(position) }
}

/** Returns the phone's position without the address. */
export async function currentCoordinates(maximumAge = RECENT): Promise<Position> {
  // Loads the conversion while the phone measures.
  void import('gcoord')
  const { Geolocation } = await import('@capacitor/geolocation')
  try {
    if (isNative) await queuePrompt(() => Geolocation.requestPermissions({ permissions: ['location'] }))
    const { coords } = await Geolocation.getCurrentPosition({
      enableHighAccuracy: true,
      timeout: 15_000,
      maximumAge,
    })
    return await toGcj02(coords)
  } catch (error) {
    throw new PositionError(kinds[(error as { code: string | number }).code] ?? 'off')
  }
}

async function toGcj02(coords: { latitude: number; longitude: number; speed: number | null }): Promise<Position> {
  const { default: gcoord } = await import('gcoord')
  const [lng, lat] = gcoord.transform([coords.longitude, coords.latitude], gcoord.WGS84, gcoord.GCJ02)
  return { lat, lng, ...(coords.speed !== null && { speed: coords.speed }) }
}

/** Counts starts and stops. Callbacks compare it with the number at their start: if it differs, they are outdated. */
let session = 0
let timer: ReturnType<typeof setInterval> | undefined

/**
 * Reports the position regularly, on phones also in the background. Failed measurements are skipped. If the phone
 * refuses, it tries again when the user comes back to the app, maybe from the settings.
 */
export async function startBackground(onPosition: (position: Position) => void, everyMs: number) {
  await stopBackground()
  const ownSession = session
  if (!isNative) {
    const measure = () => void currentCoordinates().then(onPosition, () => {})
    timer = setInterval(measure, everyMs)
    return measure()
  }
  const { BackgroundGeolocation } = await import('@capgo/background-geolocation')
  const permissions: ('location' | 'notification')[] = ['location', 'notification']
  let reportedAt = 0

  async function start() {
    const { location } = await queuePrompt(() => BackgroundGeolocation.requestPermissions({ permissions }))
    // The user may have logged out while the prompt was open.
    if (ownSession !== session) return
    if (location !== 'granted') return startLater()
    const settings = {
      backgroundTitle: 'Vantrelo',
      backgroundMessage: '正在上报位置',
      minIntervalMs: everyMs,
      networkFallback: true,
    }
    await BackgroundGeolocation.start(settings, report)
  }

  function report(location?: Location, error?: unknown) {
    if (ownSession !== session) return void BackgroundGeolocation.stop()
    if (error) return startLater()
    // Phones keep the interval only roughly, so slightly early positions count, too.
    if (!location || Date.now() - reportedAt < everyMs * 0.9) return
    reportedAt = Date.now()
    void toGcj02(location).then(onPosition)
  }

  function startLater() {
    const stopWatching = watch(appVisible, async isVisible => {
      if (!isVisible) return
      stopWatching()
      if (ownSession !== session) return
      await BackgroundGeolocation.stop()
      await start()
    })
  }
  return start()
}

export async function stopBackground() {
  session++
  clearInterval(timer)
  if (!isNative) return
  const { BackgroundGeolocation } = await import('@capgo/background-geolocation')
  await BackgroundGeolocation.stop()
}
