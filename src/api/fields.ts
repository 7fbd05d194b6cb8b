import type { Count, Flag } from './stored'

/** A photo or video in an answer; `blob_url` is the phone's own copy, shown while the page is open. */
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

/** A file in a saved record. */
export interface StoredFile {
  url: string
  name?: string
  thumbUrl?: string
  path?: string
  /** The preview picture of a video. */
  img?: string
}

export interface FieldOption {
  text: string
  value: string | number
}

/** A field as defined by the company. Fields of unknown types are single-line texts. */
export interface FieldDef {
  id: number
  /** The label that users read. */
  name: string
  /** The key of its answers. */
  fieldName: string
  fieldType: string
  /** Answers to system fields are sent under their own keys, all others in a list. */
  defType: 'system' | 'self' | 'common'
  display: Flag
  /** 0: hidden in records and in the form for a new order. */
  isAppShow?: Flag
  is_require?: Flag
  /** A second key for the same: the field is required if either is 1. */
  require?: Flag
  /** The options, joined by commas; for a charge description its text, as HTML. */
  value?: string
  /** The option that a new record starts with, or several joined by commas. */
  defaultValue?: string
  placeholder?: string
  /** The longest answer, in characters. */
  byte_limit?: Count
  /** An explanation that the user can open. */
  fieldContent?: string
  /** Example pictures. */
  imgList?: { url: string; thumbUrl?: string }[]
  /** 2: photos must come from the camera, and get the lines of `watermark`. */
  imgStatus?: Flag
  watermark?: string[]
  /** The fields that each option adds, in the order of the options. */
  rules?: FieldDef[][]
  is_unique?: Flag
  /** Set by forms whose dates include a time. */
  timed?: boolean
  /** For fault types: 0 allows only one. */
  select_type?: number
  /** For machines: 1 allows only one, 0 offers to choose all. */
  choose_only?: Flag
  /** For a charge description: 1 shows its text in place. */
  is_show_inform?: Flag
  /** For type `rate`: 1 for points from 0 to 10, otherwise stars. */
  star_type?: number
}

/** The answers of a form by field name: texts, lists of texts, media, or a page's own values. */
export type Answers = Record<string, unknown>

/** An answer to a custom field, as sent. */
export interface SelfFieldEntry {
  /** 0 for a field that an option added. */
  field_id?: number
  /** The key of the field. */
  field: string
  /** The label that users read. */
  field_name: string
  field_type: string
  field_val: unknown
  is_array: boolean
  is_unique?: 0 | 1
}

/** A saved answer to a custom field. Its keys are those of the definition, or those it was sent with. */
export interface SavedValue {
  name?: string
  field_name?: string
  fieldName?: string
  field?: string
  fieldType?: string
  field_type?: string
  field_value?: unknown
  field_val?: unknown
  /** Whether the answer is a list: choices, a date range or files. */
  is_array?: boolean | Flag
}
