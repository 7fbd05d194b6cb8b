import { type Reply, settle, succeeded } from '@/api/request'
import { showToast } from './toast'

/**
 * The data of a reply, or undefined when there is none to use; the user is then told why. Calls that the user did not
 * ask for stay `silent`.
 */
export async function ask<Data>(call: Promise<Reply<Data>>, how?: 'silent'): Promise<Data | undefined> {
  const reply = await settle(call)
  if (succeeded(reply)) return reply.data
  if (!how) showToast(reply.msg)
  return undefined
}

/** Tells what came of something that the user did, and says whether it was done. */
export async function perform(call: Promise<Reply>): Promise<boolean> {
  const reply = await settle(call)
  const done = succeeded(reply)
  showToast(reply.msg || (done ? '操作成功' : ''))
  return done
}
