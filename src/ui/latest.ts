import { type Reply, settle, succeeded } from '@/api/request'
import { showToast } from './toast'

/**
 * For views that show one day, month or ranking at a time: loads it and shows the answer, unless another one was
 * requested meanwhile. If that fails, the user is told why, or `otherwise` decides.
 */
export function latest<Asked extends unknown[], Data>(
  fetch: (...asked: Asked) => Promise<Reply<Data>>,
  show: (data: Data, ...asked: Asked) => void,
  otherwise?: 'silent' | (() => void),
) {
  let run = 0
  return async (...asked: Asked) => {
    const mine = ++run
    const reply = await settle(fetch(...asked))
    if (mine !== run) return
    if (succeeded(reply)) show(reply.data, ...asked)
    else if (!otherwise) showToast(reply.msg)
    else if (otherwise !== 'silent') otherwise()
  }
}
