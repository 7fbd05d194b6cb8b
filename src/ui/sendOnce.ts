import { type Reply, settle, succeeded } from '@/api/request'
import { confirm } from './dialogs'
import { showToast } from './toast'
import { endNamed, nameOf, recall, remember, snapshotDrafts, type Work } from './work'

const SENT_BEFORE = '上次提交的结果未知，可能已经成功。确定要再次提交吗？'

interface Settings<Data> {
  /** The question before sending again if no answer came the last time. */
  question?: string
  /** Whether the work is still unfinished after this reply, so that its draft stays. */
  isUnfinished?: (data: Data) => boolean
}

/** The names of the work being sent, even from pages that were left. */
const sending = new Set<string>()

/**
 * Sends a piece of work, and ends it once the server accepted it. If an earlier attempt got no answer, even before a
 * restart, the user is asked first. Undefined if he declines, or if the work is still being sent.
 */
export async function sendOnce<Data>(
  work: Work,
  send: () => Promise<Reply<Data>>,
  settings: Settings<Data> = {},
): Promise<Reply<Data> | undefined> {
  // The name depends on the user, who may be logged out before the answer.
  const name = nameOf(work)
  if (sending.has(name)) {
    showToast('上次提交还在处理中，请稍后再提交')
    return undefined
  }
  sending.add(name)
  return sendNamed(name, send, settings).finally(() => sending.delete(name))
}

async function sendNamed<Data>(
  name: string,
  send: () => Promise<Reply<Data>>,
  { question = SENT_BEFORE, isUnfinished }: Settings<Data>,
): Promise<Reply<Data> | undefined> {
  if ((await recall(name))?.unanswered && !(await confirm(question))) return undefined
  const sentDrafts = await snapshotDrafts(name)
  await remember(name, { unanswered: true })
  let reply: Reply<Data> | undefined
  try {
    reply = await settle(send())
    return reply
  } finally {
    // `endNamed` deletes the draft and `unanswered` at once: between two writes, the app could end.
    if (reply && succeeded(reply) && !isUnfinished?.(reply.data)) await endNamed(name, 'saved', sentDrafts)
    else if (!reply?.unanswered) await remember(name, { unanswered: undefined })
  }
}
