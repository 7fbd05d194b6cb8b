import { type Reply, settle, succeeded } from '@/api/request'
import { showToast } from './toast'

/**
 * For views that show one day, month or ranking at a time: returns a function that loads it and shows the answer,
 * unless another one was requested meanwhile. If loading fails, the user is told why, or `onError` runs instead.
 */
export function latest<Args extends unknown[], Data>(
  fetch: (...args: Args) => Promise<Reply<Data>>,
  show: (data: Data, ...args: Args) => void,
  onError?: 'silent' | (() => void),
) {
  let latestRun = 0
  return async (...args: Args) => {
    const thisRun = ++latestRun
    const reply = await settle(fetch(...args))
    if (thisRun !== latestRun) return
    if (succeeded(reply)) show(reply.data, ...args)
    else if (!onError) showToast(reply.msg)
    else if (onError !== 'silent') onError()
  }
}
