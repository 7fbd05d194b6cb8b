import { type Reply, settle, succeeded } from '@/api/request'

/**
 * Refuses a decision if the record has changed since the user read it; else undefined. `partOf` returns the part that
 * the decision is about, and `name` is what messages call it.
 */
export async function refuseChanged<Data>(
  read: Data,
  load: () => Promise<Reply<Data>>,
  partOf: (record: Data) => unknown,
  name: string,
): Promise<Reply | undefined> {
  const now = await settle(load())
  // The decision itself was not sent yet, so it can't have arrived.
  if (!succeeded(now)) return { ...now, unanswered: false }
  const isSame = now.data && JSON.stringify(partOf(now.data)) === JSON.stringify(partOf(read))
  return isSame ? undefined : { code: 0, msg: `${name}已变更，请关闭后重新核对`, data: null }
}
