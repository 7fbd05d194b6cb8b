import { shallowRef } from 'vue'
import { type Reply, settle, succeeded } from './request'
import { stored } from './stored'

const MINUTE = 60_000

/**
 * Caches data that seldom changes. A call returns the last answer, and reloads it if it is older than a minute.
 * `loaded` waits for the first answer; undefined if it failed to load.
 */
export function cached<Data>(fetch: () => Promise<Reply<Data>>) {
  const answer = shallowRef<Data>()
  let login: string | undefined
  let asked = 0
  let coming: Promise<void> | undefined

  async function load() {
    const { user_token } = stored
    const reply = await settle(fetch())
    if (stored.user_token !== user_token) return
    if (succeeded(reply)) answer.value = reply.data
    else asked = 0
  }

  function look() {
    if (login !== stored.user_token) answer.value = undefined
    else if (Date.now() < asked + MINUTE) return answer
    login = stored.user_token
    asked = Date.now()
    coming = load()
    return answer
  }

  async function loaded() {
    // An empty answer is of no use to the caller: ask again.
    if (answer.value === null) asked = 0
    if (!look().value) await coming
    return answer.value
  }
  return Object.assign(look, { loaded })
}
