import { type Reply, RequestError, succeeded } from './request'
import { showToast } from './toast'

export { succeeded }

/**
 * The data of a reply, or undefined when there is none to use; the user is then told why. Calls that the user did not
 * ask for stay `silent`.
 */
export async function ask<Data>(call: Promise<Reply<Data>>, how?: 'silent'): Promise<Data | undefined> {
  const reply = await settled(call)
  if (succeeded(reply)) return reply.data
  if (!how) showToast(reply.msg)
  return undefined
}

/** The reply; a request that failed becomes a refusal that says so, and is logged. */
export async function settled<Data>(call: Promise<Reply<Data>>): Promise<Reply<Data>> {
  try {
    return await call
  } catch (error) {
    if (!(error instanceof RequestError)) throw error
    console.error('request fail', error.path, error.status ?? '')
    return { code: 0, msg: error.message, data: undefined as Data }
  }
}
