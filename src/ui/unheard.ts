import { type Reply, settle } from '@/api/request'
import { stored } from '@/api/stored'
import { forget, keepValue, keptValue } from '@/platform/files'
import { confirm } from './dialogs'

export const SENT_BEFORE = '上次提交没有收到服务器的答复，可能已经成功。确定要再次提交吗？'

const DAY = 24 * 3600 * 1000

/**
 * Sends what the user did, by its name. As long as no answer came, also when the app has ended on the way, whoever does
 * it again is asked first; undefined when he would rather not.
 */
export async function sendOnce<Data>(deed: string, send: () => Promise<Reply<Data>>): Promise<Reply<Data> | undefined> {
  const { merchant_id, id } = stored.user ?? {}
  const name = `unheard/${merchant_id}-${id}/${encodeURIComponent(deed)}`
  const sent = await keptValue<number>(name).catch(() => undefined)
  if (sent && sent > Date.now() - DAY && !(await confirm(SENT_BEFORE))) return undefined
  // A full phone keeps nobody from working.
  await keepValue(name, Date.now()).catch(() => {})
  const reply = await settle(send())
  if (!reply.unheard) await forget(name).catch(() => {})
  return reply
}
