import { type Reply, settle, succeeded } from '@/api/request'
import { fetchFor } from '@/platform/cover'
import { showToast, whileBusy } from './toast'

/**
 * The data of a reply, or undefined when there is none to use; the user is then told why. Calls that the user did not
 * ask for stay `silent`.
 */
export async function ask<Data>(call: Promise<Reply<Data>>, how?: 'silent'): Promise<Data | undefined> {
  return read(await settle(call), how)
}

function read<Data>(reply: Reply<Data>, how?: 'silent') {
  if (succeeded(reply)) return reply.data
  if (!how) showToast(reply.msg)
  return undefined
}

/** Covers the page until what a tap needs is there, or the user goes back: then it is undefined. */
export const fetchCovered = <Wanted>(fetch: () => Promise<Wanted>, message = '加载中...') =>
  fetchFor(fetch, work => whileBusy(message, work))

/** The data that a tap needs before anything can come up. Undefined also when the user has left the page meanwhile. */
export async function askFirst<Data>(call: () => Promise<Reply<Data>>, message?: string): Promise<Data | undefined> {
  const reply = await fetchCovered(() => settle(call()), message)
  return reply && read(reply)
}

/**
 * For what a page can do without: the data, or `instead` where the server has none or refuses it. Undefined means that no
 * answer came, and that it is worth asking again.
 */
export async function askOptional<Data>(call: Promise<Reply<Data>>, instead: Data): Promise<Data | undefined> {
  const reply = await settle(call)
  if (reply.data === undefined) return undefined
  return succeeded(reply) ? (reply.data ?? instead) : instead
}

/** Tells the user what came of something that was sent. */
export const tell = (reply: Reply) =>
  showToast(reply.unheard ? '未收到操作结果，请先核对是否成功' : reply.msg || (succeeded(reply) ? '操作成功' : ''))

/** Does what the user asked for, tells what came of it and says whether it was done. */
export async function perform(call: Promise<Reply>): Promise<boolean> {
  const reply = await settle(call)
  tell(reply)
  return succeeded(reply)
}
