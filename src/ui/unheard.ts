import { type Reply, settle, succeeded } from '@/api/request'
import { confirm } from './dialogs'
import { endNamed, nameOf, recall, remember, sendDrafts, type Work } from './work'

const SENT_BEFORE = '上次提交的结果未知，可能已经成功。确定要再次提交吗？'

interface Settings<Data> {
  /** What is asked before it is sent again that nobody answered. */
  question?: string
  /** Whether the work goes on after this answer: what was typed for it stays. */
  goesOn?: (data: Data) => boolean
}

/**
 * Sends a piece of work, which ends when the server took it. As long as no answer came, also when the app has ended on
 * the way, whoever sends it again is asked first; undefined when he would rather not.
 */
export async function sendOnce<Data>(
  work: Work,
  send: () => Promise<Reply<Data>>,
  { question = SENT_BEFORE, goesOn }: Settings<Data> = {},
): Promise<Reply<Data> | undefined> {
  // By the answer, the login may have ended.
  const name = nameOf(work)
  if ((await recall(name))?.unheard && !(await confirm(question))) return undefined
  const sent = await sendDrafts(name)
  await remember(name, { unheard: true })
  let reply: Reply<Data> | undefined
  try {
    reply = await settle(send())
    return reply
  } finally {
    // One step: the app may end after any.
    if (reply && succeeded(reply) && !goesOn?.(reply.data)) await endNamed(name, 'saved', sent)
    else if (!reply?.unheard) await remember(name, { unheard: undefined })
  }
}
