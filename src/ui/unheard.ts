import { type Reply, settle } from '@/api/request'
import { confirm } from './dialogs'
import { nameOf, recall, remember, sendDrafts, type Work } from './work'

const SENT_BEFORE = '上次提交没有收到服务器的答复，可能已经成功。确定要再次提交吗？'

/**
 * Sends a piece of work. As long as no answer came, also when the app has ended on the way, whoever sends it again is
 * asked first; undefined when he would rather not.
 */
export async function sendOnce<Data>(
  work: Work,
  send: () => Promise<Reply<Data>>,
  question = SENT_BEFORE,
): Promise<Reply<Data> | undefined> {
  // The login may end by the answer, and the name with it.
  const name = nameOf(work)
  if ((await recall(name))?.unheard && !(await confirm(question))) return undefined
  await sendDrafts(name)
  await remember(name, { unheard: true })
  let unheard = false
  try {
    const reply = await settle(send())
    unheard = !!reply.unheard
    return reply
  } finally {
    if (!unheard) await remember(name, { unheard: undefined })
  }
}
