import { type Reply, RequestError, settle, succeeded } from '@/api/request'
import { fetchCancellable } from '@/platform/modal'
import { showToast, withLoadingToast } from './toast'

/**
 * Returns the data of a reply; undefined if it failed, after telling the user why. Requests that the user did not start
 * stay `silent`.
 */
export async function ask<Data>(call: Promise<Reply<Data>>, mode?: 'silent'): Promise<Data | undefined> {
  return dataOrToast(await settle(call), mode)
}

function dataOrToast<Data>(reply: Reply<Data>, mode?: 'silent') {
  if (succeeded(reply)) return reply.data
  if (mode !== 'silent') showToast(reply.msg)
  return undefined
}

/**
 * Shows a loading toast until a tap's data has arrived; undefined if the user leaves first, or if another tap is still
 * loading.
 */
export const fetchWithLoading = <Data>(fetch: () => Promise<Data>, message = '加载中...') =>
  fetchCancellable(fetch, promise => withLoadingToast(message, promise))

/** Loads data that a tap needs to open something; undefined if that failed or the user has left. */
export async function askFirst<Data>(call: () => Promise<Reply<Data>>, message?: string): Promise<Data | undefined> {
  const reply = await fetchWithLoading(() => settle(call()), message)
  return reply && dataOrToast(reply)
}

/**
 * For optional data: returns `fallback` if the server has none or refuses it; undefined if no answer came, so that the
 * caller can try again.
 */
export async function askOptional<Data>(call: Promise<Reply<Data>>, fallback: Data): Promise<Data | undefined> {
  const reply = await settle(call)
  if (reply.data === undefined) return undefined
  return succeeded(reply) ? (reply.data ?? fallback) : fallback
}

/**
 * For the data that a form needs: if it fails to load, this throws the server's message, which the form shows. `empty`
 * replaces missing data.
 */
export async function askRequired<Data>(call: Promise<Reply<Data>>, empty?: Data): Promise<NonNullable<Data>> {
  const reply = await call
  if (!succeeded(reply)) throw new RequestError(reply.msg)
  const data = reply.data ?? empty
  if (data === undefined || data === null) throw new Error('the answer has no data')
  return data
}

/** Tells the user the result of a request. */
export const tell = (reply: Reply) =>
  showToast(reply.unanswered ? '未收到操作结果，请先核对是否成功' : reply.msg || (succeeded(reply) ? '操作成功' : ''))

/** Sends a request, tells the user its result, and returns whether it succeeded. */
export async function perform(call: Promise<Reply>): Promise<boolean> {
  const reply = await settle(call)
  tell(reply)
  return succeeded(reply)
}
