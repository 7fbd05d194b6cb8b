import { watch } from 'vue'
import type { Location } from '@capgo/background-geolocation'
import { type Address, addressAt } from './geocoder'
import { askSystem } from './askSystem'
import { inFront, onPhone } from './system'

/** A place in GCJ02, the system of the server and its maps. Phones measure in WGS84: it is converted here only. */
export interface Position {
  lat: number
  lng: number
  /** Metres a second. */
  speed?: number
  address?: Address
}

const reasons = {
  denied: '没有定位权限，请在系统设置中开启',
  off: '定位服务未开启，请打开后重试',
  timeout: '获取定位超时，请稍后重试',
}

export class PositionError extends Error {
  constructor(readonly kind: keyof typeof reasons) {
    super(reasons[kind])
  }
}

/** What browsers and phones call the reasons. */
const kinds: Record<string, keyof typeof reasons> = {
  1: 'denied',
  3: 'timeout',
  'OS-PLUG-GLOC-0003': 'denied',
  'OS-PLUG-GLOC-0010': 'timeout',
}

/** A fix of the last half minute still tells where the phone is. */
const RECENT = 30_000

/**
 * Where the phone is now, with the address if it is known. Throws a `PositionError` that says why it cannot tell. With
 * `maximumAge` 0 the phone looks anew: for those who have walked on.
 */
export async function currentPosition(maximumAge = RECENT): Promise<Position> {
  const position = await fix(maximumAge)
  return { ...position, address: await addressAt(position) }
}

/** Where the phone is now, for those who can do without the address. */
export async function fix(maximumAge = RECENT): Promise<Position> {
  // The conversion loads while the phone looks for its place.
  void import('gcoord')
  const { Geolocation } = await import('@capacitor/geolocation')
  try {
    if (onPhone) await askSystem(() => Geolocation.requestPermissions({ permissions: ['location'] }))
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

/** Counts the starts and stops of the reports: what belongs to an earlier count has ended. */
let turn = 0
let timer: ReturnType<typeof setInterval> | undefined

/**
 * Reports the position every so often, on phones also while another app is in front. Failed fixes are left out. What
 * the phone refuses is tried again when the user comes back to the app: they may have been to the settings.
 */
export async function startBackground(onFix: (position: Position) => void, everyMs: number) {
  await stopBackground()
  const mine = turn
  if (!onPhone) {
    const look = () => void fix().then(onFix, () => {})
    timer = setInterval(look, everyMs)
    return look()
  }
  const { BackgroundGeolocation } = await import('@capgo/background-geolocation')
  const permissions: ('location' | 'notification')[] = ['location', 'notification']
  let last = 0

  async function start() {
    const { location } = await askSystem(() => BackgroundGeolocation.requestPermissions({ permissions }))
    // The user may have logged out while the system still asked.
    if (mine !== turn) return
    if (location !== 'granted') return startLater()
    const settings = {
      backgroundTitle: 'Vantrelo',
      backgroundMessage: '正在上报位置',
      minIntervalMs: everyMs,
      networkFallback: true,
    }
    await BackgroundGeolocation.start(settings, report)
  }

  function report(found?: Location, refused?: unknown) {
    if (mine !== turn) return void BackgroundGeolocation.stop()
    if (refused) return startLater()
    // Phones keep the interval only roughly; a fix a little early still counts.
    if (!found || Date.now() - last < everyMs * 0.9) return
    last = Date.now()
    void toGcj02(found).then(onFix)
  }

  function startLater() {
    const forget = watch(inFront, async front => {
      if (!front) return
      forget()
      if (mine !== turn) return
      await BackgroundGeolocation.stop()
      await start()
    })
  }
  return start()
}

export async function stopBackground() {
  turn++
  clearInterval(timer)
  if (!onPhone) return
  const { BackgroundGeolocation } = await import('@capgo/background-geolocation')
  await BackgroundGeolocation.stop()
}
