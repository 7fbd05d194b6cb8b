import { send } from '@/platform/http'
import { BASE_URL } from './config'
import { stored } from './stored'

/** What every endpoint answers. Code 1 is success; otherwise `msg` says why not. */
export interface Reply<Data = unknown> {
  code: number
  msg: string
  data: Data
  /** Something was to be changed, and no answer came that can be read: the server may have done it all the same. */
  unheard?: boolean
}

const SUCCESS = 1
const LOGIN_ENDED = 10001

type Body = Record<string, unknown>

interface Settings {
  /** `empty`: sent without the login, even when there is one. `none`: no login headers at all. */
  token?: 'empty' | 'none'
  /** The caller's object travels under `data`. */
  wrap?: boolean
  /** The endpoint takes nothing, whatever it is given. */
  bare?: boolean
  /** The endpoint changes something at the server. Without a word of its own, what is posted does. */
  writes?: boolean
  /** It changes orders: their lists load anew. */
  changes?: 'need_reload1'
}

/** An endpoint whose parameters are typed demands them, unless all are optional. */
type Endpoint<Data, Params extends object> = (
  ...args: Partial<Params> extends Params ? [params?: Params] : [params: Params]
) => Promise<Reply<Data>>

/** A request that brought no reply to read. Its text is for the user and never holds the parameters. */
export class RequestError extends Error {
  constructor(
    message: string,
    readonly path: string,
    readonly status?: number,
    readonly unheard = false,
  ) {
    super(message)
  }
}

let loginEnded = () => {}

/** Sets what happens when the server says that the login in use has ended. */
export function onLoginEnded(handler: () => void) {
  loginEnded = handler
}

let changed = () => {}

/** Sets who hears that an endpoint was called that changes orders. */
export function onChanged(handler: () => void) {
  changed = handler
}

/** Why the latest request that was refused or not answered brought nothing. */
export const latestTrouble = { reason: '' }

/** Declares an endpoint whose parameters travel in the query. */
// @__NO_SIDE_EFFECTS__
export function get<Data = unknown, Params extends object = Body>(path: string, settings?: Settings) {
  return endpoint<Data, Params>('GET', path, settings)
}

/** Declares an endpoint whose parameters travel as a JSON body. */
// @__NO_SIDE_EFFECTS__
export function post<Data = unknown, Params extends object = Body>(path: string, settings?: Settings) {
  return endpoint<Data, Params>('POST', path, settings)
}

function endpoint<Data, Params extends object>(method: 'GET' | 'POST', path: string, settings: Settings = {}) {
  const { wrap, bare, changes } = settings
  async function call(params: object = {}) {
    try {
      const reply = await request<Data>(method, path, bare ? {} : wrap ? { data: params } : params, settings)
      if (!succeeded(reply)) latestTrouble.reason = reply.msg
      return reply
    } catch (error) {
      if (error instanceof RequestError) latestTrouble.reason = error.message
      throw error
    } finally {
      // Whatever was answered: a call without an answer may have been carried out.
      if (changes) changed()
    }
  }
  return call as Endpoint<Data, Params>
}

/** The headers that tell the API server who asks. Never send them anywhere else. */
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
  // Otherwise a browser lets whoever asks again wait for an earlier answer that may never come.
  const init: RequestInit = { method, headers, cache: 'no-store' }
  let url = BASE_URL + path
  if (method === 'GET') url += queryString(params)
  else {
    headers['Content-Type'] = 'application/json'
    init.body = JSON.stringify(params)
  }

  let status: number
  let text: string
  const online = globalThis.navigator?.onLine !== false
  try {
    const response = await send(url, init)
    status = response.status
    text = await response.text()
  } catch (error) {
    const late = error instanceof DOMException && error.name === 'TimeoutError'
    const text = late ? '服务器响应超时，请稍后重试' : '网络连接失败，请检查网络后重试'
    throw new RequestError(text, path, undefined, writes && online)
  }
  // A gateway may have lost the answer, and a server may have broken down after it had saved.
  const lost = writes && status >= 500
  if (status !== 200) throw new RequestError(`服务器异常，请稍后重试（${status}）`, path, status, lost)
  return readReply<Data>(text, headers['XX-Token'], writes)
}

/** Reads the reply to a request that was sent with this token. One that cannot be read says nothing of what was written. */
export function readReply<Data>(text: string, token: string | undefined, writes = false): Reply<Data> {
  const reply = parse(text) as Partial<Reply<Data>> | null
  if (!reply || typeof reply !== 'object' || !('code' in reply))
    return { code: 0, msg: '网络或服务器异常，请稍后重试', data: undefined as Data, unheard: writes }
  const code = Number(reply.code)
  // A late answer to an earlier login must not end the present one.
  if (code === LOGIN_ENDED && token === (stored.user_token ?? '')) loginEnded()
  // A good reply always has data, if only null: undefined stands for a call that failed.
  const data = inOneWay(reply.data) ?? null
  // An empty list may be left out. Whoever sends a record back does not send it along.
  if (data && typeof data === 'object' && !('list' in data))
    Object.defineProperty(data, 'list', { value: [], writable: true })
  return { code, msg: reply.msg ?? '', data: data as Data }
}

/** What a number names: an id, a kind or a state. Two that end so are texts. */
const NUMBERED = /^(?!is_|nfc_id|repair_gdlx_id)(.*_)?(id|type|status)$/
const WHOLE = /^(0|-?[1-9]\d{0,14})$/
/** What an amount is called, and how it may be written to be read: 2,532.00. */
const AMOUNT = /(price|money|amount|profit)$/
const GROUPED = /^-?\d{1,3}(,\d{3})+(\.\d+)?$/
/** A parameter, which goes back to the server as it came, also without a value. */
const PARAMETER = ['title', 'content']

const isNothing = (value: unknown) => value === null || value === ''

/**
 * The server writes one thing in several ways; here it has one. Null and an empty text are undefined, like everything that
 * is missing. What comes under the name `list` are rows: without any it is empty. Ids, types and states are numbers, also
 * those in a list, and amounts have no commas.
 */
function inOneWay(value: unknown, name = ''): unknown {
  if (isNothing(value)) return undefined
  if (typeof value === 'string') {
    if (WHOLE.test(value) && NUMBERED.test(name)) return Number(value)
    return GROUPED.test(value) && AMOUNT.test(name) ? value.replaceAll(',', '') : value
  }
  if (typeof value !== 'object') return value
  const isList = Array.isArray(value)
  // Servers split texts at their commas: what was empty is a list with nothing in it. Among others, it keeps its place.
  if (isList && value.length === 1 && isNothing(value[0])) return []
  const held = value as Record<string, unknown>
  for (const key in held) {
    const one = held[key]
    if (one === '' && (isList || PARAMETER.includes(key))) continue
    if (key === 'list' && isNothing(one)) held[key] = []
    else if (typeof one === 'string' || typeof one === 'object')
      held[key] = inOneWay(one, isList ? name.replace(/_ids$/, '_id') : key)
  }
  return held
}

export const succeeded = (reply: Reply) => reply.code === SUCCESS

/** The reply; a request that failed becomes a refusal that says so, and is logged. */
export async function settle<Data>(call: Promise<Reply<Data>>): Promise<Reply<Data>> {
  try {
    return await call
  } catch (error) {
    if (!(error instanceof RequestError)) throw error
    console.error('request fail', error.path, error.status ?? '')
    return { code: 0, msg: error.message, data: undefined as Data, unheard: error.unheard }
  }
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}

/** Lists travel as repeated `key[]`, records as JSON text; what is undefined stays out. */
function queryString(params: object) {
  const query = new URLSearchParams()
  for (const [key, value] of Object.entries(params)) {
    if (Array.isArray(value)) for (const item of value) query.append(`${key}[]`, String(item))
    else if (value !== undefined)
      query.append(key, value !== null && typeof value === 'object' ? JSON.stringify(value) : String(value ?? ''))
  }
  return String(query) && `?${query}`
}
