import { type Reply, settle, succeeded } from '@/api/request'

/**
 * Refuses a decision if the record has changed since the user read it; else undefined. `saidOf` returns the part that
 * the decision is about, and `what` is its name.
 */
export async function refuseChanged<Data>(
  read: Data,
  load: () => Promise<Reply<Data>>,
  saidOf: (record: Data) => unknown,
  what: string,
): Promise<Reply | undefined> {
  const now = await settle(load())
  // Nothing was sent yet, so nothing may have arrived.
  if (!succeeded(now)) return { ...now, unanswered: false }
  const isSame = now.data && JSON.stringify(saidOf(now.data)) === JSON.stringify(saidOf(read))
  return isSame ? undefined : { code: 0, msg: `${what}已变更，请关闭后重新核对`, data: null }
}
