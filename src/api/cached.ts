import { shallowRef } from 'vue'
import { type Reply, settle, succeeded } from './request'
import { stored } from './stored'

const MINUTE = 60_000

/**
 * Caches data that seldom changes, for each login. A call returns the last answer as a ref, and reloads it if it is
 * older than a minute. `loaded` waits for the first answer, and returns it as a reply.
 */
export function cached<Data>(fetch: () => Promise<Reply<Data>>) {
  const answer = shallowRef<Data>()
  let token: string | undefined
  let askedAt = 0
  let loading: Promise<Reply<Data>> | undefined

  async function load() {
    const { user_token } = stored
    const reply = await settle(fetch())
    if (stored.user_token !== user_token) return reply
    if (succeeded(reply)) answer.value = reply.data
    else askedAt = 0
    return reply
  }

  function read() {
    if (token !== stored.user_token) answer.value = undefined
    else if (Date.now() < askedAt + MINUTE) return answer
    token = stored.user_token
    askedAt = Date.now()
    loading = load()
    return answer
  }

  async function loaded(): Promise<Reply<Data>> {
    // An empty answer is of no use to the caller: ask again.
    if (answer.value === null) askedAt = 0
    const data = read().value
    return data ? { code: 1, msg: '', data } : loading!
  }
  return Object.assign(read, { loaded })
}
