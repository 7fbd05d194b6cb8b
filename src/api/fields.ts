import type { Flag } from './stored'

/** A photo or video in an answer; `blob_url` is the phone's own copy, shown until the page is gone. */
export interface MediaItem {
  url: string
  uuid: string
  blob_url?: string
  name?: string
}

/** An attachment, sound file or recording in an answer. */
export interface FileItem {
  name: string
  url: string
}

/** A file that a record holds. */
export interface StoredFile {
  url: string
  name?: string
  thumbUrl?: string
  path?: string
  /** The picture that stands for a video. */
  img?: string
}

export interface FieldOption {
  text: string
  value: string | number
}

/** A field as the company defined it. Whatever its type, what the app does not know is a line of text. */
export interface FieldDef {
  id: number
  name: string
  fieldName: string
  fieldType: string
  /** Answers to system fields have a key of their own in what is sent; all others travel in a list. */
  defType: 'system' | 'self' | 'common'
  display: Flag
  /** 0: records do not show it in the app. */
  isAppShow?: Flag
  is_require?: Flag
  /** Counts where `is_require` says nothing. */
  require?: Flag
  /** The options, joined by commas. */
  value?: string
  /** The option, or several joined by commas, that a new record starts with. */
  defaultValue?: string
  placeholder?: string
  byte_limit?: Flag
  /** What the field means, for those who ask. */
  fieldContent?: string
  /** Pictures of what is wanted. */
  imgList?: { url: string; thumbUrl?: string }[]
  /** 2: photos come from the camera only and bear the lines of `watermark`. */
  imgStatus?: Flag
  watermark?: string[]
  /** The fields that each option brings in, in the order of the options. */
  rules?: FieldDef[][]
  is_unique?: Flag
  /** Set by forms whose dates have a time of day. */
  timed?: boolean
  /** Of fault types: 0 for a single one. */
  select_type?: Flag
  /** Of machines: 1 for a single one, 0 offers all at once. */
  choose_only?: Flag
  /** Of a charge description: 1 shows it in place. */
  is_show_inform?: Flag
  /** Of type `rate`. 1: points from 0 to 10; otherwise stars. */
  star_type?: Flag
}

/** What a form holds, by the name of the field. Texts, lists of texts, media, or what a page keeps there itself. */
export type Answers = Record<string, unknown>

/** A custom answer as it is sent. */
export interface SelfFieldEntry {
  /** 0 for a field that an option brought in. */
  field_id?: number
  field: string
  field_name: string
  field_type: string
  field_val: unknown
  is_array: boolean
  is_unique?: 0 | 1
}

/** A custom answer as it comes back: under the names of its definition, or under those it was sent with. */
export interface SavedValue {
  name?: string
  field_name?: string
  fieldName?: string
  field?: string
  fieldType?: string
  field_type?: string
  field_value?: unknown
  field_val?: unknown
  /** Whether several choices are saved as a list; if not, they are a text joined by commas. */
  is_array?: boolean | Flag
}
