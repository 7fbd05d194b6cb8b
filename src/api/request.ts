import { send } from '@/platform/http'
import { BASE_URL } from './config'
import { stored } from './stored'

/** The server's reply. Code 1 is success; otherwise `msg` has the reason. */
export interface Reply<Data = unknown> {
  code: number
  msg: string
  data: Data
  /** A write got no readable reply, so the server may have carried it out. */
  unanswered?: boolean
}

const SUCCESS = 1
const LOGIN_ENDED = 10001

type Body = Record<string, unknown>

interface Settings {
  /** `empty`: sent without the login, even if there is one. `none`: no login headers at all. */
  token?: 'empty' | 'none'
  /** Sends the parameters under `data`. */
  wrap?: boolean
  /** Sends no parameters, even if the caller passes some. */
  bare?: boolean
  /** Whether the endpoint changes data on the server; by default, POST does. */
  writes?: boolean
  /** Changes orders, so order lists reload. */
  changes?: 'need_reload1'
}

/** Typed parameters are required, unless all of them are optional. */
type Endpoint<Data, Params extends object> = (
  ...args: Partial<Params> extends Params ? [params?: Params] : [params: Params]
) => Promise<Reply<Data>>

/** A failed request. Its message is for the user and never contains the parameters. */
export class RequestError extends Error {
  constructor(
    message: string,
    readonly path = '',
    readonly status?: number,
    readonly unanswered = false,
  ) {
    super(message)
  }
}

let loginEnded = () => {}

/** Sets the handler for a login that the server has ended. */
export function onLoginEnded(handler: () => void) {
  loginEnded = handler
}

let ordersChanged = () => {}

/** Sets the handler for calls that change orders. */
export function onOrdersChanged(handler: () => void) {
  ordersChanged = handler
}

/** Declares an endpoint whose parameters are sent in the query. */
// @__NO_SIDE_EFFECTS__
export function get<Data = unknown, Params extends object = Body>(path: string, settings?: Settings) {
  return endpoint<Data, Params>('GET', path, settings)
}

/** Declares an endpoint whose parameters are sent as a JSON body. */
// @__NO_SIDE_EFFECTS__
export function post<Data = unknown, Params extends object = Body>(path: string, settings?: Settings) {
  return endpoint<Data, Params>('POST', path, settings)
}

function endpoint<Data, Params extends object>(method: 'GET' | 'POST', path: string, settings: Settings = {}) {
  const { wrap, bare, changes } = settings
  async function call(params: object = {}) {
    try {
      return await request<Data>(method, path, bare ? {} : wrap ? { data: params } : params, settings)
    } finally {
      // After failures, too, since the server may have carried out the call.
      if (changes) ordersChanged()
    }
  }
  return call as Endpoint<Data, Params>
}

/** The headers with the login. Send them to the API server only. */
export function loginHeaders(): Record<string, string> {
  return { 'XX-Token': stored.user_token ?? '', 'XX-Device-Type': stored.device_type ?? '' }
}

function headersFor(token: Settings['token']): Record<string, string> {
  if (token === 'none') return { 'Content-Type': 'application/x-www-form-urlencoded' }
  return token === 'empty' ? { ...loginHeaders(), 'XX-Token': '' } : loginHeaders()
}

async function request<Data>(method: 'GET' | 'POST', path: string, params: object, settings: Settings) {
  const { token, writes = method === 'POST' } = settings
  const headers = headersFor(token)
  // Without `no-store`, browsers let a repeated request wait for an earlier one, which may never end.
  const init: RequestInit = { method, headers, cache: 'no-store' }
  let url = BASE_URL + path
  if (method === 'GET') url += queryString(params)
  else {
    headers['Content-Type'] = 'application/json'
    init.body = JSON.stringify(params)
  }

  let status: number
  let text: string
  // A write that fails offline has not reached the server.
  const isOnline = globalThis.navigator?.onLine !== false
  try {
    const response = await send(url, init)
    status = response.status
    text = await response.text()
  } catch (error) {
    const isTimeout = error instanceof DOMException && error.name === 'TimeoutError'
    const message = isTimeout ? '服务器响应超时，请稍后重试' : '网络连接失败，请检查网络后重试'
    throw new RequestError(message, path, undefined, writes && isOnline)
  }
  // A gateway may have lost the reply, or the server may have failed after saving.
  const unanswered = writes && status >= 500
  if (status !== 200) throw new RequestError(`服务器异常，请稍后重试（${status}）`, path, status, unanswered)
  return readReply<Data>(text, headers['XX-Token'], writes)
}

/** Reads the reply to a request sent with `token`. After a write, an unreadable reply may still mean success. */
export function readReply<Data>(text: string, token: string | undefined, writes = false): Reply<Data> {
  const reply = parse(text) as Partial<Reply<Data>> | null
  if (!reply || typeof reply !== 'object' || !('code' in reply))
    return { code: 0, msg: '网络或服务器异常，请稍后重试', data: undefined as Data, unanswered: writes }
  const code = Number(reply.code)
  // A late reply to an earlier login must not end the current one.
  if (code === LOGIN_ENDED && token === (stored.user_token ?? '')) loginEnded()
  // A readable reply always has data, at least null: undefined means that the call failed.
  const data = normalize(reply.data) ?? null
  // The server may leave out empty lists. Not enumerable, so that it isn't sent back.
  if (data && typeof data === 'object' && !('list' in data))
    Object.defineProperty(data, 'list', { value: [], writable: true })
  return { code, msg: reply.msg ?? '', data: data as Data }
}

/** Keys whose values are numbers: ids, types and states, except two ids that are texts. */
const NUMBER_KEYS = /^(?!is_|nfc_id|repair_gdlx_id)(.*_)?(id|type|status)$/
const INTEGER = /^(0|-?[1-9]\d{0,14})$/
/** Keys with amounts, and the format in which they may arrive: 2,532.00. */
const AMOUNT_KEYS = /(price|money|amount|profit)$/
const WITH_COMMAS = /^-?\d{1,3}(,\d{3})+(\.\d+)?$/
/** The keys of a title with its value. Empty ones stay texts, since forms send both back. */
const PAIR_KEYS = ['title', 'content']

const isEmpty = (value: unknown) => value === null || value === ''

/**
 * Normalizes the server's data. Null and empty texts become undefined, or an empty list under the key `list`. Ids,
 * types and states become numbers, also in lists, and amounts lose their commas.
 */
function normalize(value: unknown, name = ''): unknown {
  if (isEmpty(value)) return undefined
  if (typeof value === 'string') {
    if (INTEGER.test(value) && NUMBER_KEYS.test(name)) return Number(value)
    return WITH_COMMAS.test(value) && AMOUNT_KEYS.test(name) ? value.replaceAll(',', '') : value
  }
  if (typeof value !== 'object') return value
  const isList = Array.isArray(value)
  // The server makes lists by splitting texts at commas, so an empty text becomes a list with one empty item.
  if (isList && value.length === 1 && isEmpty(value[0])) return []
  const object = value as Record<string, unknown>
  for (const key in object) {
    const item = object[key]
    if (item === '' && (isList || PAIR_KEYS.includes(key))) continue
    if (key === 'list' && isEmpty(item)) object[key] = []
    else if (typeof item === 'string' || typeof item === 'object')
      object[key] = normalize(item, isList ? name.replace(/_ids$/, '_id') : key)
  }
  return object
}

export const succeeded = (reply: Reply) => reply.code === SUCCESS

/** Returns the reply. A failed request is logged, and becomes a refusal with its message. */
export async function settle<Data>(call: Promise<Reply<Data>>): Promise<Reply<Data>> {
  try {
    return await call
  } catch (error) {
    if (!(error instanceof RequestError)) throw error
    console.error('request fail', error.path, error.status ?? '')
    return { code: 0, msg: error.message, data: undefined as Data, unanswered: error.unanswered }
  }
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}

/** Lists become repeated `key[]`, objects JSON; undefined values are left out. */
function queryString(params: object) {
  const query = new URLSearchParams()
  for (const [key, value] of Object.entries(params)) {
    if (Array.isArray(value)) for (const item of value) query.append(`${key}[]`, String(item))
    else if (value !== undefined)
      query.append(key, value !== null && typeof value === 'object' ? JSON.stringify(value) : String(value ?? ''))
  }
  return String(query) && `?${query}`
}
