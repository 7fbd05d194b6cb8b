import { type Reply, settle, succeeded } from '@/api/request'
import { showToast } from './toast'

/**
 * For a view that shows one day, month or ranking at a time: asks for it and shows the answer, unless another one was
 * asked for since. When it does not come the user is told why, unless `otherwise` says what happens then.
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
