import { shallowReactive } from 'vue'
import { onOutsideChange, readAll, write } from '@/platform/storage'

/** Flags arrive as numbers or as text: compare them with `is`. */
export type Flag = number | string

/** A quantity; the server also writes it as text. */
export type Count = number | string

export interface User {
  id: number
  name: string
  mobile: string
  merchant_id: number
  /** The user's dealer; 0 for the head office. */
  network_id: number
  /** Dealers whose orders a head-office user may act on. */
  repair_network_scope?: number[]
  /** 1 in one of these three: an administrator, in the last one only of the dealer. */
  user_type: Flag
  roler_type: Flag
  network_roler_type: Flag
  /** 1: the app reports the position of the user's phone. */
  is_open_location: Flag
}

/** A field on an order card. */
export interface CardColumn {
  title?: string
  fieldName?: string
  fieldType?: string
  overflow?: 'hidden' | 'visible'
}

/** The rights in one module. */
export interface ModuleRights {
  /** The module. */
  name: string
  /** The granted operations, joined by commas. */
  operation: string
}

export interface RouteNode {
  router: string
  children?: RouteNode[]
}

type VoiceSwitch = `${number}audio_play_permmision`

/** The values in the phone's store. */
export interface Stored {
  user_token: string
  expire_time: string | number
  user: User
  /** The user's rights. */
  using: ModuleRights[]
  /** The user's menu. */
  routes: RouteNode[]
  is_login: 'on' | 'off'
  device_type: string
  user_name: string
  lat: number
  lng: number
  /** Whether the company has dealers. */
  has_network: boolean
  network_id: number
  /** 0 or missing: files, recordings and signatures can't be added. */
  can_upload_file: Flag
  /** 'yes' once the home page has found the position, 'no' after the page of tracks failed to. Nothing reads it. */
  user_allow_loc: 'yes' | 'no'
  AllWatermarkData: { isShow: boolean; watermark: string }
  /** The fields on an order card, row by row, as the company chose them. */
  card: CardColumn[][]
  /** Names of the marks for abnormal orders that the company uses. */
  abnormal_order_state: string[]
  /** The names of the voice switches below, which survive a logout. */
  user_audio_play_permmision: VoiceSwitch[]
  /** 1: push messages are not read aloud to this user. */
  [voice: VoiceSwitch]: 1 | 2
}

const values = shallowReactive(readAll() as Partial<Stored>)

onOutsideChange((key, now) => (now === undefined ? Reflect.deleteProperty(values, key) : Reflect.set(values, key, now)))

/**
 * The phone's store as one reactive object: `stored.user = user` writes it to the phone, `delete stored.user` removes
 * it. Replace values, don't change them in place.
 */
export const stored: Partial<Stored> = new Proxy(values, {
  set(target, key: string, value) {
    write(key, value)
    return Reflect.set(target, key, value)
  },
  deleteProperty(target, key: string) {
    write(key)
    return Reflect.deleteProperty(target, key)
  },
})
