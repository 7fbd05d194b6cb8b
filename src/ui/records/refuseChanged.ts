import { type Reply, settle, succeeded } from '@/api/request'

/**
 * Returns a refusal if the record has changed since the user read it; else undefined. `partOf` returns the part that
 * the decision is about, and `name` is what messages call it.
 */
export async function refuseChanged<Data>(
  seen: Data,
  load: () => Promise<Reply<Data>>,
  partOf: (record: Data) => unknown,
  name: string,
): Promise<Reply | undefined> {
  const current = await settle(load())
  // Never `unanswered`: the decision itself was not sent yet.
  if (!succeeded(current)) return { ...current, unanswered: false }
  const isSame = current.data && JSON.stringify(partOf(current.data)) === JSON.stringify(partOf(seen))
  return isSame ? undefined : { code: 0, msg: `${name}已变更，请关闭后重新核对`, data: null }
}
