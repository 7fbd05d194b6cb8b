import { makeQueue } from './queue'
import { platform } from './system'

const queue = makeQueue()

/** Questions of the system for the user's leave take turns: while one is open, Android answers another with no. */
export function askSystem<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  return platform === 'android' ? queue(ask) : ask()
}
